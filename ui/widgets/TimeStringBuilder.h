#pragma once

#include "base/DateTime.h"

#include <string>

namespace Dodi {

// How the game writes times and large numbers, in the language of the player.

struct TimeStringOptions {
    /// Three parts instead of two, within a day that has hours.
    bool forceShowSeconds = false;
    /// Also where there are none.
    bool forceShowMinutes = false, forceShowHours = false;
    /// "5h 03m " instead of "5:03".
    bool useLocalizedSuffixes = true;
    /// When nothing is left.
    std::string atEnd = {};
};

/// The two largest parts of what is left: days and hours, hours and minutes, or minutes and seconds.
std::string GetTimeString(Base::TimeSpan time, const TimeStringOptions& options = {});

/// "36h": how long a gift lasts.
std::string FormatHoursOnly(Base::TimeSpan time);
std::string FormatMinutesOnly(Base::TimeSpan time);

/// "12.3K", "4M": for large numbers in small places. Below ten thousand it is the number itself.
std::string ShortFormat(int number);

} // namespace Dodi
