#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

#include <algorithm>

namespace Dodi {

/// Second time span of a reward, for players who change the clock of their device. Usually, this is the longest span
/// that had ended when the present one began: it counts again if the clock is set back into it. While the clock is set
/// back to before the present span, it holds the original dates of that span.
struct OlderTime {
    Base::DateTime Start, End;
    void Describe(Base::Fields& f) { f("Start", Start)("End", End); }
};

/// Time span of a reward, such as unlimited lives, that is corrected when the device's clock is changed. If the clock
/// is set back to before the start, the span begins anew with its full length, instead of lasting until the old date.
/// When the clock is right again, the old end is valid again. A span that has only ended because the clock was ahead
/// goes on.
struct WonTime {
    Base::DateTime &start, &end; // fields of the save
    OlderTime& older;

    /// Corrects the time span if the clock has been changed. Returns true if the save has to be written.
    bool FollowClock(Base::DateTime now) const {
        if (start <= now) {
            if (!IsClockSetBack() || older.Start > now) return false;
            start = older.Start;
            end = std::max(end, older.End);
            older = {};
            return true;
        }
        const Base::TimeSpan length = end - start;
        Base::TimeSpan olderRemaining;
        if (!IsClockSetBack()) {
            olderRemaining = std::max(older.End - std::max(older.Start, now), Base::TimeSpan());
            older = {start, end};
        }
        start = now;
        end = now + length + olderRemaining;
        return true;
    }
    void Extend(Base::DateTime now, Base::TimeSpan duration) const {
        FollowClock(now);
        if (end < now) {
            if (end - start > older.End - older.Start) older = {start, end};
            start = end = now;
        } else if (IsClockSetBack()) {
            older.End += duration;
        }
        end += duration;
    }

private:
    bool IsClockSetBack() const { return older.Start > start; }
};

} // namespace Dodi
