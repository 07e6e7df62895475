/*
 * Works out the goals of a level from its stored data, without playing it. The path leads from the
 * level to its board, from there to the component with the objectives, and then to a count for
 * each goal. That count comes from the goal itself, the limits on spawning or the objects on the
 * board.
 */
#include "spare/match3/rules/objectives/StoredObjectives.h"

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

// Returns the first component of the type, or null. The board still owns it.
template <class T>
const T* Find(const BoardData& board) {
    for (auto& record : board.BoardComponents)
        if (const auto* found = dynamic_cast<const T*>(record.get())) return found;
    return nullptr;
}

int CountOnBoard(const BoardData& board, const CellObjectGroupData& group) {
    int count = 0;
    for (int x = 0; x < board.Width(); ++x)
        for (int y = 0; y < board.Height(); ++y)
            for (auto& object : board.GetCellDataAt(x, y).Objects) count += object && group.Contains(*object);
    return count;
}

// The order matters: an explicit number wins, a negative one counts as not set. With -1, no
// spawning of the group and 12 matching objects on the board, the result is 12.
int CountOf(const ILevelObjectiveData& goal, const BoardData& board) {
    if (const auto* collecting = dynamic_cast<const CollectNCellObjectsObjectiveData*>(&goal);
        collecting && collecting->NumberToCollect >= 0)
        return collecting->NumberToCollect;
    if (dynamic_cast<const BonusLevelObjectiveData*>(&goal)) return 0;
    const auto* emission = Find<GlobalEmitConfigureBoardComponentData>(board);
    const auto limit = emission ? TryGetSpawnLimit(*emission, *goal.CellObjectGroup) : std::nullopt;
    // A limit of 0 is still a limit, so the board is counted only if the group doesn't spawn.
    return limit ? *limit : CountOnBoard(board, *goal.CellObjectGroup);
}

} // namespace

std::optional<std::int32_t> TryGetSpawnLimit(const GlobalEmitConfigureBoardComponentData& emission,
                                             const CellObjectGroupData& group) {
    const auto spawns = [&](auto& preset) { return preset->CanSpawnObjectType(group); };
    // Nothing means that no preset, the default one included, spawns the group; 0 means that it
    // spawns but no limit covers it.
    if (!std::ranges::any_of(emission.Presets, spawns) && !spawns(emission.DefaultPreset)) return std::nullopt;
    for (auto& limit : emission.Limits)
        if (const auto maxCount = limit->TryGetLimitOnGroup(group)) return maxCount;
    return 0;
}

std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const BoardData& board) {
    const auto* objectives = Find<LevelObjectivesBoardComponentData>(board);
    // No component gives nothing, while a component without goals gives an empty list.
    if (!objectives) return std::nullopt;
    std::vector<ObjectiveData> goals;
    for (auto& goal : objectives->ObjectivesToWin)
        if (goal) goals.push_back({goal->CellObjectGroup, CountOf(*goal, board)});
    return goals;
}

std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const Level& level) {
    const auto data = level.Data();
    const bool hasBoard = data && data->GameData && data->GameData->BoardData;
    return hasBoard ? TryGetAllObjectives(*data->GameData->BoardData) : std::nullopt;
}

} // namespace Puzzle::Match3
