#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <map>

namespace Engine {

class Text;

/// Shows the translation of a term by the Text on its object, and follows a change of language. "{PLAYERS}" in the
/// translation is replaced by the parameter with that name. If there is no translation, the text stays as it is.
class TermText : public Component {
public:
    const std::string& Term() const { return term; }
    void SetTerm(std::string value);

    enum class Parameter : bool { Text, Term };
    /// With Parameter::Term, `value` is a term that is translated, too.
    void SetParameter(const std::string& name, std::string value, Parameter kind = Parameter::Text);

    /// Updates the text. The functions above do this themselves.
    void Localize();
    /// Raised when the text has been updated.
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
