#include "tools/content/Step.h"

namespace ContentBuild {

/// What the game reads as it is.
std::vector<Step::Job> FindPlainFiles(const Path& content, const Path& target) {
    std::vector<Step::Job> jobs;
    for (const Path& source : FilesBelow(content)) {
        const Path result = source.lexically_relative(content);
        if (*result.begin() == "art" || (*result.begin() == "levels" && result.extension() == ".txt") ||
            result.extension() == SoundRecipe)
            continue;
        jobs.push_back({result, {source}, [source, to = target / result] {
                            create_directories(to.parent_path());
                            copy_file(source, to, std::filesystem::copy_options::overwrite_existing);
                        }});
    }
    return jobs;
}

} // namespace ContentBuild
