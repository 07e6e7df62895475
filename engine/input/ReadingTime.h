#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Engine {

/// The moment that players need to notice something new, such as a text or a window. A press that comes sooner is not
/// meant for it, so it must not close it.
class ReadingTime {
public:
    /// Called when the new thing appears.
    void Begin() { endsAt = App().clock.SteadyNow() + Seconds; }
    /// Called when the new thing disappears, maybe before it was noticed.
    void End() { endsAt = 0; }
    bool IsOver() const { return App().clock.SteadyNow() >= endsAt; }

private:
    static constexpr double Seconds = 0.6;
    double endsAt = 0; // by Clock::SteadyNow()
};

} // namespace Engine
