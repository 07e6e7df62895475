/*
 * Registers itself with the board's time flow and tests the cell at each update, holding a gravity
 * lock until the cell is free.
 */
#include "match3/rules/spawning/LockedCellSpawn.h"

#include "match3/rules/movement/GravityFlow.h"

namespace Puzzle::Match3 {

LockedCellSpawn::LockedCellSpawn(Cell& cell, std::function<void()> spawn)
    : cell(cell), spawn(std::move(spawn)), timeFlow(*cell.Owner().GetComponent<ITimeFlowBoardComponent>()) {
    if (auto* flow = cell.GetComponent<IGravityFlowCellComponent>()) flow->Lock(gravityLock);
    timeFlow.AddComponent(*this);
}

void LockedCellSpawn::DoUpdate(DeltaTime) {
    if (cell.IsLocked()) return;
    gravityLock->Release();
    // Unregistering before the callback ensures that it runs only once.
    timeFlow.RemoveComponent(*this);
    spawn();
}

} // namespace Puzzle::Match3
