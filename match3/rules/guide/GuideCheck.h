#pragma once

#include <memory>

namespace Puzzle {
class GameRules;
class LevelData;
class ProblemList;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Plays the guide of a level to its end, with each seed of the level, or with a few if they are random. Reports steps
/// that the game skips, because it does not know them, or because their move is impossible or does nothing.
void CheckGuide(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level,
                ProblemList& problems);

} // namespace Puzzle::Match3
