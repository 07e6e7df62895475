#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/Routine.h"

/// Times for those who are updated by their owner. Calls that come later by themselves are the Scheduler's.
namespace Dodi {

/// Tells each time that a period is over. What went beyond it does not count for the next one.
class ActionTimer {
public:
    explicit ActionTimer(float periodTime, bool pauseAfterPeriod = false)
        : periodTime(periodTime), pauseAfterPeriod(pauseAfterPeriod) {}

    Base::Signal<> PeriodLeft;
    bool Pause = false, Stop = false;

    void Update(float deltaTime) {
        if (Pause || Stop || (passedTime += deltaTime) <= periodTime) return;
        passedTime = 0;
        const auto pause = lifetime.Guard([this] { Pause = Pause || pauseAfterPeriod; });
        PeriodLeft.Raise(); // somebody may end the timer
        pause();
    }
    void Reset() { passedTime = 0; }

private:
    const float periodTime;
    const bool pauseAfterPeriod;
    float passedTime = 0;
    Base::Lifetime lifetime;
};

/// A gate that opens once. It has to stay for as long as somebody waits at it.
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
