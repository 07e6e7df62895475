#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

#include <algorithm>

namespace Dodi {

/// Another one, which counts again when the clock is back in it: the longest that had run out when the present one
/// began, or the one for which that stands while the clock is behind.
struct OlderTime {
    Base::DateTime Start, End;
    void Describe(Base::Fields& f) { f("Start", Start)("End", End); }
};

/// Something that the player has won for a while, as unlimited lives. Whoever sets his clock back behind the moment at
/// which it began has it from now on, for as long as he had won it, and not until the date at which that was. What had
/// run out only since the clock was ahead goes on as well, and what was won before the clock was behind still has its
/// end.
struct WonTime {
    Base::DateTime &start, &end; // as the save has them
    OlderTime& older;

    /// Answers whether they are others now.
    bool FollowClock(Base::DateTime now) const {
        if (start <= now) {
            if (!StandsForOlder() || older.Start > now) return false;
            start = older.Start;
            end = std::max(end, older.End);
            older = {};
            return true;
        }
        const Base::TimeSpan length = end - start;
        Base::TimeSpan olderLeft;
        if (!StandsForOlder()) {
            olderLeft = std::max(older.End - std::max(older.Start, now), Base::TimeSpan());
            older = {start, end};
        }
        start = now;
        end = now + length + olderLeft;
        return true;
    }
    void Extend(Base::DateTime now, Base::TimeSpan duration) const {
        FollowClock(now);
        if (end < now) {
            if (end - start > older.End - older.Start) older = {start, end};
            start = end = now;
        } else if (StandsForOlder()) {
            older.End += duration;
        }
        end += duration;
    }

private:
    bool StandsForOlder() const { return older.Start > start; }
};

} // namespace Dodi
