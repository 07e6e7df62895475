/*
 * Picks views for idle animations at intervals, driven by the board's time flow. When the
 * countdown ends, each kind's selector moves one view from ready to used, and that view is
 * activated. Selectors hold plain pointers, so a view must be removed before it is destroyed.
 */
#include "match3/view/board/Inaction.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/TimeFlow.h"
#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle::Match3 {

void RandomSelector::AddObject(IInactionListener& item) { (item.CanSelect() ? ready : used).push_back(&item); }

void RandomSelector::RemoveObject(const IInactionListener& item) {
    std::erase(ready, &item);
    std::erase(used, &item);
}

IInactionListener* RandomSelector::GetNext(Base::Random& random) {
    if (ready.empty()) {
        // A new round takes the used views that can be selected now; the others stay in used until
        // a later refill.
        const auto stillUsed =
            std::ranges::stable_partition(used, [](const IInactionListener* item) { return item->CanSelect(); });
        ready.assign(used.begin(), stillUsed.begin());
        used.erase(used.begin(), stillUsed.begin());
    }
    if (ready.empty()) return nullptr;
    const auto chosen = ready.begin() + random.Integer(0, static_cast<int>(ready.size()));
    used.push_back(*chosen);
    ready.erase(chosen);
    return used.back();
}

void Inaction::Begin(const Board& board) {
    boardEvents.Clear();
    selectors.clear();
    untilNext = DeltaTime::Zero;
    const auto* timeFlow = board.GetComponent<ITimeFlowBoardComponent>();
    const auto* stability = board.GetComponent<IStabilityBoardComponent>();
    if (board.Game().IsEditorMode() || !timeFlow || !stability) return;
    boardEvents += timeFlow->Updated.Subscribe([this](DeltaTime dTime) { DoUpdate(dTime); });
    boardEvents += stability->BoardStabilityChanged.Subscribe([this](bool isStable) {
        if (!isStable) untilNext = HoldTimeout;
    });
}

void Inaction::DoUpdate(DeltaTime dTime) {
    untilNext -= dTime;
    if (untilNext > DeltaTime::Zero) return;
    // Set anew, not added to: with 300 left and a step of 500, the next wait is 5000, not 4800.
    untilNext = HoldTimeout;
    // Activate must not add a view of a new kind, because an insertion can rehash the map under
    // this loop.
    for (auto& [kind, selector] : selectors)
        if (IInactionListener* next = selector.GetNext(random)) next->Activate();
}

} // namespace Puzzle::Match3
