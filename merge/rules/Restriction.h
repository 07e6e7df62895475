#pragma once

#include "merge/rules/SaveData.h"

#include <utility>

namespace MergeGame {

class CellLogic;
class ObjectLogic;

/// Lets tutorials allow only some items to be touched, and only some cells to be filled.
class ObjectsRestriction {
public:
    using Position = std::pair<int, int>;

    /// Exception from the restriction: items of one kind, or the item in a certain cell.
    struct BlockedObjectInfo {
        ObjectType objectType = ObjectType::None;
        int stage = 0;
        std::optional<Position> positionAtBoardForOut, positionAtBoardForIn;
        bool blockMovement = false, blockTap = false; // of the items of this kind
    };

    void BlockEveryObjectExcept(const std::vector<BlockedObjectInfo>& objects);
    void ReleaseAllBlockedObjects();
    void BlockEveryCellExcept(const std::vector<Position>& cells);
    void ReleaseAllBlockedCells();

    /// Whether new items may appear in the cell.
    bool IsCellAvailable(const CellLogic& cell) const;
    /// Whether the item may be touched, dragged, tapped, and whether something may be dropped on its cell.
    bool IsObjectFreeForOut(const ObjectLogic& item) const;
    bool IsObjectCanMove(const ObjectLogic& item) const;
    bool IsObjectHasTapReaction(const ObjectLogic& item) const;
    bool IsObjectFreeForIn(const CellLogic& cell) const;

private:
    template <class Allows>
    bool IsAllowed(const CellLogic* cell, std::optional<Position> BlockedObjectInfo::* position, Allows&& allows) const;

    std::vector<BlockedObjectInfo> allowedObjects;
    std::vector<Position> allowedCells;
    bool isFieldBlocked = false, areCellsBlocked = false;
};

} // namespace MergeGame
