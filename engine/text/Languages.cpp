/*
 * Keeps the texts of one language in memory, read from a folder with one JSON file per language,
 * named after it. At the start it tries the saved choice, the device's locale, the device's
 * language and then English, until one loads. Later, Switch() replaces the table, tells the
 * listeners and saves the choice.
 */
#include "engine/text/Languages.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <set>

namespace Engine {

namespace {

constexpr std::string_view ChosenLanguage = "language", Extension = ".json";

// Makes "Portuguese (Brazil)" into "Portuguese"; a name without a region stays whole.
std::string_view WithoutRegion(std::string_view name) { return name.substr(0, name.find(" (")); }

} // namespace

// The list of names reads the member and not the parameter, which has been moved from, so the
// folder has to be declared before the names.
Languages::Languages(Preferences& preferences, std::string folder, std::string_view deviceLanguage,
                     std::string_view deviceLocale)
    : preferences(preferences), folder(std::move(folder)), names(Files::List(this->folder, Extension)) {
    for (std::string& name : names) name.resize(name.size() - Extension.size());
    const auto load = [this](std::string_view requested) {
        const std::string* name = Match(requested);
        return name && Load(*name);
    };
    if (!load(preferences.GetText(ChosenLanguage)) && !LoadFor(deviceLocale) && !load(deviceLanguage)) load("English");
}

// Loads one table after another until its own code begins the locale, as "pt" begins "pt-BR". If
// none fits, the last table that loaded stays, so the caller has to load another.
bool Languages::LoadFor(std::string_view locale) {
    return !locale.empty() && std::ranges::any_of(names, [&](const std::string& name) {
        const std::string* code = Load(name) ? Find("language.code") : nullptr;
        return code && !code->empty() && locale.starts_with(*code);
    });
}

// The pointer is valid until the next Load(), which clears the table.
const std::string* Languages::Find(std::string_view term) const {
    const auto found = terms.find(term);
    return found == terms.end() ? nullptr : &found->second;
}

std::string Languages::GetLocalizedText(std::string_view term) const {
    if (const std::string* text = Find(term)) return *text;
    Log::Error("No translation for key " + std::string(term) + " present for locale " + current);
    return std::string(term);
}

// Gives each letter of the current texts once, in the form that Font::Prepare() takes.
std::u32string Languages::Letters() const {
    std::set<char32_t> letters;
    for (auto& [term, text] : terms)
        for (std::string_view remaining = text; !remaining.empty();) letters.insert(Base::TakeCodePoint(remaining));
    return {letters.begin(), letters.end()};
}

const std::string* Languages::Match(std::string_view name) const {
    // Exact names are tried in a first pass, so a request for "Portuguese (Portugal)" is not
    // answered by an earlier "Portuguese (Brazil)". The second pass ignores regions on both sides.
    for (const auto reduce : {+[](std::string_view text) { return text; }, &WithoutRegion}) {
        const auto same = [&](const std::string& other) { return reduce(other) == reduce(name); };
        if (const auto found = std::find_if(names.begin(), names.end(), same); found != names.end()) return &*found;
    }
    return nullptr;
}

bool Languages::Load(const std::string& name) {
    const std::string path = folder + "/" + name + std::string(Extension);
    // Parses without exceptions and allows comments. An unreadable file counts as empty text,
    // which is no object, so the old table survives this failure too.
    const auto table = nlohmann::json::parse(Files::Read(path).value_or(""), nullptr, false, true);
    if (!table.is_object()) {
        Log::Error("The texts in " + path + " cannot be read");
        return false;
    }
    terms.clear();
    for (auto& [term, text] : table.items())
        if (text.is_string()) terms[term] = text.get<std::string>();
    current = name;
    return true;
}

bool Languages::Switch(std::string_view requested, bool isForced) {
    const std::string* name = Match(requested);
    if (!name) return false;
    if (isForced || *name != current) {
        if (!Load(*name)) return false;
        // Raised once the new table is in place, so handlers that ask for texts get the new
        // language.
        Changed.RaiseGuarded([] { Log::Exception("a handler of a change of language"); });
    }
    // Saved even if the language was already current, which turns one picked from the device's
    // settings into a lasting choice.
    preferences.SetText(ChosenLanguage, *name);
    return true;
}

std::string Translate(std::string_view term) { return App().languages.GetLocalizedText(term); }

} // namespace Engine
