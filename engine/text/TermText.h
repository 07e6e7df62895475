#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <map>

namespace Engine {

class Text;

/// Writes the translation of a term into a Text, and follows a change of language. Uses the Text on its own object,
/// unless the template names another one. "{PLAYERS}" in the translation is replaced by the parameter with that name.
/// If there is no translation, the text stays as it is.
class TermText : public Component {
public:
    const std::string& Term() const { return term; }
    void SetTerm(std::string value);

    enum class Parameter : bool { Text, Term };
    /// With Parameter::Term, `value` is a term that is translated, too.
    void SetParameter(const std::string& name, std::string value, Parameter kind = Parameter::Text);

    /// Updates the text. SetTerm() and SetParameter() do this themselves.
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
