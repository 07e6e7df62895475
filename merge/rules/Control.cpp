/*
 * Translates presses, releases and clicks into moves on the board. A press stores an item in
 * `moving`, Tick looks for a merge `target` while it is held, and the release tries in turn a
 * pending replacement, the target, the nearest cell that allows a merge, and at last a move or
 * swap. These pointers refer to items of the board, so they are cleared when Removed is raised.
 * Drags, clicks and the remove button share one selection, and selecting an item ends the chance
 * to restore a sold one.
 */
#include "merge/rules/Control.h"

#include "base/Numbers.h"

#include <cmath>

namespace MergeGame {

namespace {

/// Maximum distance, in cells, between the finger and an item that swaps places with the dragged one.
constexpr float SwapDistance = 0.7f;

// Tests a square around the middle of the cell, edges included. With the default half size it
// covers the whole cell, so a point on a common border is over both neighbours.
bool IsOver(const CellLogic& cell, Base::Vector2 point, float halfSize = 0.5f) {
    const Base::Vector2 offset = point - cell.Center();
    return std::abs(offset.x) <= halfSize && std::abs(offset.y) <= halfSize;
}

/// True if the finger has moved roughly in this direction, with a tolerance of 45 degrees. A direction of 0 fits any
/// movement.
bool IsTowards(Base::Vector2 movement, Base::Vector2 direction) {
    constexpr float CosineOf45 = 0.7071f;
    // Without movement there is no direction to compare, so a finger released exactly where it was
    // pressed can't pass the merge check.
    if (movement == Base::Vector2()) return false;
    return direction == Base::Vector2() || Dot(movement.Normalized(), direction.Normalized()) >= CosineOf45;
}

} // namespace

MergeControlLogic::MergeControlLogic(BoardLogic& board) : board(board) {
    connections += board.Removed.Subscribe([this](ObjectLogic& item, const Departure&) {
        // Cleared directly, as there is nothing left to drop. The other two go through their
        // setters so that listeners hear of the change.
        if (moving == &item) moving = nullptr;
        if (target == &item) SetTarget(nullptr);
        if (selected == &item) SetSelected(nullptr);
    });
    connections += board.Spawned.Subscribe([this](const ObjectLogic& item, const Arrival& arrival) {
        if (arrival.isBubbled) bubbledId = item.RuntimeId;
    });
}

void MergeControlLogic::SelectBubbled() {
    // Only the id is kept, because the item may be gone by now. It is used up even if a drag
    // prevents the selection.
    ObjectLogic* const item = board.GetObjectById(std::exchange(bubbledId, -1));
    if (item && !moving) SetSelected(item);
}

void MergeControlLogic::SetSelected(ObjectLogic* item) {
    if (item) soldItem.reset();
    // Clearing an empty selection raises nothing, while selecting the same item again does raise
    // SelectionChanged.
    if (!selected && !item) return;
    selected = item;
    // Not cleared together with `selected`, so LastSelectedCell() still works after the item is
    // gone.
    if (item) selectedCell = item->Cell;
    SelectionChanged.Raise(item);
}

// --- dragging

void MergeControlLogic::OnPointerDown(Base::Vector2 point) {
    // `pressPoint` stays fixed during the drag and gives the direction of the movement; `finger`
    // follows OnDrag().
    pressPoint = finger = point;
    board.Happened.Raise(EventType::Tap, nullptr);
    for (auto& item : board.ObjectsList()) {
        if (!IsOver(*item->Cell, point) || !item->CanMove() || !board.Restriction.IsObjectCanMove(*item)) continue;
        moving = item.get();
        moving->IsHeld = true;
        SetSelected(moving); // a second finger may press the buttons of the panel, which shows this item
        PickedUp.Raise(*item);
        return;
    }
}

// A faster release gets a zone closer to the maximum size. If SwipeMaxMagnitude is 0.2, a speed of
// 0.05 gives a fraction of 0.25, and speeds from 0.2 up give 1. A maximum of 0 would divide by
// zero, so the fraction is then 0.
float MergeControlLogic::GetMergeZoneHalfSize(float speed) const {
    const MainConfig& config = board.Config;
    const float fraction = config.SwipeMaxMagnitude > 0 ? Base::Clamp01(speed / config.SwipeMaxMagnitude) : 0;
    return Base::Mix(config.MergeZoneHalfSizeMin, config.MergeZoneHalfSizeMax, fraction);
}

// Needs a dragged item, as `moving` is dereferenced. The direction of the finger since the press
// is compared with the direction from the item's home cell to this one, so passing over a cell on
// the wrong side doesn't merge.
bool MergeControlLogic::CellAvailableForMerge(const CellLogic& cell, Base::Vector2 point, float speed) const {
    const ObjectLogic* const other = cell.ChildObject;
    return other && other != moving && IsOver(cell, point, GetMergeZoneHalfSize(speed)) &&
           board.Restriction.IsObjectFreeForIn(cell) && other->CanMergeIn(*moving) && moving->CanMergeOut(*other) &&
           IsTowards({(point.x - pressPoint.x) / screenSize.x, (point.y - pressPoint.y) / screenSize.y},
                     cell.Center() - moving->Cell->Center());
}

bool MergeControlLogic::TryReplace(Base::Vector2 point) {
    // Taken before the cell is looked up, so a touch outside the board uses up the replacement
    // too.
    const auto item = std::exchange(replacement, {});
    CellLogic* const cell = item ? board.CellAt(point) : nullptr;
    if (!cell) return false;
    if (cell->ChildObject) board.DeleteObject(*cell->ChildObject, {Departure::Kind::Deleted});
    SetSelected(&board.CreateNewForCheat({item->stage, item->type, {}}, *cell));
    return true;
}

void MergeControlLogic::OnPointerUp(Base::Vector2 point, float speed) {
    if (TryReplace(point)) {
        // The replaced item may have been the dragged one, in which case the Removed handler has
        // already cleared `moving`.
        if (moving) Dropped.Raise(EndDrag());
        return;
    }
    if (!moving) return;
    // The remembered target wins over the position of the release, so a finger that has just
    // slipped off it still merges.
    if (target && target->Cell) return Merge(*target->Cell);
    std::vector<CellLogic*> nearest = board.AllCells();
    // Cells at the same distance keep the board's order. MoveOrSwap() relies on this sorting as
    // well.
    std::ranges::stable_sort(nearest, {}, [&](const CellLogic* cell) { return (cell->Center() - point).Length(); });
    for (CellLogic* cell : nearest)
        if (CellAvailableForMerge(*cell, point, speed)) return Merge(*cell);
    MoveOrSwap(point, nearest);
}

// Needs a dragged item. The item is returned by reference because `moving` is null afterwards.
ObjectLogic& MergeControlLogic::EndDrag() {
    moving->IsHeld = false;
    return *std::exchange(moving, nullptr);
}

// The drag and the highlight end before the board merges, since the merge may remove both items.
// Afterwards the cell holds the item to select.
void MergeControlLogic::Merge(CellLogic& cell) {
    ObjectLogic& source = EndDrag();
    SetTarget(nullptr);
    board.Merge(source, cell);
    SetSelected(cell.ChildObject);
}

void MergeControlLogic::MoveOrSwap(Base::Vector2 point, const std::vector<CellLogic*>& nearest) {
    ObjectLogic& item = EndDrag();
    CellLogic& homeCell = *item.Cell;
    const bool canMoveItems = board.IsMainTutorialCompleted; // during the main tutorial, items can't be moved
    // The nearest cell that is free or can swap ends the search; others are skipped. At the corner
    // of four cells each middle is about 0.707 away, just over SwapDistance, so a release there
    // swaps with none of them.
    for (CellLogic* cell : nearest) {
        ObjectLogic* const other = cell->ChildObject;
        if (cell->IsCellFreeFor(item)) {
            if (canMoveItems) board.TryChangeCell(item, *cell);
        } else if (canMoveItems && other && other->CanMove() && !cell->Has(BlockerConstrain::BlockCellForIn) &&
                   (cell->Center() - point).Length() <= SwapDistance) {
            // Only tells the player that two items of the final stage don't merge; the swap below
            // still happens.
            if (item.Type == other->Type && item.IsFinalStage() && other->IsFinalStage() && !item.IsBubbled() &&
                !other->IsBubbled())
                board.Refused.Raise(Refusal::CanNotMerge, &item);
            board.SwapCells(homeCell, *cell);
            Dropped.Raise(*other);
        } else {
            continue;
        }
        break;
    }
    // Also raised if no cell was suitable, so that the item is shown back in its old cell.
    Dropped.Raise(item);
    SetSelected(&item);
}

// The search comes first because it renews the time that is then reduced. With a remember time of
// 0.5 and ticks of 0.25 seconds, the tick that finds a target leaves 0.25, and the next one
// without a find clears it.
void MergeControlLogic::Tick(float seconds) {
    if (moving) CheckHighlight();
    if (target && (!moving || (targetRemaining -= seconds) <= 0)) SetTarget(nullptr);
}

void MergeControlLogic::CheckHighlight() {
    ObjectLogic* nearest = nullptr;
    float minDistance = 0;
    for (const CellLogic* cell : board.AllCells()) {
        const float distance = (cell->Center() - finger).Length();
        // A speed of 0 gives the smallest merge zone. A cell that passes has an item, so `nearest`
        // can't become null here.
        if ((nearest && distance >= minDistance) || !CellAvailableForMerge(*cell, finger, 0)) continue;
        nearest = cell->ChildObject;
        minDistance = distance;
    }
    // The old target stays until its time runs out in Tick().
    if (!nearest) return;
    targetRemaining = board.Config.NearestTargetRememberTime;
    SetTarget(nearest);
}

void MergeControlLogic::SetTarget(ObjectLogic* item) {
    if (target == item) return;
    target = item;
    TargetChanged.Raise(item);
}

// --- taps

void MergeControlLogic::OnClick(Base::Vector2 point) {
    if (TryReplace(point)) return;
    const CellLogic* const cell = board.CellAt(point);
    ObjectLogic* const item = cell ? cell->ChildObject : nullptr;
    const bool isTouchable = item && !item->Busy && board.Restriction.IsObjectFreeForOut(*item);
    if (isTouchable && cell->Has(BlockerConstrain::BlockTap)) {
        TapBlocker(*item, *cell->ChildBlocker);
    } else if (isTouchable) {
        // Usually the first tap selects an item, and the next one uses it. The main tutorial shows only one tap, so one
        // is enough there.
        const bool usesItem = item == selected || !board.IsMainTutorialCompleted;
        Tapped.Raise(*item);
        SetSelected(item);
        // Comes last because a tap may remove the item, as an accelerator does with itself.
        // `usesItem` was computed before SetSelected() changed `selected`.
        if (usesItem && board.Restriction.IsObjectHasTapReaction(*item)) board.Tap(*item);
    }
    board.Happened.Raise(EventType::Tap, nullptr);
}

void MergeControlLogic::TapBlocker(ObjectLogic& item, BlockerLogic& blocker) {
    Tapped.Raise(item);
    BlockerTapped.Raise(blocker);
    if (blocker.IsWeb())
        SetSelected(&item); // a tutorial may offer to remove the web
    else if (blocker.CanBeUnlocked())
        board.Unlock(blocker);
    else
        board.Refused.Raise(blocker.UnlockLevelIndex > 0 ? Refusal::LevelTooLow : Refusal::Covered, nullptr);
    board.Happened.Raise(EventType::BlockerTap, &item);
}

// A sold item takes precedence over the selection. Selecting anything resets `soldItem`, so the
// button then sells again.
void MergeControlLogic::OnRemoveButtonPressed() {
    if (soldItem) {
        // The cell of the sold item may be occupied by now.
        CellLogic* cell = soldItem->cell;
        if (!cell->IsEmpty()) {
            const auto free = board.GetFreeCells(*cell);
            if (free.empty()) return board.Refused.Raise(Refusal::NoSpace, nullptr);
            cell = free.front();
        }
        // Paid before `soldItem` is emptied, so without enough coins the item can still be
        // restored later.
        if (!board.Coins.TrySpend(OnObjectDeletePrice, "merge_object_restore")) return;
        const ObjectData data = std::exchange(soldItem, {})->data;
        SetSelected(&board.SpawnAt(data, *cell));
    } else if (selected && selected->CanBeDeleted() && !selected->Busy) {
        ObjectLogic& item = *selected;
        // Collected before the deletion, after which `item` must not be used. `soldItem` is set
        // only afterwards, because a listener that selects another item during the deletion would
        // reset it.
        SoldItem sold{item.CollectObjectData(), item.Cell};
        board.DeleteObject(item, {Departure::Kind::Deleted});
        soldItem = std::move(sold);
        board.Coins.Add(OnObjectDeletePrice, "object_destroy", false);
        Sold.Raise();
        board.RaiseDelayed(EventType::ObjectDeleted); // delayed until the item has disappeared
    } else {
        return;
    }
    board.Happened.Raise(EventType::Tap, nullptr);
}

} // namespace MergeGame
