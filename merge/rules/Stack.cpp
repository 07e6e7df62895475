/*
 * Keeps the items that wait beside the board, with the top at the end of the vector. Items that
 * are reserved or unknown to the config stay in the list, but are passed over by counting, peeking
 * and tapping. Each change ends with Changed.
 */
#include "merge/rules/Stack.h"

namespace MergeGame {

bool StackLogic::CanBeTaken(const StackItemInfo& item) const {
    return !item.Reserved && board.Config.Has(item.Type, item.ObjectStage);
}

int StackLogic::CountInStack() const {
    return static_cast<int>(std::ranges::count_if(items, [this](auto& item) { return CanBeTaken(item); }));
}

const StackItemInfo* StackLogic::TryPeek() const {
    const auto top = std::find_if(items.rbegin(), items.rend(), [this](auto& item) { return CanBeTaken(item); });
    return top == items.rend() ? nullptr : &*top;
}

void StackLogic::Push(const StackItemInfo& item) {
    items.push_back(item);
    Changed.Raise();
}

void StackLogic::ReleaseReserved(ObjectType type, int stage) {
    // Goes from the top down and releases only one item, so two equal items in flight need two
    // calls. The new entry is not reserved.
    for (std::size_t i = items.size(); i-- > 0;) {
        if (!items[i].Reserved || items[i].Type != type || items[i].ObjectStage != stage) continue;
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
        items.push_back({type, stage});
        board.RaiseDelayed(EventType::ItemGoesToStack);
        return Changed.Raise();
    }
}

void StackLogic::ReleaseAll() {
    for (auto& item : items) item.Reserved = false;
    Changed.Raise();
}

void StackLogic::OnStackClicked() {
    const StackItemInfo* const top = TryPeek();
    if (!top) return;
    std::vector<CellLogic*> free;
    for (CellLogic* cell : board.AllCells())
        if (board.IsFree(*cell)) free.push_back(cell);
    // Checked before anything is removed, so the item stays on the stack if the board is full.
    if (free.empty()) {
        board.Happened.Raise(EventType::OutOfFreeSpace, nullptr);
        return board.Refused.Raise(Refusal::NoSpace, nullptr);
    }
    // A copy, because top points into items and the next line erases that element.
    const StackItemInfo taken = *top;
    items.erase(items.begin() + (top - items.data()));
    const int chosen = board.Chance.RangeNotExactly(0, static_cast<int>(free.size()));
    board.SpawnAt({taken.ObjectStage, taken.Type, {}}, *free[std::size_t(chosen)], {Arrival::Kind::FromStack});
    board.Happened.Raise(EventType::Tap, nullptr);
    board.Happened.Raise(EventType::StackTapped, nullptr);
    // Raised last, when the item has left the stack and is on the board, so that a save holds it
    // once.
    Changed.Raise();
}

} // namespace MergeGame
