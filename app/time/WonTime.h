#pragma once

#include "base/DateTime.h"

#include <algorithm>

namespace Dodi {

/// Something that the player has won for a while, as unlimited lives. Whoever sets his clock back behind the moment at
/// which he got it has it from now on, for as long as he had won it, and not until the date at which that was.
struct WonTime {
    Base::DateTime &start, &end; // as the save has them

    /// Answers whether they are others now.
    bool FollowClock(Base::DateTime now) const {
        if (start <= now) return false;
        end -= start - now;
        start = now;
        return true;
    }
    void Extend(Base::DateTime now, Base::TimeSpan duration) const {
        FollowClock(now);
        end = std::max(end, now) + duration;
        start = now;
    }
};

} // namespace Dodi
