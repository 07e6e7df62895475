/*
 * Finds out whether a covering object lies above another one in its cell.
 */
#include "match3/rules/elements/HideContent.h"

namespace Puzzle::Match3 {

bool IsCovered(const Cell& cell, int priority) {
    // Strictly greater, so an object covers neither itself nor others of equal priority.
    for (const ICellObject* object : cell.Objects())
        if (object->Priority() > priority && object->GetComponent<IHideContentCellObjectComponent>()) return true;
    return false;
}

bool IsHiddenObject(const ICellObject* object) {
    return object && object->Owner() && IsCovered(*object->Owner(), object->Priority());
}

} // namespace Puzzle::Match3
