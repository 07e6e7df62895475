/*
 * Drives a level: turns frame time into steps of whole milliseconds, and in each step ticks the
 * game before the board's views.
 */
#include "match3/view/binding/GameViewBinding.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>

namespace Puzzle::Match3 {

void GameViewBinding::OnInit() {
    timeTotal = lastUpdateTime = 0;
    carried = 0;
    boardView->Init(Observer().Board(), Context());
}

void GameViewBinding::OnAfterInit() { boardView->FinishInit(); }

void GameViewBinding::OnUpdate(DeltaTime dTime) {
    Context().GameController().Tick(dTime);
    if (!IsDestroyed()) boardView->DoUpdate(dTime); // the game may have ended the level in this step
}

void GameViewBinding::Update() { Advance(Engine::App().clock.Delta()); }

void GameViewBinding::Advance(double seconds) {
    constexpr int MaxCarriedMs = 60;
    const ViewContext& context = Context();
    timeTotal += seconds * 1000;
    // With 10 ms carried, a frame of 20 ms has 30 ms to spend. lastUpdateTime is then 10 ms ahead,
    // so the next 20 ms frame gets only 10 ms plus its own carry.
    int remainingMs = Base::Truncate<int>(timeTotal - lastUpdateTime) + carried;
    lastUpdateTime += remainingMs;
    for (int step = 0; step < context.MaxLogicFramesPerEngineFrame && remainingMs > context.MinCoreDeltaTimeMs;
         ++step) {
        const int stepMs = std::min(remainingMs, context.MaxCoreDeltaTimeMs);
        OnUpdate(DeltaTime::FromMilliseconds(stepMs));
        if (IsDestroyed()) return;
        remainingMs -= stepMs;
    }
    // Time beyond the cap is dropped: of 500 ms left, 60 are carried. A negative rest is kept
    // whole.
    carried = std::min(remainingMs, MaxCarriedMs);
}

void GameViewBinding::OnBeforeDestroy() {
    // The scene object is kept for the next level.
    if (boardView) boardView->Destroy();
}

} // namespace Puzzle::Match3
