#pragma once

#include "base/DateTime.h"
#include "base/Fields.h"

namespace ZephOnline {

/// A date as remote configs write it.
struct DateTimeSerializable {
    int Year = 1, Month = 1, Day = 1, Hour = 0, Minute = 0, Second = 0;

    /// Throws when there is no such date.
    Base::DateTime AsDateTime() const { return {Year, Month, Day, Hour, Minute, Second}; }

    void Describe(Base::Fields& f) {
        f("Year", Year)("Month", Month)("Day", Day)("Hour", Hour)("Minute", Minute)("Second", Second);
    }
};

} // namespace ZephOnline
