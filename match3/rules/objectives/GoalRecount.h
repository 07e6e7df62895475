#pragma once

#include "puzzle/data/EntityData.h"

#include <memory>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// What the goal for some objects becomes when the editor has changed how many of them a level will have.
enum class GoalWithoutRecord { StaysAway, IsAdded };

/// Lets the goal ask for exactly so many. With none there is no goal.
void RecountGoal(Board& board, const std::shared_ptr<ICellObjectData>& object, int count, GoalWithoutRecord missing);

} // namespace Puzzle::Match3
