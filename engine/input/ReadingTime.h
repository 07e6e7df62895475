#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Engine {

/// The moment that players need to notice a text. A press that comes sooner is not meant for the text, so it must not
/// close it.
class ReadingTime {
public:
    /// Called when the text appears.
    void Begin() { endsAt = App().clock.SteadyNow() + Seconds; }
    /// Called when the text disappears before it can be read.
    void End() { endsAt = 0; }
    bool IsOver() const { return App().clock.SteadyNow() >= endsAt; }

private:
    static constexpr double Seconds = 0.6;
    double endsAt = 0; // by Clock::SteadyNow()
};

} // namespace Engine
