#pragma once

#include "match3/rules/playing/TimeFlow.h"

#include <functional>
#include <memory>

namespace Puzzle::Match3 {

/// Puts something into a cell as soon as the cell is unlocked. Until then, no piece falls into it. Must be created with
/// Game::Make():
///
///     game.Make<LockedCellSpawn>(cell, [&cell, piece] { cell.Attach(*piece); });
class LockedCellSpawn final : public ITimeFlowComponent {
public:
    LockedCellSpawn(Cell& cell, std::function<void()> spawn);
    void DoUpdate(DeltaTime dTime) override;

private:
    Cell& cell;
    const std::function<void()> spawn;
    ITimeFlowBoardComponent& timeFlow;
    const std::shared_ptr<ReleasableLock> gravityLock = std::make_shared<ReleasableLock>();
};

} // namespace Puzzle::Match3
