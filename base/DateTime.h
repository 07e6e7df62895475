#pragma once

#include "base/Numbers.h"

#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Base {

/// Duration in ticks of 100 ns. Sums that would overflow stay at Min or Max.
class TimeSpan {
public:
    static constexpr std::int64_t TicksPerMillisecond = 10'000;
    static constexpr std::int64_t TicksPerSecond = 1000 * TicksPerMillisecond;
    static constexpr std::int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr std::int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr std::int64_t TicksPerDay = 24 * TicksPerHour;

    static const TimeSpan Min, Max;

    constexpr TimeSpan() = default;
    constexpr explicit TimeSpan(std::int64_t ticks) : ticks(ticks) {}

    static constexpr TimeSpan FromMilliseconds(double count) { return Of(count, TicksPerMillisecond); }
    static constexpr TimeSpan FromSeconds(double count) { return Of(count, TicksPerSecond); }
    static constexpr TimeSpan FromMinutes(double count) { return Of(count, TicksPerMinute); }
    static constexpr TimeSpan FromHours(double count) { return Of(count, TicksPerHour); }
    static constexpr TimeSpan FromDays(double count) { return Of(count, TicksPerDay); }

    constexpr std::int64_t Ticks() const { return ticks; }
    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / TicksPerSecond; }
    constexpr double TotalMinutes() const { return static_cast<double>(ticks) / TicksPerMinute; }
    constexpr double TotalHours() const { return static_cast<double>(ticks) / TicksPerHour; }
    constexpr double TotalDays() const { return static_cast<double>(ticks) / TicksPerDay; }

    /// Parts of a duration such as "5 days, 3 hours, 20 minutes". All parts of a negative duration are negative.
    constexpr int Days() const { return static_cast<int>(ticks / TicksPerDay); }
    constexpr int Hours() const { return static_cast<int>(ticks / TicksPerHour % 24); }
    constexpr int Minutes() const { return static_cast<int>(ticks / TicksPerMinute % 60); }
    constexpr int Seconds() const { return static_cast<int>(ticks / TicksPerSecond % 60); }
    constexpr int Milliseconds() const { return static_cast<int>(ticks / TicksPerMillisecond % 1000); }

    constexpr TimeSpan operator-() const { return TimeSpan() - *this; }
    constexpr TimeSpan& operator+=(TimeSpan other) { return *this = *this + other; }
    constexpr TimeSpan& operator-=(TimeSpan other) { return *this = *this - other; }
    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) {
        std::int64_t sum = 0;
        if (!__builtin_add_overflow(a.ticks, b.ticks, &sum)) return TimeSpan(sum);
        return a.ticks < 0 ? Min : Max;
    }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) {
        std::int64_t difference = 0;
        if (!__builtin_sub_overflow(a.ticks, b.ticks, &difference)) return TimeSpan(difference);
        return a.ticks < 0 ? Min : Max;
    }
    friend constexpr TimeSpan operator*(TimeSpan span, double factor) {
        return Of(factor, static_cast<double>(span.ticks));
    }
    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;

    /// Writes "1.02:03:04.5" (days, hours, minutes, seconds). Days and fractions are left out if they are 0.
    std::string ToText() const;
    static std::optional<TimeSpan> FromText(std::string_view text);

private:
    static constexpr TimeSpan Of(double count, double unit);
    std::int64_t ticks = 0;
};

inline constexpr TimeSpan TimeSpan::Min{std::numeric_limits<std::int64_t>::min()};
inline constexpr TimeSpan TimeSpan::Max{std::numeric_limits<std::int64_t>::max()};

constexpr TimeSpan TimeSpan::Of(double count, double unit) {
    const double ticks = count * unit;
    if (ticks > std::numeric_limits<double>::max()) return Max; // Truncate() would turn infinity into Min
    const auto wholeTicks = Truncate<std::int64_t>(ticks);
    const double fraction = ticks - static_cast<double>(wholeTicks);
    return TimeSpan(wholeTicks) + TimeSpan(fraction >= 0.5 ? 1 : fraction <= -0.5 ? -1 : 0);
}

/// Time zone of a date: unknown, UTC, or that of the device.
enum class DateKind : std::uint8_t { Unset, Utc, Local };

