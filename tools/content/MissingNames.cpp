#include "tools/content/MissingNames.h"

#include "base/Text.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "match3/rules/guide/GuideData.h"
#include "puzzle/data/LevelData.h"
#include "tools/content/Step.h"

#include <map>
#include <set>

namespace ContentBuild {

namespace {

Engine::Json Read(const Path& file) {
    auto json = Engine::Json::Parse(Engine::Files::Read(file.string()).value_or(""));
    return json ? std::move(*json) : Engine::Json();
}

/// Returns true if a field of this name holds keys of texts.
bool HoldsTextKeys(const std::string& field) {
    const std::string name = Base::Lower(field);
    for (const char* end : {"term", "terms", "locale", "textid", "textkey", "titlekey", "namekey", "descriptionkey",
                            "localizationkey", "localizationid", "localizationids"})
        if (name.ends_with(end)) return true;
    return false;
}

/// Calls `onText(field, text)` for all texts in a file, and `onField(name)` for the names of all fields.
template <class OnText, class OnField>
void VisitTexts(const Engine::Json& json, const std::string& field, const OnText& onText, const OnField& onField) {
    if (json.IsText()) onText(field, json.Text());
    for (const Engine::Json& entry : json.Entries()) VisitTexts(entry, field, onText, onField);
    for (auto& [name, value] : json.Members()) {
        onField(name);
        VisitTexts(value, name, onText, onField);
    }
}

/// Returns the keys of the texts in the guide of a level. Levels that can't be read are reported elsewhere.
std::set<std::string> TextKeysOfGuide(const Path& file) {
    using namespace Puzzle::Match3;
    std::set<std::string> found;
    try {
        const auto level = ReadLevel(file);
        for (auto& record : level->GameData->BoardData->BoardComponents)
            if (const auto* guide = dynamic_cast<const GuideBoardComponentData*>(record.get()))
                for (auto& step : guide->StepDatas)
                    if (step) found.insert(step->TextId);
    } catch (const std::exception&) {
    }
    return found;
}

/// Number of missing texts that are listed for each language. A new one may lack nearly all texts, and a long list
/// would hide everything else that the build reports.
constexpr int MaxListedTexts = 10;

/// Returns everything that can be meant by an address: the paths of all files below the folder of their kind.
std::set<std::string> AddressesIn(const Path& content) {
    std::set<std::string> found;
    for (auto& kind : std::filesystem::directory_iterator(content))
        if (kind.is_directory())
            for (const Path& file : FilesBelow(kind.path()))
                found.insert(file.lexically_relative(kind.path()).replace_extension().generic_string());
    return found;
}

/// Removes the number of a part of a drawing: "ui/Gardener 0" becomes "ui/Gardener".
std::string WithoutNumber(const std::string& picture) {
    const std::size_t end = picture.find_last_not_of("0123456789");
    return end != picture.npos && end + 1 < picture.size() && picture[end] == ' ' ? picture.substr(0, end) : picture;
}

} // namespace

std::vector<std::string> MissingNames(const Path& content) {
    std::map<std::string, std::set<std::string>> languages;
    std::set<std::string> allKeys;
    for (const Path& file : FilesBelow(content / "texts", ".json")) {
        const Engine::Json texts = Read(file);
        for (auto& [key, text] : texts.Members()) {
            languages[file.stem().string()].insert(key);
            allKeys.insert(key);
        }
    }
    std::vector<std::string> missing;
    for (auto& [language, keys] : languages) {
        int count = 0;
        for (const std::string& key : allKeys)
            if (!keys.contains(key) && ++count <= MaxListedTexts)
                missing.push_back(Base::Format("{0} has no text \"{1}\"", language, key));
        if (count > MaxListedTexts)
            missing.push_back(Base::Format("{0} has no text for {1} more keys", language, count - MaxListedTexts));
    }

    const auto report = [&](const Path& file, const char* what, const std::string& name) {
        missing.push_back(
            Base::Format("{0}: {1} \"{2}\"", file.lexically_relative(content).generic_string(), what, name));
    };
    const auto checkKey = [&](const Path& file, const std::string& key) {
        if (!key.empty() && !allKeys.contains(key)) report(file, "no language has the text", key);
    };
    std::set<std::string> folders; // of pictures
    for (const Path& file : FilesBelow(content / "art"))
        folders.insert(file.parent_path().lexically_relative(content / "art").generic_string());
    // Everything that looks like the address of a picture, unless something else has the same name, such as a sound.
    std::set<std::string> existing = AddressesIn(content);
    std::vector<std::pair<Path, std::string>> pictures;
    for (const char* folder : {"templates", "configs"})
        for (const Path& file : FilesBelow(content / folder, ".json")) {
            const auto onText = [&](const std::string& field, const std::string& text) {
                if (HoldsTextKeys(field)) return checkKey(file, text);
                const std::size_t end = text.rfind('/');
                if (end != text.npos && folders.contains(text.substr(0, end))) pictures.emplace_back(file, text);
            };
            VisitTexts(Read(file), "", onText, [&](const std::string& name) { existing.insert(name); });
        }
    for (auto& [file, picture] : pictures)
        if (!existing.contains(WithoutNumber(picture))) report(file, "there is no picture", picture);
    for (const std::string_view extension : {TextLevel, SavedLevel})
        for (const Path& file : FilesBelow(content / "levels", extension))
            for (const std::string& key : TextKeysOfGuide(file)) checkKey(file, key);
    return missing;
}

} // namespace ContentBuild
