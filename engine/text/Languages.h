#pragma once

#include "base/Signal.h"

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

class Preferences;

/// Texts of the game in all its languages. Each language is a file such as "English.json", which maps terms to texts.
class Languages {
public:
    /// Begins with the language that was chosen last, or that of the device, or English. The text "language.code" of a
    /// language, such as "ru" or "pt-BR", says for which locales it is.
    Languages(Preferences& preferences, std::string folder, std::string_view deviceLanguage,
              std::string_view deviceLocale = {});

    /// Returns the text of a term in the present language, or null.
    const std::string* Find(std::string_view term) const;
    /// Returns the text of a term that must be shown: if there is none, logs an error and returns the term itself.
    std::string GetLocalizedText(std::string_view term) const;
    bool Has(std::string_view term) const { return Find(term) != nullptr; }

    /// The English names of all languages, in alphabetical order.
    const std::vector<std::string>& All() const { return names; }
    const std::string& Current() const { return current; }
    /// Returns the language with this name, or one that differs only in the region, such as "English" for "English
    /// (United Kingdom)". Null if there is none.
    const std::string* Match(std::string_view name) const;
    /// Changes the language and saves the choice. Returns false, and changes nothing, if there is no such language. If
    /// `isForced`, reads the texts again even if the language is the present one.
    bool Switch(std::string_view name, bool isForced = false);

    /// Returns all letters that occur in the texts of the present language.
    std::u32string Letters() const;

    /// Raised when the language, or its texts, have changed.
    Base::Signal<> Changed;

private:
    struct TextHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    bool Load(const std::string& name);
    bool LoadFor(std::string_view locale);

    Preferences& preferences;
    const std::string folder;
    std::vector<std::string> names;
    std::string current;
    std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> terms;
};

/// Returns the text of a term in the present language.
std::string Translate(std::string_view term);

} // namespace Engine