/// Date and time of day between the years 1 and 9999, in ticks of 100 ns. The first value means "never", the last one
/// "for ever"; sums stay within the range, and time zone conversions leave these two values unchanged. Comparisons
/// ignore the time zone.
class DateTime {
public:
    static const DateTime Never, Latest;
    static constexpr std::int64_t TicksAtUnixStart = 719'162 * TimeSpan::TicksPerDay;

    constexpr DateTime() = default;
    constexpr explicit DateTime(std::int64_t ticks, DateKind kind = DateKind::Unset)
        : ticks(ticks < 0          ? 0
                : ticks > lastTick ? lastTick
                                   : ticks),
          kind(kind) {}
    /// Throws if there is no such date or time.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime FromUnixSeconds(double seconds);

    constexpr std::int64_t Ticks() const { return ticks; }
    constexpr DateKind Kind() const { return kind; }
    double UnixSeconds() const;

    int Year() const;
    int Month() const;
    int Day() const;
    int DayOfYear() const;
    /// 0 is Sunday.
    constexpr int DayOfWeek() const { return static_cast<int>((ticks / TimeSpan::TicksPerDay + 1) % 7); }
    constexpr TimeSpan TimeOfDay() const { return TimeSpan(ticks % TimeSpan::TicksPerDay); }
    /// Returns midnight of the same day.
    constexpr DateTime Date() const { return *this - TimeOfDay(); }

    /// Returns the same day of another month, or the last day of that month if it is shorter.
    DateTime AddMonths(int months) const;
    DateTime AddYears(int years) const;
    constexpr DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    constexpr DateTime& operator-=(TimeSpan span) { return *this = *this - span; }
    friend constexpr DateTime operator+(DateTime date, TimeSpan span) {
        return DateTime((TimeSpan(date.ticks) + span).Ticks(), date.kind);
    }
    friend constexpr DateTime operator-(DateTime date, TimeSpan span) {
        return DateTime((TimeSpan(date.ticks) - span).Ticks(), date.kind);
    }
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return TimeSpan(a.ticks - b.ticks); }
    friend constexpr auto operator<=>(DateTime a, DateTime b) { return a.ticks <=> b.ticks; }
    friend constexpr bool operator==(DateTime a, DateTime b) { return a.ticks == b.ticks; }

    /// Returns the same date and time with another time zone, without converting it.
    constexpr DateTime As(DateKind other) const { return DateTime(ticks, other); }
    /// Convert to UTC or to local time. `offset` is how far local time is ahead of UTC; without it, the device's time
    /// zone is used. A date of unknown zone counts as local in ToUtc(), and as UTC in ToLocal().
    DateTime ToUtc(TimeSpan offset) const;
    DateTime ToUtc() const { return ToUtc(DeviceOffset()); }
    DateTime ToLocal(TimeSpan offset) const;
    DateTime ToLocal() const;
    /// Returns how far the device's time zone is ahead of UTC at this date.
    TimeSpan DeviceOffset() const;

    /// Writes ISO 8601 with the time zone: UTC ends in "Z", local time in its offset, an unset kind in nothing.
    std::string ToText() const;
    static std::optional<DateTime> FromText(std::string_view text);

    /// Writes by a pattern such as "dd-MM-yyyy HH:mm:ss.fff". The letters d, M, y, H, h (12 hours), m, s and f
    /// (fraction) are replaced; text in single quotes and all other characters are copied.
    std::string ToText(std::string_view pattern) const;
    static std::optional<DateTime> FromText(std::string_view text, std::string_view pattern);

    /// Returns ticks and kind in one number, the format of saves.
    std::int64_t ToBinary() const;
    static std::optional<DateTime> FromBinary(std::int64_t binary);

private:
    static constexpr std::int64_t lastTick = 3'155'378'975'999'999'999;

    std::int64_t ticks = 0;
    DateKind kind = DateKind::Unset;
};

inline constexpr DateTime DateTime::Never{};
inline constexpr DateTime DateTime::Latest{DateTime::lastTick};

} // namespace Base

template <>
struct std::hash<Base::DateTime> {
    std::size_t operator()(Base::DateTime time) const { return std::hash<std::int64_t>()(time.Ticks()); }
};
