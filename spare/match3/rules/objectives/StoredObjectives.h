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

/// The goals of a level that is not played, as windows before it show them. No game has to be built for that.
namespace Puzzle::Match3 {

class GlobalEmitConfigureBoardComponentData;

struct ObjectiveData {
    std::shared_ptr<const CellObjectGroupData> EntityData;
    int Count = 0; // 0: there is no number to show
};

/// In their order; none for a level that has no goals at all.
std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const BoardData& board);
std::optional<std::vector<ObjectiveData>> TryGetAllObjectives(const Level& level);

/// How many of these spawners bring in the whole level; 0 is without an end, and none that they bring no such thing.
std::optional<std::int32_t> TryGetSpawnLimit(const GlobalEmitConfigureBoardComponentData& emission,
                                             const CellObjectGroupData& group);

} // namespace Puzzle::Match3
