/*
 * Fills a Text from the present language: both setters, enabling and each change of language lead
 * to Localize(), which builds the whole string anew from the translation.
 */
#include "engine/text/TermText.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"

namespace Engine {

void TermText::Describe(Base::Fields& f) { FIELDS(f, term, parameters, text); }

void TermText::Enabled() {
    languageChange = App().languages.Changed.Subscribe([this] { Localize(); });
    // The language may have changed while the component was disabled and not subscribed.
    Localize();
}

void TermText::SetTerm(std::string value) {
    term = std::move(value);
    Localize();
}

void TermText::SetParameter(const std::string& name, std::string value, Parameter kind) {
    parameters[name] = {std::move(value), kind == Parameter::Term};
    Localize();
}

void TermText::Localize() {
    const Languages& languages = App().languages;
    const std::string* translation = languages.Find(term);
    if (!text) text = Object().Get<Text>();
    if (!translation || !text) return;
    std::string filled = *translation;
    for (auto& [name, parameter] : parameters) {
        // A parameter whose term has no translation is inserted as it stands.
        const std::string* translated = parameter.isTerm ? languages.Find(parameter.value) : nullptr;
        const std::string& value = translated ? *translated : parameter.value;
        const std::string placeholder = "{" + name + "}";
        // The search goes on behind the inserted value, so a value that contains its own
        // placeholder cannot cause an endless loop.
        for (std::size_t position = 0; (position = filled.find(placeholder, position)) != filled.npos;
             position += value.size())
            filled.replace(position, placeholder.size(), value);
    }
    text->SetText(std::move(filled));
    Localized.RaiseGuarded([] { Log::Exception("a handler of a translated text"); });
}

} // namespace Engine
