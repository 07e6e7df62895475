#pragma once

#include "base/Numbers.h"
#include "puzzle/values/Integers.h"

#include <compare>
#include <functional>
#include <string>

namespace Puzzle {

/// A span of game time in whole milliseconds.
class DeltaTime {
public:
    static const DeltaTime Zero, Eps;

    constexpr DeltaTime() = default;
    constexpr explicit DeltaTime(int milliseconds) : milliseconds(milliseconds) {}

    static constexpr DeltaTime FromMilliseconds(int milliseconds) { return DeltaTime(milliseconds); }

    /// Rounds to the nearest millisecond, and exact halves to the even one.
    static DeltaTime FromSeconds(float seconds) {
        return DeltaTime(Base::Round(static_cast<double>(seconds * 1000.0f)));
    }

    constexpr int Milliseconds() const { return milliseconds; }
    constexpr float FloatSeconds() const { return static_cast<float>(milliseconds) * 0.001f; }
    std::string ToString() const { return std::to_string(milliseconds); }

    friend constexpr DeltaTime operator+(DeltaTime a, DeltaTime b) {
        return DeltaTime(WrappingAdd(a.milliseconds, b.milliseconds));
    }
    friend constexpr DeltaTime operator-(DeltaTime a, DeltaTime b) {
        return DeltaTime(WrappingSubtract(a.milliseconds, b.milliseconds));
    }
    friend constexpr DeltaTime operator*(DeltaTime a, int times) {
        return DeltaTime(WrappingMultiply(a.milliseconds, times));
    }
    constexpr DeltaTime& operator+=(DeltaTime other) { return *this = *this + other; }
    constexpr DeltaTime& operator-=(DeltaTime other) { return *this = *this - other; }

    friend constexpr auto operator<=>(DeltaTime, DeltaTime) = default;

    void Serialize(auto& serializer) { serializer.Add(milliseconds); }

private:
    int milliseconds = 0;
};

inline constexpr DeltaTime DeltaTime::Zero{0};
inline constexpr DeltaTime DeltaTime::Eps{1};

/// Point in time of a game, counted from its start.
struct Time {
    int Milliseconds = 0;

    /// Infinity is used for deadlines that are never reached.
    static const Time Zero, Infinity;

    constexpr Time() = default;
    constexpr explicit Time(int milliseconds) : Milliseconds(milliseconds) {}

    std::string ToString() const { return std::to_string(Milliseconds); }

    friend constexpr Time operator+(Time t, DeltaTime d) { return Time(WrappingAdd(t.Milliseconds, d.Milliseconds())); }
    friend constexpr Time operator-(Time t, DeltaTime d) {
        return Time(WrappingSubtract(t.Milliseconds, d.Milliseconds()));
    }
    friend constexpr DeltaTime operator-(Time a, Time b) {
        return DeltaTime(WrappingSubtract(a.Milliseconds, b.Milliseconds));
    }
    constexpr Time& operator+=(DeltaTime d) { return *this = *this + d; }

    friend constexpr auto operator<=>(Time, Time) = default;
};

inline constexpr Time Time::Zero{0};
inline constexpr Time Time::Infinity{1'000'000'000};

/// Periodic trigger: Check() returns true once per interval, which is in milliseconds. After a long step it returns
/// true at each call until it has caught up.
class TimeIntervalTrigger {
public:
    explicit TimeIntervalTrigger(int interval) : interval(interval), next(interval) {}

    bool Check(DeltaTime step) {
        now += step;
        if (next >= now) return false;
        next += interval;
        return true;
    }

private:
    DeltaTime interval, next, now;
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::DeltaTime> {
    std::size_t operator()(Puzzle::DeltaTime span) const { return std::hash<int>()(span.Milliseconds()); }
};

template <>
struct std::hash<Puzzle::Time> {
    std::size_t operator()(Puzzle::Time time) const { return std::hash<int>()(time.Milliseconds); }
};
