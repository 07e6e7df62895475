#pragma once

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi {

/// Recognizes the second tap of a double tap, which must not hit what the first tap has opened.
class SecondTap {
public:
    /// Must be called when something opens. For a moment, IsDue() returns true, and taps should be ignored.
    void Expect() { expectedUntil = Engine::App().clock.UnscaledNow() + MaxDelay; }
    bool IsDue() const { return Engine::App().clock.UnscaledNow() < expectedUntil; }

private:
    static constexpr double MaxDelay = 0.3; // seconds
    double expectedUntil = 0;
};

} // namespace Dodi
