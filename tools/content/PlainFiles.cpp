#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "tools/content/Step.h"

#include <stdexcept>

namespace ContentBuild {

/// Throws if the JSON is faulty, or if an object has two members with the same name, of which the game would read only
/// one.
static void Check(const Path& source) {
    using enum Engine::Json::Repeated;
    const std::string text = Engine::Files::Read(source.string()).value_or("");
    const auto json = Engine::Json::Parse(text, LastCounts);
    if (!json) throw std::runtime_error(source.string() + ": " + json.GetError().ToText());
    if (*json != *Engine::Json::Parse(text, FirstCounts))
        throw std::runtime_error(source.string() + ": a name comes twice in the same object");
}

/// Copies the files that the game reads as they are.
std::vector<Step::Job> FindPlainFiles(const Path& content, const Path& target) {
    std::vector<Step::Job> jobs;
    for (const Path& source : FilesBelow(content)) {
        const Path result = source.lexically_relative(content);
        const bool isLevel =
            *result.begin() == "levels" && (result.extension() == TextLevel || result.extension() == SavedLevel);
        if (*result.begin() == "art" || isLevel || result.extension() == SoundRecipe || result == Instruments ||
            result.extension() == ".md")
            continue;
        jobs.push_back({result, {source}, [source, to = target / result] {
                            if (source.extension() == ".json") Check(source);
                            create_directories(to.parent_path());
                            copy_file(source, to, std::filesystem::copy_options::overwrite_existing);
                        }});
    }
    return jobs;
}

} // namespace ContentBuild
