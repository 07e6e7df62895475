#pragma once

#include "base/DateTime.h"

#include <functional>

namespace Dodi {

/// Returns the time that a server has confirmed, in UTC.
using CheckedTime = std::function<Base::DateTime()>;

/// Returns false for dates before the game's release. A device whose battery was empty may show one until it reaches a
/// network.
inline bool IsClockSet(Base::DateTime now) { return now >= Base::DateTime(2026, 1, 1); }

/// Corrects `time`, the saved start or end of a pause, if the device's clock has been changed since. An end can be at
/// most `length` (of the pause) from now, and a start can't be in the future. A time that was saved while the device
/// had lost its date lets the pause begin again, or it would be over as soon as the date is right. Returns true if
/// `time` has changed.
inline bool CorrectSavedTime(Base::DateTime& time, Base::DateTime now, Base::TimeSpan length = {}) {
    const bool wasDateLost = time.Ticks() >= Base::DateTime::TicksAtUnixStart && !IsClockSet(time) && IsClockSet(now);
    const Base::DateTime latest = now + length;
    if (time <= latest && !wasDateLost) return false;
    time = latest;
    return true;
}

} // namespace Dodi
