#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Turns what the player's finger does into moves. Points are places on the board: the middle of a cell is where its
/// numbers say.
class MergeControlLogic {
public:
    /// Coins for an item that is thrown away, and for getting it back.
    static constexpr int OnObjectDeletePrice = 1;

    explicit MergeControlLogic(BoardLogic& board);

    /// So many cells fit on the screen. The way of a finger counts in shares of it.
    Base::Vector2 view{1, 1};

    void OnPointerDown(Base::Vector2 point);
    void OnDrag(Base::Vector2 point) { finger = point; }
    /// `speed` is the way since the last frame in shares of the screen.
    void OnPointerUp(Base::Vector2 point, float speed);
    void OnClick(Base::Vector2 point);
    /// Throws the selected item away, or brings it back.
    void OnRemoveButtonPressed();
    /// For developers: the next touch that ends puts it there, whatever stands in the cell.
    void ReplaceNext(const KnownObjectInfo& item) { replacement = item; }
    void Tick(float seconds);

    /// Where it was last, while it drags.
    Base::Vector2 Finger() const { return finger; }
    ObjectLogic* MovingObject() const { return moving; }
    ObjectLogic* SelectedObject() const { return selected; }
    /// Of the last selected item, which may have gone since; null before the first one.
    const CellLogic* LastSelectedCell() const { return selectedCell; }
    void SetSelected(ObjectLogic* item);
    /// What the last merge has brought in a bubble is for sale, but not for long.
    void SelectBubbled();
    /// What the held item would merge with.
    ObjectLogic* LastActiveTarget() const { return target; }
    bool CanUndo() const { return deleted.has_value(); }

    Base::Signal<ObjectLogic&> PickedUp;
    /// An item has a new cell to go to, or goes back to its own.
    Base::Signal<ObjectLogic&> Dropped;
    Base::Signal<ObjectLogic&> Tapped;
    /// Together with the item below it: over an empty cell it hears nothing.
    Base::Signal<BlockerLogic&> BlockerTapped;
    Base::Signal<ObjectLogic*> SelectionChanged, TargetChanged;
    /// The selected item was thrown away, for a coin.
    Base::Signal<> Sold;

private:
    struct Deleted {
        ObjectData data;
        CellLogic* cell;
    };

    float GetMergeZoneHalfSize(float speed) const;
    bool CellAvailableForMerge(const CellLogic& cell, Base::Vector2 point, float speed) const;
    void CheckHighlight();
    void SetTarget(ObjectLogic* item);
    ObjectLogic& LetGo();
    void Merge(CellLogic& cell);
    void MoveOrSwap(Base::Vector2 point, const std::vector<CellLogic*>& nearest);
    bool TryReplace(Base::Vector2 point);
    void TapBlocker(ObjectLogic& item, BlockerLogic& blocker);

    BoardLogic& board;
    Base::Connections connections;
    ObjectLogic *moving = nullptr, *selected = nullptr, *target = nullptr;
    const CellLogic* selectedCell = nullptr;
    Base::Vector2 press, finger;
    float targetLeft = 0; // seconds for which the target is remembered
    int bubbled = -1;     // the id of what a merge has just brought in a bubble
    std::optional<Deleted> deleted;
    std::optional<KnownObjectInfo> replacement;
};

} // namespace MergeGame
