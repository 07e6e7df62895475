#pragma once

#include "base/DateTime.h"

#include <string>

namespace Dodi {

// How the game writes times and large numbers, in the language of the player.

struct TimeStringOptions {
    /// Three parts instead of two, if there are hours, but no days.
    bool forceShowSeconds = false;
    /// Writes minutes or hours even if they are 0.
    bool forceShowMinutes = false, forceShowHours = false;
    /// "5h 03m " instead of "5:03".
    bool useLocalizedSuffixes = true;
    /// Text when no time is left.
    std::string atEnd = {};
};

/// Returns the two largest parts of a time: days and hours, hours and minutes, or minutes and seconds.
std::string GetTimeString(Base::TimeSpan time, const TimeStringOptions& options = {});

/// Both return the time in one unit, rounded down: "36h", "90m".
std::string FormatHoursOnly(Base::TimeSpan time);
std::string FormatMinutesOnly(Base::TimeSpan time);

/// Returns "12.3K" or "4M", for places with little room. Numbers below 10,000 are written in full.
std::string ShortFormat(int number);

} // namespace Dodi
