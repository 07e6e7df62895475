#pragma once

#include <memory>

namespace Puzzle {
class GameRules;
class LevelData;
class ProblemList;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Follows the guide of a level to its end, with each seed that the level has, and reports the moves that no player can
/// make. The game passes over them.
void CheckGuide(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level,
                ProblemList& problems);

} // namespace Puzzle::Match3
