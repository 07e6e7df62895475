#pragma once

#include <memory>

namespace Puzzle {
class GameRules;
class LevelData;
class ProblemList;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Plays the guide of a level to its end, with each seed of the level, and reports steps that ask for impossible moves.
/// In the game, such steps are skipped.
void CheckGuide(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level,
                ProblemList& problems);

} // namespace Puzzle::Match3
