#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

#include <algorithm>

namespace Dodi {

/// The longest that had run out when the present one began.
struct OlderTime {
    Base::DateTime Start, End;
    void Describe(Base::Fields& f) { f("Start", Start)("End", End); }
};

/// Something that the player has won for a while, as unlimited lives. Whoever sets his clock back behind the moment at
/// which it began has it from now on, for as long as he had won it, and not until the date at which that was. What had
/// run out only since the clock was ahead goes on as well.
struct WonTime {
    Base::DateTime &start, &end; // as the save has them
    OlderTime& older;

    /// Answers whether they are others now.
    bool FollowClock(Base::DateTime now) const {
        if (start <= now) return false;
        const Base::TimeSpan olderLeft = older.End - std::max(older.Start, now);
        end = now + (end - start) + std::max(olderLeft, Base::TimeSpan());
        start = now;
        older = {};
        return true;
    }
    void Extend(Base::DateTime now, Base::TimeSpan duration) const {
        FollowClock(now);
        if (end < now) {
            if (end - start > older.End - older.Start) older = {start, end};
            start = end = now;
        }
        end += duration;
    }
};

} // namespace Dodi
