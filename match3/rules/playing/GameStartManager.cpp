/*
 * Collects the start items of the board once gameplay begins, sorts them and runs them group by
 * group. The callback of the last unfinished item in a group starts the next group.
 */
#include "match3/rules/playing/GameStartManager.h"

#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IGameStartManagerBoardComponent::OnInit() {
    BoardComponent::OnInit();
    connections += Owner()->GameplayStarted.Subscribe([this] { Begin(); });
    // Covers a start that came before the subscription, whose signal would be missed.
    if (Owner()->IsGameplayStarted()) Begin();
}

void IGameStartManagerBoardComponent::Begin() {
    waiting.clear();
    for (IBoardComponent* component : Owner()->Components())
        if (auto* item = dynamic_cast<IGameStartItem*>(component)) waiting.push_back(item);
    // A stable sort keeps the board's component order within one priority.
    std::ranges::stable_sort(waiting, {}, &IGameStartItem::Priority);
    StartNextGroup();
}

void IGameStartManagerBoardComponent::StartNextGroup() {
    if (waiting.empty()) return;
    const auto end = std::ranges::find_if(
        waiting, [priority = waiting[0]->Priority()](auto* item) { return item->Priority() != priority; });
    const std::vector<IGameStartItem*> group(waiting.begin(), end);
    waiting.erase(waiting.begin(), end);
    // Must be set before the loop, since items may finish inside their call. The group is a
    // separate copy because the last callback can change the waiting list while the loop still
    // runs.
    countAwaitingItems = static_cast<int>(group.size());
    for (IGameStartItem* item : group) item->ProcessOnGameStart([this] { OnItemEnd(); });
}

void IGameStartManagerBoardComponent::OnItemEnd() {
    if (countAwaitingItems > 0 && --countAwaitingItems == 0) StartNextGroup();
}

void IGameStartManagerBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(waiting.size());
    digest.Add(countAwaitingItems);
}

} // namespace Puzzle::Match3
