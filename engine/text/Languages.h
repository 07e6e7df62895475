#pragma once

#include "base/Signal.h"

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

class Preferences;

/// The texts of the game in the languages it speaks. Each language is a file "English.json" that maps terms to texts.
class Languages {
public:
    /// Begins with the language chosen last, else the device's, else English. The text "language.code" of a language
    /// says for which places it is: "ru", "pt-BR".
    Languages(Preferences& preferences, std::string folder, std::string_view deviceLanguage,
              std::string_view deviceLocale = {});

    /// The text of a term in the present language; none when it has no such term.
    const std::string* Find(std::string_view term) const;
    /// The same for those who have to show something: a term without a text stands for itself, and the log tells of it.
    std::string GetLocalizedText(std::string_view term) const;
    bool Has(std::string_view term) const { return Find(term) != nullptr; }

    /// The English names of all languages, in alphabetical order.
    const std::vector<std::string>& All() const { return all; }
    const std::string& Current() const { return current; }
    /// The language with this name; "English (United Kingdom)" is content with "English". None when there is no such.
    const std::string* Match(std::string_view name) const;
    /// Switches and remembers the choice. Answers false, and changes nothing, when there is no such language. Forced,
    /// it reads the texts again also of the present one.
    bool Switch(std::string_view name, bool isForced = false);

    /// All that the present language is written with.
    std::u32string Letters() const;

    /// The present language has changed, or its texts.
    Base::Signal<> Changed;

private:
    struct TextHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    bool Load(const std::string& name);
    bool LoadFor(std::string_view locale);

    Preferences& preferences;
    const std::string folder;
    std::vector<std::string> all;
    std::string current;
    std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> terms;
};

/// The text of a term, as the game speaks now.
std::string Translate(std::string_view term);

} // namespace Engine
