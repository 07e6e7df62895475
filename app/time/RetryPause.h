#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Dodi {

/// Pause before something that has failed is tried again. Each further failure doubles it, from 5 seconds to 5 minutes.
/// A new object has no pause.
class RetryPause {
public:
    bool IsOver() const { return Engine::App().clock.UnscaledNow() >= end; }
    /// Called after each failure.
    void Start() {
        seconds = std::clamp(2 * seconds, 5.0, 300.0);
        end = Engine::App().clock.UnscaledNow() + seconds;
    }

private:
    double seconds = 0, end = 0;
};

} // namespace Dodi
