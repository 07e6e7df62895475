/*
 * Collects the latest moment at which some part becomes visible, waits for it, and counts button
 * clicks from then on.
 */
#include "ui/rewards/RewardsTouches.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void RewardsTouches::Describe(Base::Fields& f) { FIELDS(f, continueButton, ready, takeHaptic, readyLog); }

void RewardsTouches::Initialize() {
    clicks = continueButton->Clicked.Subscribe([this] { ++count; });
}

void RewardsTouches::CountAfter(float seconds, RewardsReady part) {
    // Depends on the order in RewardsReady: with ready at WithTheLine, calls for WithAll are
    // ignored. Of the others, the latest time wins.
    if (part >= ready) readyAt = std::max(readyAt, App().clock.Now() + seconds);
}

Engine::Routine RewardsTouches::BeginToCount() {
    if (!readyLog.empty()) CustomDebug::Log(readyLog);
    co_await Engine::Until([this] { return App().clock.Now() >= readyAt; });
    if (takeHaptic) App().haptics.Play(*takeHaptic);
    // Clicks are counted during the wait too; this drops them.
    count = 0;
}

} // namespace Dodi
