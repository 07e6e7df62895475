#pragma once

#include <functional>

namespace Dodi {

/// Ticks in even periods. Its owner tells it how much time has passed.
class SimpleTimer {
public:
    using OnTick = std::function<void(SimpleTimer&)>;

    /// After a long frame there are so many ticks at most, and the rest of the time is dropped; 0 makes up for all.
    SimpleTimer(float period, OnTick onTick, int maxSeries = 1, bool tickImmediately = true);

    /// With a tick at once.
    void Run();
    void Stop() { isRunning = false; }
    bool IsRunning() const { return isRunning; }
    void UpdateSelf(float deltaTime);

private:
    float period, accumulatedTime = 0; // seconds
    OnTick onTick;
    int maxSeries;
    bool isRunning = false;
};

} // namespace Dodi
