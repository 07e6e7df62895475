/*
 * Decides what stays usable while items or cells are blocked. Items and cells have separate
 * switches, each a flag with a list of exceptions. Further Block calls add to the list, and the
 * matching Release call empties it. While a flag is off, its list isn't looked at and the answer
 * is yes. The four questions about items share IsAllowed() and differ in the position and the
 * condition they pass to it.
 */
#include "merge/rules/Restriction.h"

#include "merge/rules/Board.h"

#include <algorithm>

namespace MergeGame {

namespace {

bool IsOfKind(const ObjectLogic* item, const ObjectsRestriction::BlockedObjectInfo& info) {
    return item && item->Type == info.objectType && item->Stage() == info.stage;
}

} // namespace

void ObjectsRestriction::BlockEveryObjectExcept(const std::vector<BlockedObjectInfo>& added) {
    allowedObjects.insert(allowedObjects.end(), added.begin(), added.end());
    // Set even if `added` is empty: without earlier exceptions, every item is then blocked.
    isFieldBlocked = true;
}

void ObjectsRestriction::ReleaseAllBlockedObjects() {
    allowedObjects.clear();
    isFieldBlocked = false;
}

void ObjectsRestriction::BlockEveryCellExcept(const std::vector<Position>& added) {
    allowedCells.insert(allowedCells.end(), added.begin(), added.end());
    areCellsBlocked = true;
}

void ObjectsRestriction::ReleaseAllBlockedCells() {
    allowedCells.clear();
    areCellsBlocked = false;
}

bool ObjectsRestriction::IsCellAvailable(const CellLogic& cell) const {
    return !areCellsBlocked || std::ranges::find(allowedCells, Position(cell.X, cell.Y)) != allowedCells.end();
}

// One matching exception is enough. A match by position ignores the kind, blockMovement and
// blockTap. An exception without that position, or an item without a cell, can match through
// `allows` only.
template <class Allows>
bool ObjectsRestriction::IsAllowed(const CellLogic* cell, std::optional<Position> BlockedObjectInfo::* position,
                                   Allows&& allows) const {
    return !isFieldBlocked || std::ranges::any_of(allowedObjects, [&](const BlockedObjectInfo& info) {
        return (cell && info.*position == Position(cell->X, cell->Y)) || allows(info);
    });
}

bool ObjectsRestriction::IsObjectFreeForOut(const ObjectLogic& item) const {
    return IsAllowed(item.Cell, &BlockedObjectInfo::positionAtBoardForOut,
                     [&](auto& info) { return item.CanMove() && IsOfKind(&item, info); });
}

bool ObjectsRestriction::IsObjectCanMove(const ObjectLogic& item) const {
    // CanMove() counts only inside this condition: with no restriction, or with the item's
    // position listed, the result is true even for an item that can't move.
    return IsAllowed(item.Cell, &BlockedObjectInfo::positionAtBoardForOut,
                     [&](auto& info) { return !info.blockMovement && item.CanMove() && IsOfKind(&item, info); });
}

/// Cells in which something may be dropped also allow taps.
bool ObjectsRestriction::IsObjectHasTapReaction(const ObjectLogic& item) const {
    return IsAllowed(item.Cell, &BlockedObjectInfo::positionAtBoardForIn,
                     [&](auto& info) { return !info.blockTap && IsOfKind(&item, info); });
}

bool ObjectsRestriction::IsObjectFreeForIn(const CellLogic& cell) const {
    // An empty cell has no item to compare, so only its position can allow it.
    return IsAllowed(&cell, &BlockedObjectInfo::positionAtBoardForIn,
                     [&](auto& info) { return IsOfKind(cell.ChildObject, info); });
}

} // namespace MergeGame
