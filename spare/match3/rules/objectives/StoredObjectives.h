#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Puzzle {
class BoardData;
class CellObjectGroupData;
class Level;
} // namespace Puzzle

// Reads the goals of a level from its data, without building a game, for windows that are shown before the level.
namespace Puzzle::Match3 {

class GlobalEmitConfigureBoardComponentData;

struct ObjectiveData {
    std::shared_ptr<const CellObjectGroupData> EntityData;
    int Count = 0; // 0 = no number is shown
};

/// Returns the goals in their order, or nothing if the level defines none.
std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const BoardData& board);
std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const Level& level);

/// Returns how many such pieces the spawners create in the whole level; 0 = no limit. Returns nothing if they create
/// none.
std::optional<std::int32_t> TryGetSpawnLimit(const GlobalEmitConfigureBoardComponentData& emission,
                                             const CellObjectGroupData& group);

} // namespace Puzzle::Match3
