#pragma once

#include "base/DateTime.h"

namespace Dodi {

/// Limits how often something happens that is requested in every frame. It also works when the player has set the clock
/// back.
class Pace {
public:
    explicit Pace(double seconds) : pause(Base::TimeSpan::FromSeconds(seconds)) {}

    /// Returns true at most once in the given time, which then begins anew.
    bool TakeTurn(Base::DateTime now) {
        if (now >= last && now - last < pause) return false;
        Restart(now);
        return true;
    }
    /// Lets the given time begin anew.
    void Restart(Base::DateTime now) { last = now; }

private:
    Base::TimeSpan pause;
    Base::DateTime last;
};

} // namespace Dodi
