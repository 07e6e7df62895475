/*
 * Computes the hidden places afresh from the board's cells whenever they are needed, and raises
 * them at level start and on each reposition command.
 */
#include "match3/rules/events/BoardMask.h"

#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/spawning/SpawnerContract.h"

namespace Puzzle::Match3 {

// A cell with both a void and a spawner yields only its own position. A spawner alone yields the
// neighbour against its flow, such as the one above it if pieces flow down.
std::vector<CellPosition> IMaskBoardComponent::HiddenPlaces() const {
    std::vector<CellPosition> positions;
    for (const Cell& cell : Owner()->AllCells())
        if (cell.GetFirstObject<IMigratoryVoidCellObject>())
            positions.push_back(cell.Position());
        else if (cell.GetFirstObject<ISpawnerCellObject>())
            positions.push_back(GetAdjacent(cell.Position(), Reverse(GetFlowDirection(cell))));
    return positions;
}

void IMaskBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    Make.Raise(HiddenPlaces());
    onProcessEnd();
}

void IMaskBoardComponent::Process(const ICommand& command) {
    if (dynamic_cast<const MaskBoardRepositionCommand*>(&command)) Make.Raise(HiddenPlaces());
}

} // namespace Puzzle::Match3
