#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Turns the player's touches into moves. Points are in cells: the middle of a cell is at (X, Y).
class MergeControlLogic {
public:
    /// Coins that the player gets for a sold item, and pays to get it back.
    static constexpr int OnObjectDeletePrice = 1;

    explicit MergeControlLogic(BoardLogic& board);

    /// Size of the screen in cells. Distances of the finger are measured in fractions of the screen.
    Base::Vector2 screenSize{1, 1};

    void OnPointerDown(Base::Vector2 point);
    void OnDrag(Base::Vector2 point) { finger = point; }
    /// `speed` is the distance since the last frame, in fractions of the screen.
    void OnPointerUp(Base::Vector2 point, float speed);
    void OnClick(Base::Vector2 point);
    /// Sells the selected item, or brings back the one that was sold last.
    void OnRemoveButtonPressed();
    /// For developers: the next touch creates this item, and replaces the one in the touched cell.
    void ReplaceNext(const KnownObjectInfo& item) { replacement = item; }
    void Tick(float seconds);

    /// Last position of the finger that drags.
    Base::Vector2 Finger() const { return finger; }
    ObjectLogic* MovingObject() const { return moving; }
    ObjectLogic* SelectedObject() const { return selected; }
    /// Returns the cell of the last selected item, which may have been removed since. Null if none was selected yet.
    const CellLogic* LastSelectedCell() const { return selectedCell; }
    void SetSelected(ObjectLogic* item);
    /// Selects the item in a bubble that the last merge has created, as the offer to open it doesn't last long.
    void SelectBubbled();
    /// Returns the item that the dragged item would merge with, or null.
    ObjectLogic* LastActiveTarget() const { return target; }
    bool CanUndo() const { return soldItem.has_value(); }

    Base::Signal<ObjectLogic&> PickedUp;
    /// Raised when an item moves to its new cell, or back to its old one.
    Base::Signal<ObjectLogic&> Dropped;
    Base::Signal<ObjectLogic&> Tapped;
    /// Raised together with Tapped of the item below the blocker. Blockers of empty cells can't be tapped.
    Base::Signal<BlockerLogic&> BlockerTapped;
    Base::Signal<ObjectLogic*> SelectionChanged, TargetChanged;
    /// Raised when the selected item was sold for a coin.
    Base::Signal<> Sold;

private:
    struct SoldItem {
        ObjectData data;
        CellLogic* cell;
    };

    float GetMergeZoneHalfSize(float speed) const;
    bool CellAvailableForMerge(const CellLogic& cell, Base::Vector2 point, float speed) const;
    void CheckHighlight();
    void SetTarget(ObjectLogic* item);
    ObjectLogic& EndDrag();
    void Merge(CellLogic& cell);
    void MoveOrSwap(Base::Vector2 point, const std::vector<CellLogic*>& nearest);
    bool TryReplace(Base::Vector2 point);
    void TapBlocker(ObjectLogic& item, BlockerLogic& blocker);

    BoardLogic& board;
    Base::Connections connections;
    ObjectLogic *moving = nullptr, *selected = nullptr, *target = nullptr;
    const CellLogic* selectedCell = nullptr;
    Base::Vector2 pressPoint, finger;
    float targetRemaining = 0; // seconds for which the target is remembered
    int bubbledId = -1;        // RuntimeId of the item that the last merge has created in a bubble
    std::optional<SoldItem> soldItem;
    std::optional<KnownObjectInfo> replacement;
};

} // namespace MergeGame
