#pragma once

#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <algorithm>
#include <limits>

namespace Engine {

/// Like Until, but with a limit. `frequency` is the time between two checks of the condition, and `timeout` the time
/// after which the wait gives up (-1 = never); both are in milliseconds of real time.
///
///     if (!co_await WaitUntil([&] { return door.IsOpen(); }, 25, 3000)) … // it is too late
template <class Condition>
class WaitUntil final : public RoutineWait {
public:
    explicit WaitUntil(Condition condition, double frequency = 25, double timeout = -1)
        : condition(std::move(condition)), frequency(frequency / 1000), timeout(timeout / 1000) {}

    bool Begin(const Clock& clock) override {
        deadline = timeout < 0 ? std::numeric_limits<double>::infinity() : clock.UnscaledNow() + timeout;
        return IsOver(clock);
    }
    bool IsOver(const Clock& clock) override {
        const double now = clock.UnscaledNow();
        if (now >= std::min(nextTime, deadline)) {
            isTrue = condition();
            nextTime = now + frequency;
        }
        return isTrue || now >= deadline;
    }
    /// True if the condition became true in time.
    bool await_resume() const { return isTrue; }

private:
    Condition condition;
    const double frequency, timeout;
    double nextTime = 0, deadline = 0;
    bool isTrue = false;
};

template <class Condition>
auto WaitWhile(Condition condition, double frequency = 25, double timeout = -1) {
    return WaitUntil([condition = std::move(condition)]() mutable { return !condition(); }, frequency, timeout);
}

} // namespace Engine
