#include "app/time/SeenTime.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

/// A clock that comes back to where it had jumped ahead is right again: what was begun meanwhile lies in the future. It
/// may be a little behind, since an earlier one may have been ahead unnoticed. Any other one that goes back is wrong,
/// and time goes on from where it was.
DateTime SeenTime::Follow(DateTime clock) {
    const TimeSpan longAbsence = TimeSpan::FromDays(2), untilBelieved = TimeSpan::FromDays(1);
    const DateTime before = std::exchange(Clock, clock);
    const bool isSet = clock < before || clock - before > longAbsence;
    if (clock >= Time) {
        if (Time != DateTime::Never && clock - Time > longAbsence)
            BeforeJump = Time, AfterJump = clock;
        else if (clock - AfterJump > untilBelieved)
            BeforeJump = DateTime::Never;
        Time = clock;
    } else if (isSet && BeforeJump != DateTime::Never && clock >= BeforeJump - longAbsence) {
        Time = std::max(clock, std::exchange(BeforeJump, DateTime::Never));
    } else if (!isSet) {
        Time += clock - before;
    }
    return Time;
}

} // namespace Dodi
