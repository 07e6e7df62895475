#pragma once

#include "base/DateTime.h"

namespace Dodi {

/// Lets what is asked in every frame happen only once in a while, also when the player has turned his clock back.
class Pace {
public:
    explicit Pace(double seconds) : pause(Base::TimeSpan::FromSeconds(seconds)) {}

    bool IsDue(Base::DateTime now) {
        if (now >= last && now - last < pause) return false;
        last = now;
        return true;
    }

private:
    Base::TimeSpan pause;
    Base::DateTime last;
};

} // namespace Dodi
