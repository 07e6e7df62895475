#include "match3/rules/events/BoardMask.h"

#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/spawning/SpawnerContract.h"

namespace Puzzle::Match3 {

std::vector<CellPosition> IMaskBoardComponent::HiddenPlaces() const {
    const Board& board = *Owner();
    std::vector<CellPosition> places;
    for (const Cell& cell : board.AllCells()) {
        const CellPosition entry = cell.Position() + ToOffset(GetFlowDirection(cell)) * -1;
        const Cell* before = board.GetCell(entry);
        if (cell.GetFirstObject<IMigratoryVoidCellObject>())
            places.push_back(cell.Position());
        else if (cell.GetFirstObject<ISpawnerCellObject>() && !(before && before->IsActive()))
            places.push_back(entry);
    }
    return places;
}

void IMaskBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    Make.Raise(HiddenPlaces());
    onProcessEnd();
}

void IMaskBoardComponent::Process(const ICommand& command) {
    if (dynamic_cast<const MaskBoardRepositionCommand*>(&command)) Make.Raise(HiddenPlaces());
}

} // namespace Puzzle::Match3
