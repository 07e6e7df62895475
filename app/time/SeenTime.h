#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

namespace Dodi {

/// The device's clock as the game goes by it where no server says what time it is. It never goes back: while the clock
/// is wrong for a visit, nothing that the player has runs out, and no present comes twice.
struct SeenTime {
    Base::DateTime Clock, Time; // what the clock last showed, and what time that was
    /// The last time that it went on by days, it went from here to there. The player was away, or it was set ahead.
    Base::DateTime BeforeJump, AfterJump;
    Base::DateTime BeforeEarlierJump; // it may have been wrong twice in a row
    std::int32_t VisitsSince = 0;     // with that one
    std::int32_t PartialReturns = 0;  // until it is believed again

    Base::DateTime Follow(Base::DateTime clock);
    /// A server has said what time it is.
    void SetRight(Base::DateTime time) { *this = {.Clock = time, .Time = time}; }
    void Describe(Base::Fields& f) {
        f("Clock", Clock)("Time", Time)("BeforeJump", BeforeJump)("AfterJump", AfterJump)(
            "BeforeEarlierJump", BeforeEarlierJump)("VisitsSince", VisitsSince)("PartialReturns", PartialReturns);
    }
};

} // namespace Dodi
