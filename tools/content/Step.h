#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace ContentBuild {

using Path = std::filesystem::path;

/// Turns content as people make it into files as the game reads them. A step finds its sources itself and hands over
/// one job for each result.
struct Step {
    /// A result and what it is made of; it is made anew only when one of the sources has changed.
    struct Job {
        Path result;               // below the target folder
        std::vector<Path> sources; // below the content folder
        std::function<void()> make;
        std::string how = {}; // what else the result depends on
    };

    const char* name;
    /// To be raised when the step makes other results of the same sources.
    int version;
    std::vector<Job> (*findJobs)(const Path& content, const Path& target);
};

std::vector<Step::Job> FindAtlases(const Path& content, const Path& target);
std::vector<Step::Job> FindLevels(const Path& content, const Path& target);
std::vector<Step::Job> FindSounds(const Path& content, const Path& target);
std::vector<Step::Job> FindPlainFiles(const Path& content, const Path& target);

constexpr std::string_view SoundRecipe = ".synth", Instruments = "sounds/Instruments.json";

/// The files below a folder in a fixed order, only those with this extension, if one is given.
std::vector<Path> FilesBelow(const Path& folder, std::string_view extension = {});

/// All that stands between quotes.
std::vector<std::string> TextsIn(const Path& file);

} // namespace ContentBuild
