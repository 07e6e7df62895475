/*
 * Starts the growing animations of the topmost pieces at the beginning of a game, in random order
 * and spread evenly over a set duration. Reshuffling is locked from initialisation until the tick
 * after the last start, when the caller's callback runs.
 */
#include "match3/rules/elements/GrowingAnimation.h"

#include "match3/rules/matching/ReshuffleContract.h"

#include <utility>

namespace Puzzle::Match3 {

void IGrowingAnimationBoardComponent::OnInit() {
    if (auto* reshuffle = Owner()->GetComponent<IReshuffleBoardComponent>()) reshuffle->Lock(reshuffleLock);
}

void IGrowingAnimationBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    waiting.clear();
    elapsed = {};
    for (Cell& cell : Owner()->AllCells())
        if (ICellObject* top = cell.FindTopObject())
            if (auto* growing = top->GetComponent<IGrowingAnimationCellObjectComponent>()) waiting.push_back(growing);
    count = static_cast<int>(waiting.size());
    for (int i = 0; i < count; ++i) {
        // Scales a random percentage to an index: 37 with 8 pieces gives 37 * 8 / 100 = 2. The
        // random number must stay below 100, or the index would equal the count.
        const int otherIndex = game.GetRandom(0, 100) * count / 100;
        std::swap(waiting[static_cast<std::size_t>(i)], waiting[static_cast<std::size_t>(otherIndex)]);
    }
    onEnd = std::move(onProcessEnd);
    isRunning = true;
    Wake();
}

void IGrowingAnimationBoardComponent::Tick(DeltaTime dt) {
    if (!isRunning) return Rest();
    if (waiting.empty()) {
        isRunning = false;
        reshuffleLock->Release();
        // The callback is taken out of the member first, so it may call ProcessOnGameStart again
        // without its new callback being lost.
        if (const auto callback = std::exchange(onEnd, nullptr)) callback();
        return;
    }
    elapsed += dt;
    const int duration = feature.GrowingDuration.Value().Milliseconds();
    const auto isNextDue = [&] {
        const int started = count - static_cast<int>(waiting.size());
        // With 4 pieces and 1000 ms, starts are due at 250, 500, 750 and 1000 ms. Multiplying
        // instead of dividing avoids rounding, and the loop below catches up after a long tick.
        return elapsed.Milliseconds() * count >= duration * (started + 1);
    };
    while (!waiting.empty() && isNextDue()) {
        const auto* growing = waiting.back();
        waiting.pop_back();
        growing->AnimationStart.Raise();
    }
}

} // namespace Puzzle::Match3
