#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi {

/// The second of two quick taps, which is not meant for what the first one has brought there.
class SecondTap {
public:
    /// Something has come.
    void Expect() { until = Engine::App().clock.UnscaledNow() + Longest; }
    bool IsDue() const { return Engine::App().clock.UnscaledNow() < until; }

private:
    static constexpr double Longest = 0.3; // seconds, as for buttons at home
    double until = 0;
};

} // namespace Dodi
