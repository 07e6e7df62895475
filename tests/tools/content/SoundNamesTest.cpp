/*
 * Compares the names of sounds in the configs, templates and source code of the game with the
 * sounds that exist. NamesOfSounds collects the names that configs define; the first test follows
 * these configs to sound files, the second looks for names wherever a sound is played. Paths are
 * relative, so the tests must run in the folder that contains `content` and the code.
 */
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "tools/content/Step.h"

#include <gmock/gmock.h>

#include <regex>
#include <set>

namespace ContentBuild {
namespace {

using Names = std::set<std::string>;

/// Whether there is a sound file or a recipe at this address.
bool IsSound(const std::string& address) {
    const Path sound = Path("content/sounds") / address;
    // += appends the extension without a separator, but changes its path, so each check works on a
    // copy.
    return exists(Path(sound) += SoundRecipe) || exists(Path(sound) += ".ogg");
}

/// Calls `callback(member, text)` for each text in `json`, with the name of the member that holds the text or its list.
/// `name` is the member that holds `json`.
template <class Callback>
void ForEachText(const Engine::Json& json, const std::string& name, Callback&& callback) {
    if (json.IsText()) callback(name, json.Text());
    for (const Engine::Json& entry : json.Entries()) ForEachText(entry, name, callback);
    for (const auto& member : json.Members()) ForEachText(member.value, member.name, callback);
}

// A missing or invalid file gives an empty value, so callers find no members in it and go on.
Engine::Json Read(const Path& file) {
    auto json = Engine::Json::Parse(Engine::Files::Read(file.string()).value_or(""));
    return json ? *std::move(json) : Engine::Json();
}

Names NamesOfSounds() {
    Names names;
    for (const Path& file : FilesBelow("content/configs", ".json")) {
        const Engine::Json config = Read(file);
        for (const char* list : {"presetSoundConfigs", "moments"}) // sounds by name, and moments that have sounds
            for (const auto& entry : config[list].Members()) names.insert(entry.name);
    }
    return names;
}

TEST(SoundNames, AllReferToExistingSounds) {
    const Names names = NamesOfSounds();
    // Without this limit, a run in a wrong folder would find no files and pass without checking a
    // sound.
    EXPECT_GT(names.size(), 200u);
    for (const Path& file : FilesBelow("content/configs", ".json")) {
        const Engine::Json config = Read(file);
        const bool hasNames = config.Has("flowerGroups"); // bouquets play sounds by their names
        const auto check = [&](const char* memberName) {
            // The callback outlives the call that makes it, so it must copy `memberName`; a
            // reference to the parameter would dangle.
            return [&, memberName](const std::string& name, const std::string& sound) {
                if (name == memberName)
                    EXPECT_TRUE(hasNames ? names.contains(sound) : IsSound(sound)) << file << ": " << sound;
            };
        };
        ForEachText(config["presetSoundConfigs"], "", check("clip"));
        ForEachText(config, "", check("sounds"));
    }
}

TEST(SoundNames, CoverAllPlayedSounds) {
    const Names names = NamesOfSounds();
    const auto check = [&](const Path& file, const std::string& sound) {
        // A name may stand for numbered sounds, so it is enough that the one with the number 1
        // exists.
        EXPECT_TRUE(sound.empty() || names.contains(sound) || IsSound(sound) || IsSound(sound + "1"))
            << file << ": " << sound;
    };
    // The pattern for members must match the whole name: "openSound" and "tapSoundName" count, but
    // "buttonSound" and "soundVolume" do not.
    const std::regex inContent("(?!button)\\w*[sS]ound(Name|Appear|Key)?"), text("\"([^\"]*)\"");
    const std::regex inCode("SoundManager\\(\\)\\.Play[^;]*;|[sS]ounds(\\(\\))?(\\.|->)Play[^;]*;|PlaySound\\([^;]*;"
                            "|string \\w*[sS]ound\\w* = [^;]*;|[sS]ervices\\(\\)\\.Play[^;]*;");
    const std::regex ownSound("SoundOf\\(\"[^\"]*\""); // a key for which there need not be a sound
    for (const Path& file : FilesBelow("content/templates", ".json"))
        ForEachText(Read(file), "", [&](const std::string& name, const std::string& sound) {
            if (std::regex_match(name, inContent)) check(file, sound);
        });
    for (const char* folder : {"ui", "rooms", "merge", "minigames", "meta", "features"})
        for (const Path& file : FilesBelow(folder)) {
            const std::string code = Engine::Files::Read(file.string()).value_or("");
            for (std::sregex_iterator played(code.begin(), code.end(), inCode), end; played != end; ++played) {
                // Removes the keys before the quoted texts are read. The result needs a variable,
                // as the iterators below point into it.
                const std::string statement = std::regex_replace(played->str(), ownSound, "");
                for (std::sregex_iterator name(statement.begin(), statement.end(), text); name != end; ++name)
                    check(file, (*name)[1]);
            }
        }
}

} // namespace
} // namespace ContentBuild
