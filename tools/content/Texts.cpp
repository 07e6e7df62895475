/*
 * Compares the texts of all languages with each other, and with the terms that templates, configs
 * and level guides use. CheckTexts first collects the terms of every language file, because both
 * comparisons need the complete set. FindTerms then walks through JSON and TermsOfGuide through
 * the boards of levels; both only return terms, which are looked up in that set. The result has
 * one line for each problem and is empty if there is none.
 */
#include "tools/content/Texts.h"

#include "base/Text.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/guide/GuideData.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tools/content/Step.h"

#include <map>
#include <set>

namespace ContentBuild {

namespace {

// Bad content gives a default value here instead of an exception, so the check goes on with the
// other files.
Engine::Json Read(const Path& file) {
    auto json = Engine::Json::Parse(Engine::Files::Read(file.string()).value_or(""));
    return json ? std::move(*json) : Engine::Json();
}

/// The terms that a template shows, or a reminder of a config, by the names of the fields that hold them.
void FindTerms(const Engine::Json& json, std::set<std::string>& found) {
    // Decided anew for each object, so a "TitleKey" only counts directly beside a
    // "NotificationKey", and not in objects nested below it.
    const bool isReminder = json["NotificationKey"].IsText();
    for (auto& [name, value] : json.Members()) {
        const bool isTerm = Base::Lower(name) == "term" || (isReminder && (name == "TitleKey" || name == "TextKey"));
        if (isTerm && value.IsText()) found.insert(value.Text());
        // Texts in a list have no field name of their own, and the recursion below would pass over
        // them, so they must be taken here.
        if (name == "terms")
            for (const Engine::Json& term : value.Entries())
                if (term.IsText()) found.insert(term.Text());
        FindTerms(value, found);
    }
    for (const Engine::Json& entry : json.Entries()) FindTerms(entry, found);
}

/// Those that the guide of a level says. A level that cannot be read is refused elsewhere.
std::set<std::string> TermsOfGuide(const Path& file) {
    using namespace Puzzle;
    // The table of classes is built on the first call and shared by all later ones.
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        Match3::AddMatch3Classes(all);
        return all;
    }();
    std::set<std::string> found;
    try {
        const std::string text = Engine::Files::Read(file.string()).value_or("");
        // Text levels have a reader of their own; any other extension is taken as serialized
        // bytes, which are viewed in `text` without a copy.
        const auto level = file.extension() == ".txt"
                               ? Match3::ReadLevelText(text)
                               : DataSerializer(classes).Deserialize<LevelData>(
                                     {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        // Each pointer on the way to the board may be null; such a level simply has no terms.
        if (!level || !level->GameData || !level->GameData->BoardData) return found;
        // The components have different types, and the cast gives null for those that aren't
        // guides. A step may be null as well.
        for (auto& record : level->GameData->BoardData->BoardComponents)
            if (const auto* guide = dynamic_cast<const Match3::GuideBoardComponentData*>(record.get()))
                for (auto& step : guide->StepDatas)
                    if (step) found.insert(step->TextId);
    } catch (const std::exception&) {
    }
    return found;
}

} // namespace

std::vector<std::string> CheckTexts(const Path& content) {
    std::map<std::string, std::set<std::string>> languages;
    std::set<std::string> all;
    for (const Path& file : FilesBelow(content / "texts", ".json")) {
        const Engine::Json texts = Read(file);
        for (auto& [term, text] : texts.Members()) {
            // The file name without its extension is the language, so files with the same name in
            // different folders count as one.
            languages[file.stem().string()].insert(term);
            all.insert(term);
        }
    }
    std::vector<std::string> missing;
    // If "en" has "Play" and "Quit" but "de" only "Play", this reports that de lacks "Quit". Maps
    // and sets are sorted, so the lines keep a fixed order.
    for (auto& [language, terms] : languages)
        for (const std::string& term : all)
            if (!terms.contains(term)) missing.push_back(Base::Format("{0} has no text \"{1}\"", language, term));
    // An empty term means that nothing is shown and is skipped. A term that only some languages
    // have passes here, since the loop above has reported it.
    const auto check = [&](const Path& file, const std::set<std::string>& terms) {
        for (const std::string& term : terms)
            if (!term.empty() && !all.contains(term))
                missing.push_back(Base::Format("{0}: no language has the text \"{1}\"",
                                               file.lexically_relative(content).string(), term));
    };
    for (const char* folder : {"templates", "configs"})
        for (const Path& file : FilesBelow(content / folder, ".json")) {
            std::set<std::string> terms;
            FindTerms(Read(file), terms);
            check(file, terms);
        }
    for (const char* extension : {".txt", ".bytes"})
        for (const Path& file : FilesBelow(content / "levels", extension)) check(file, TermsOfGuide(file));
    return missing;
}

} // namespace ContentBuild
