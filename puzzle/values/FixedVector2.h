/*
 * Combines two fixed-point numbers into a vector whose operators work on each coordinate
 * separately, so truncation, wrapping and division by zero follow `Fixed`. Equality and hash both
 * use the exact raw values, so vectors that differ by 0.000001 are different keys.
 */
#pragma once

#include "puzzle/values/FixedMath.h"

#include <functional>

namespace Puzzle {

/// Point or offset on the board, in cells.
struct FixedVector2 {
    Fixed X, Y;

    static const FixedVector2 Zero;

    constexpr FixedVector2() = default;
    constexpr FixedVector2(Fixed x, Fixed y) : X(x), Y(y) {}
    // Without this overload, two ints would select the explicit float constructor, as a built-in
    // conversion outranks one through `Fixed`.
    constexpr FixedVector2(int x, int y) : X(x), Y(y) {}
    constexpr explicit FixedVector2(float x, float y) : X(x), Y(y) {}

    // The squares are products of `Fixed`, so coordinates must stay below about 3000. If both are
    // under 0.001, the length is zero.
    Fixed Length() const { return FixedMath::Sqrt(X * X + Y * Y); }
    // The length is rounded down, so (1, 1) gives 0.707213 per coordinate, a little over the exact
    // 0.707107. A zero vector stays zero.
    FixedVector2 Normalized() const { return *this / Length(); }

    constexpr FixedVector2 operator+() const { return *this; }
    constexpr FixedVector2 operator-() const { return {-X, -Y}; }
    friend constexpr FixedVector2 operator+(FixedVector2 a, FixedVector2 b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr FixedVector2 operator-(FixedVector2 a, FixedVector2 b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr FixedVector2 operator*(FixedVector2 v, Fixed s) { return {v.X * s, v.Y * s}; }
    friend constexpr FixedVector2 operator*(Fixed s, FixedVector2 v) { return v * s; }
    friend constexpr FixedVector2 operator/(FixedVector2 v, Fixed s) { return {v.X / s, v.Y / s}; }
    constexpr FixedVector2& operator+=(FixedVector2 other) { return *this = *this + other; }
    constexpr FixedVector2& operator-=(FixedVector2 other) { return *this = *this - other; }

    friend constexpr bool operator==(FixedVector2, FixedVector2) = default;

    void Serialize(auto& serializer) { serializer.AddAny(X, Y); }

    static constexpr FixedVector2 LerpUnclamped(FixedVector2 from, FixedVector2 to, Fixed t) {
        return from + (to - from) * t;
    }
    static constexpr FixedVector2 Lerp(FixedVector2 from, FixedVector2 to, Fixed t) {
        return LerpUnclamped(from, to, FixedMath::Clamp(0, 1, t));
    }
};

inline constexpr FixedVector2 FixedVector2::Zero;

/// "[1.5:-2]"
std::string ToString(FixedVector2 vector);

} // namespace Puzzle

template <>
struct std::hash<Puzzle::FixedVector2> {
    std::size_t operator()(Puzzle::FixedVector2 vector) const {
        // Multiplication binds tighter than ^, so only X is scaled, which tells (1, 2) from (2,
        // 1).
        return std::hash<std::int64_t>()(vector.X.GetRaw()) * 397 ^ std::hash<std::int64_t>()(vector.Y.GetRaw());
    }
};
