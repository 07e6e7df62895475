#include "puzzle/tools/ObjectControls.h"

namespace Puzzle {

ICellObject* FindMaster(Cell& cell, const EntityTypeId& kind, const EntityTypeId& slaveKind) {
    ICellObject* part = cell.FindCellObject(slaveKind);
    ICellObject* master = part ? part->Master() : nullptr;
    return master && master->TypeId() == kind ? master : nullptr;
}

bool OnOffMasterCellObjectFeatureControl::Decrement(Cell& cell) {
    if (OnOffCellObjectFeatureControl::Decrement(cell)) return true;
    ICellObject* master = FindMaster(cell, kind, slaveKind);
    if (master) master->Release();
    return master != nullptr;
}

} // namespace Puzzle
