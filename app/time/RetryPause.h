#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Dodi {

/// Pause before something that has failed is tried again. The first retry may follow at once. Each further failure
/// doubles the pause, from 2 seconds to 5 minutes.
class RetryPause {
public:
    bool IsOver() const { return Engine::App().clock.UnscaledNow() >= end; }
    /// Called after each failure.
    void Start() {
        end = Engine::App().clock.UnscaledNow() + seconds;
        seconds = std::clamp(2 * seconds, 2.0, 300.0);
    }

private:
    double seconds = 0, end = 0;
};

} // namespace Dodi
