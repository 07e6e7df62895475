#pragma once

#include "puzzle/values/Fixed.h"

// Functions over fixed-point numbers. The transcendental ones are computed here, not by the machine's library, so that
// they give the same digits everywhere; their results are multiples of 0.001. Angles are in radians.
namespace Puzzle::FixedMath {

inline constexpr Fixed Epsilon = Fixed::Eps;
inline constexpr Fixed PI = Fixed::FromRaw(3'141'592);
inline constexpr Fixed Deg2Rad = Fixed::FromRaw(17'453);
inline constexpr Fixed Rad2Deg = Fixed(180) / PI;

constexpr Fixed Abs(Fixed x) { return x > 0 ? x : -x; }
constexpr Fixed Max(Fixed a, Fixed b) { return a > b ? a : b; }
constexpr Fixed Min(Fixed a, Fixed b) { return a < b ? a : b; }
constexpr Fixed Sign(Fixed x) { return (x > 0) - (x < 0); }

/// `a` and `b` are the bounds, in either order.
constexpr Fixed Clamp(Fixed a, Fixed b, Fixed value) { return Max(Min(a, b), Min(Max(a, b), value)); }

constexpr Fixed LerpUnclamped(Fixed a, Fixed b, Fixed t) { return a + (b - a) * t; }
constexpr Fixed Lerp(Fixed a, Fixed b, Fixed t) { return t <= 0 ? a : t >= 1 ? b : LerpUnclamped(a, b, t); }

constexpr Fixed Floor(Fixed x) {
    const Fixed fraction = x % 1;
    return x - fraction - (fraction < 0 ? 1 : 0);
}
constexpr Fixed Ceiling(Fixed x) {
    const Fixed fraction = x % 1;
    return x - fraction + (fraction > 0 ? 1 : 0);
}

/// Returns the root, rounded down to a multiple of 0.001. Throws for negative numbers and for those above 4.6e12.
Fixed Sqrt(Fixed x);

Fixed Sin(Fixed x);
Fixed Cos(Fixed x);
Fixed Tan(Fixed x);
Fixed Acos(Fixed x);
Fixed Log(Fixed x);
Fixed Atan2(Fixed y, Fixed x);

/// Rounds the result of a floating-point function to a multiple of 0.001.
Fixed Quantize(double value);

/// Applies a floating-point function to a fixed-point number. The result is a multiple of 0.001.
template <class Function>
Fixed Wrap(Function&& f, Fixed x) {
    return Quantize(f(static_cast<double>(x.ToFloat())));
}
template <class Function>
Fixed Wrap2(Function&& f, Fixed x, Fixed y) {
    return Quantize(f(static_cast<double>(x.ToFloat()), static_cast<double>(y.ToFloat())));
}

} // namespace Puzzle::FixedMath
