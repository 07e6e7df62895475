#include "app/time/SeenTime.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

/// A clock that comes back to where it had jumped ahead is right again: what was begun meanwhile lies in the future. It
/// may be a little behind, since an earlier one may have been ahead unnoticed. Any other one that goes back is wrong,
/// and time goes on from where it was. So is one that comes back a part of the way for the third time: what the player
/// has won meanwhile begins anew with each of them. While it is behind, it may go on by as much as is believed at once.
DateTime SeenTime::Follow(DateTime clock) {
    const TimeSpan absence = TimeSpan::FromHours(1), longAbsence = TimeSpan::FromDays(2);
    const TimeSpan untilBelieved = TimeSpan::FromDays(1);
    const DateTime before = std::exchange(Clock, clock);
    const bool isSet = clock < before || clock - before > longAbsence;
    const auto goOn = [&] { return Time += std::clamp(clock - before, TimeSpan(), longAbsence); };
    const auto isBackAt = [&](DateTime time) { return time != DateTime::Never && clock >= time - longAbsence; };
    if (clock >= Time) {
        VisitsSince += clock - before > absence;
        if (Time != DateTime::Never && clock - Time > longAbsence)
            BeforeEarlierJump = std::exchange(BeforeJump, Time), AfterJump = clock, VisitsSince = 1;
        else if (clock - AfterJump > untilBelieved && VisitsSince > 2)
            BeforeJump = BeforeEarlierJump = DateTime::Never, PartialReturns = 0;
        Time = clock;
    } else if (!isSet) {
        goOn();
    } else if (isBackAt(BeforeJump) || isBackAt(BeforeEarlierJump)) {
        const bool isPartial = clock - (isBackAt(BeforeJump) ? BeforeJump : BeforeEarlierJump) > longAbsence;
        if (isPartial && PartialReturns == 2) return goOn();
        PartialReturns += isPartial;
        if (!isBackAt(BeforeJump)) BeforeJump = std::exchange(BeforeEarlierJump, DateTime::Never);
        Time = std::max(clock, BeforeJump);
        AfterJump = clock, VisitsSince = 1;
        if (!isPartial) BeforeJump = std::exchange(BeforeEarlierJump, DateTime::Never);
    } else {
        goOn();
    }
    return Time;
}

} // namespace Dodi
