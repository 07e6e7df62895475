#include "engine/files/Files.h"
#include "match3/rules/composition/LevelText.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/DataSerializer.h"
#include "puzzle/levels/LevelRepository.h"
#include "tools/content/Step.h"

#include <stdexcept>

namespace ContentBuild {

namespace {

void MakeLevel(const Path& source, const Path& result) {
    try {
        const auto level = Puzzle::Match3::ReadLevelText(Engine::Files::Read(source.string()).value());
        const auto bytes = Puzzle::DataSerializer::Serialize(level.get());
        if (Engine::Files::Write(result.string(), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}) !=
            Engine::FileResult::Done)
            throw std::runtime_error("the level cannot be written");
    } catch (const std::exception& error) {
        throw std::runtime_error(source.string() + ": " + error.what());
    }
}

} // namespace

/// Levels that are written as text.
std::vector<Step::Job> FindLevels(const Path& content, const Path& target) {
    std::vector<Step::Job> jobs;
    for (const Path& source : FilesBelow(content / "levels", ".txt")) {
        const Path result =
            source.lexically_relative(content).replace_extension(Puzzle::FileDescriptions::LevelExtension);
        jobs.push_back({result, {source}, [source, to = target / result] { MakeLevel(source, to); }});
    }
    return jobs;
}

} // namespace ContentBuild
