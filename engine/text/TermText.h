#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <map>

namespace Engine {

class Text;

/// Shows a term on the text beside it in the present language, and follows a change of language. "{PLAYERS}" in the
/// translation is filled with the parameter of that name. A term without a translation leaves the text as it is.
class TermText : public Component {
public:
    const std::string& Term() const { return term; }
    void SetTerm(std::string value);

    enum class Parameter : bool { Text, Term };
    /// A parameter may itself be a term to translate.
    void SetParameter(const std::string& name, std::string value, Parameter kind = Parameter::Text);

    /// Now; else it happens when the component becomes live.
    void Localize();
    /// The text has been translated.
    Base::Signal<> Localized;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { Localize(); }

protected:
    void Enabled() override;
    void Disabled() override { languageChange.Disconnect(); }

private:
    struct Value {
        std::string value;
        bool isTerm = false;
        void Describe(Base::Fields& f) { FIELDS(f, value, isTerm); }
    };

    std::string term;
    std::map<std::string, Value> parameters;
    Ref<Text> text;
    Base::Connection languageChange;
};

} // namespace Engine
