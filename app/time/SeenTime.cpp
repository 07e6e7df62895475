#include "app/time/SeenTime.h"

#include <utility>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

/// A clock that comes back to where it had jumped ahead is right again: what was begun meanwhile lies in the future.
/// Any other one that goes back is wrong, and time goes on from where it was.
DateTime SeenTime::Follow(DateTime clock) {
    const TimeSpan longAbsence = TimeSpan::FromDays(2), untilBelieved = TimeSpan::FromDays(1);
    const DateTime before = std::exchange(Clock, clock);
    if (clock >= Time) {
        if (before == Time && before != DateTime::Never && clock - before > longAbsence)
            BeforeJump = before, AfterJump = clock;
        else if (clock - AfterJump > untilBelieved)
            BeforeJump = DateTime::Never;
        Time = clock;
    } else if (clock < before && BeforeJump != DateTime::Never && clock >= BeforeJump) {
        BeforeJump = DateTime::Never;
        Time = clock;
    } else if (clock > before) {
        Time += clock - before;
    }
    return Time;
}

} // namespace Dodi
