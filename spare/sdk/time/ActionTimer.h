#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/Routine.h"

// Timers that are updated by their owner. For delayed calls without an owner use the Scheduler.
namespace Dodi {

/// Raises a signal at the end of each period. Time beyond that end is not added to the next period. Times are in
/// seconds.
class ActionTimer {
public:
    explicit ActionTimer(float periodTime, bool pauseAfterPeriod = false)
        : periodTime(periodTime), pauseAfterPeriod(pauseAfterPeriod) {}

    Base::Signal<> PeriodLeft; // raised when a period is over
    bool Pause = false;        // no time passes; also set by the timer itself, with `pauseAfterPeriod`
    bool Stop = false;         // no time passes; only set by the owner

    void Update(float deltaTime) {
        if (Pause || Stop) return;
        passedTime += deltaTime;
        if (passedTime <= periodTime) return;
        passedTime = 0;
        const auto pause = lifetime.Guard([this] { Pause = Pause || pauseAfterPeriod; });
        PeriodLeft.Raise(); // a subscriber may destroy the timer
        pause();
    }
    void Reset() { passedTime = 0; }

private:
    const float periodTime;
    const bool pauseAfterPeriod;
    float passedTime = 0;
    Base::Lifetime lifetime;
};

/// Lets routines wait until Sync() is called. Must outlive all waiting routines.
class CoroutineSyncPoint {
public:
    void Sync() { isLocked = false; }
    Engine::Routine Wait() {
        while (isLocked) co_await Engine::EndOfFrame();
    }

private:
    bool isLocked = true;
};

} // namespace Dodi
