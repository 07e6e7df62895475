#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle {
class LevelData;
}

namespace ContentBuild {

using Path = std::filesystem::path;

/// Step of the build, which turns content that people write into files that the game reads. It finds its sources
/// itself, and returns one job for each result.
struct Step {
    /// One result and its sources. It is only built again if one of them has changed.
    struct Job {
        Path result;               // below the target folder
        std::vector<Path> sources; // below the content folder
        std::function<void()> make;
        std::string otherInputs = {}; // what else the result depends on
    };

    const char* name;
    /// Must be raised when the step makes other results from the same sources.
    int version;
    std::vector<Job> (*findJobs)(const Path& content, const Path& target);
};

/// Returns the files with the pictures of an atlas that was built before.
std::set<Path> PicturesOf(const Path& atlas);

std::vector<Step::Job> FindAtlases(const Path& content, const Path& target);
std::vector<Step::Job> FindLevels(const Path& content, const Path& target);
std::vector<Step::Job> FindSounds(const Path& content, const Path& target);
std::vector<Step::Job> FindPlainFiles(const Path& content, const Path& target);

constexpr std::string_view SoundRecipe = ".synth", Instruments = "sounds/Instruments.json";

/// Extensions of levels that are written as text, and of those that the level editor has saved.
constexpr std::string_view TextLevel = ".txt", SavedLevel = ".bytes";

/// Reads a level with one of these extensions. Throws if it has no board.
std::shared_ptr<const Puzzle::LevelData> ReadLevel(const Path& file);

/// Returns the files below a folder in a fixed order; if an extension is given, only those that have it.
std::vector<Path> FilesBelow(const Path& folder, std::string_view extension = {});

/// Returns all texts between quotation marks in a file.
std::vector<std::string> TextsIn(const Path& file);

} // namespace ContentBuild
