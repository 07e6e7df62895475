#include "base/Text.h"
#include "engine/files/Files.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/guide/GuideCheck.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tools/content/Step.h"

#include <nlohmann/json.hpp>

#include <set>
#include <stdexcept>

namespace ContentBuild {

namespace {

/// Throws if a large element covers a cell with a piece that can't share it. The text of a level only shows the first
/// cell of such an element.
void CheckCoveredCells(const Puzzle::Board& board) {
    for (const Puzzle::Cell& cell : board.AllCells())
        for (const Puzzle::ICellObject* part : cell.Objects())
            for (const Puzzle::ICellObject* other : cell.Objects())
                if (part->Master() && other != part && !part->CanAttachSibling(*other))
                    throw std::runtime_error(other->ToString() + " lies in a cell of " + part->Master()->ToString());
}

/// Throws if the level has a mistake that "Проверить" in the level editor would list, such as a missing goal, or a
/// guide that can't be followed.
void CheckLevel(const std::shared_ptr<const Puzzle::LevelData>& level) {
    using namespace Puzzle::Match3;
    static const auto rules = ConstructRules(std::make_shared<RulesSettings>());
    Puzzle::ProblemList problems;
    Puzzle::Game game(rules, level);
    game.Start();
    CheckCoveredCells(game.Board());
    game.Validate(problems);
    if (!problems.HasProblems()) CheckGuide(rules, level, problems);
    if (problems.HasProblems()) throw std::runtime_error(problems.AllProblems().front().Text);
}

void MakeLevel(const Path& source, const Path& result) {
    try {
        const auto level = ReadLevel(source);
        CheckLevel(level);
        if (source.extension() == SavedLevel) {
            create_directories(result.parent_path());
            copy_file(source, result, std::filesystem::copy_options::overwrite_existing);
            return;
        }
        const auto bytes = Puzzle::DataSerializer::Serialize(level.get());
        if (Engine::Files::Write(result.string(), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}) !=
            Engine::FileResult::Done)
            throw std::runtime_error("the level cannot be written");
    } catch (const std::exception& error) {
        throw std::runtime_error(source.string() + ": " + error.what());
    }
}

/// Writes which levels are shipped, so that older ones from a server don't replace them. Designers must raise the
/// revision in levels/shipped.json whenever they ship other levels.
void MakeManifest(const Path& levels, const std::vector<Path>& sources, const Path& result) {
    auto manifest = nlohmann::ordered_json::parse(Engine::Files::Read((levels / "shipped.json").string()).value());
    std::set<std::string> chains;
    std::string contents;
    for (const Path& source : sources) {
        const Path path = source.lexically_relative(levels);
        if (std::distance(path.begin(), path.end()) > 1) chains.insert(path.begin()->string());
        contents += path.string() + Engine::Files::Read(source.string()).value();
    }
    manifest["Chains"] = chains;
    manifest["Hash"] = std::to_string(Base::StableHash(contents));
    if (Engine::Files::Write(result.string(), manifest.dump()) != Engine::FileResult::Done)
        throw std::runtime_error(result.string() + " cannot be written");
}

} // namespace

std::shared_ptr<const Puzzle::LevelData> ReadLevel(const Path& file) {
    static const auto classes = [] {
        OrderedSerializer::DataClasses dataClasses;
        Puzzle::Match3::AddMatch3Classes(dataClasses);
        return dataClasses;
    }();
    const std::string text = Engine::Files::Read(file.string()).value_or("");
    if (file.extension() == TextLevel) return Puzzle::Match3::ReadLevelText(text);
    const auto level = Puzzle::DataSerializer(classes).Deserialize<Puzzle::LevelData>(
        {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    if (!level || !level->GameData || !level->GameData->BoardData) throw std::runtime_error("this is no level");
    return level;
}

/// Converts the levels that are written as text, and checks all levels.
std::vector<Step::Job> FindLevels(const Path& content, const Path& target) {
    std::vector<Step::Job> jobs;
    for (const std::string_view extension : {TextLevel, SavedLevel})
        for (const Path& source : FilesBelow(content / "levels", extension)) {
            const Path result = source.lexically_relative(content).replace_extension(SavedLevel);
            jobs.push_back({result, {source}, [source, to = target / result] { MakeLevel(source, to); }});
        }
    std::vector<Path> sources = FilesBelow(content / "levels");
    const Path manifest = "M3Levels/LEVELS_MANIFEST.manifest";
    if (exists(content / "levels/shipped.json"))
        jobs.push_back(
            {manifest, sources, [=, to = target / manifest] { MakeManifest(content / "levels", sources, to); }});
    return jobs;
}

} // namespace ContentBuild
