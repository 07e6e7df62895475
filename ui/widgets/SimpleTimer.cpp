/*
 * Adds up the time it is given and calls back once for each full period.
 */
#include "ui/widgets/SimpleTimer.h"

#include <utility>

namespace Dodi {

SimpleTimer::SimpleTimer(float period, OnTick onTick, int maxSeries, bool tickImmediately)
    : period(period), onTick(std::move(onTick)), maxSeries(maxSeries) {
    if (tickImmediately) Run();
}

void SimpleTimer::Run() {
    isRunning = true;
    onTick(*this);
}

void SimpleTimer::UpdateSelf(float deltaTime) {
    if (!isRunning) return;
    accumulatedTime += deltaTime;
    for (int ticks = 1; accumulatedTime >= period; ++ticks) {
        accumulatedTime -= period;
        // The count starts at 1, so a maxSeries of 0 never ends the series; the second test ends
        // it for a period of 0.
        const bool isLast = ticks == maxSeries || period <= 0;
        if (isLast) accumulatedTime = 0;
        onTick(*this);
        if (isLast) return;
    }
}

} // namespace Dodi
