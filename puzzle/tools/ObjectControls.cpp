/*
 * Finds the object that a cell holds whole or in part, so that a click on any cell it covers can
 * reach it.
 */
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle {

ICellObject* FindMaster(Cell& cell, const EntityTypeId& kind, const EntityTypeId& slaveKind) {
    for (ICellObject* part : cell.FindCellObjects({&slaveKind, 1})) // large objects may overlap
        if (part->Master() && part->Master()->TypeId() == kind) return part->Master();
    return nullptr;
}

ICellObject* FindCovering(Cell& cell, const EntityTypeId& kind) {
    for (ICellObject* object : cell.Objects())
        if (ICellObject& covering = object->Whole(); covering.TypeId() == kind) return &covering;
    return nullptr;
}

bool OnOffMasterCellObjectFeatureControl::Decrement(Cell& cell) {
    if (OnOffCellObjectFeatureControl::Decrement(cell)) return true;
    // Reached only if the cell has no object of `kind` itself, so one click releases at most one
    // object.
    ICellObject* master = FindMaster(cell, kind, slaveKind);
    if (master) master->Release();
    return master != nullptr;
}

} // namespace Puzzle
