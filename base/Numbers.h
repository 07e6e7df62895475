#pragma once

#include <limits>

namespace Base {

/// Converts to an integer, rounding towards zero. Values beyond the range of To become its nearest end; NaN becomes 0,
/// and plus infinity the lowest value.
template <class To = int, class From>
constexpr To Truncate(From value) {
    using IntegerLimits = std::numeric_limits<To>;
    using FloatLimits = std::numeric_limits<From>;
    // max() + 1. Unlike max() itself, this power of two is never rounded.
    constexpr From firstBeyond = static_cast<From>(IntegerLimits::max() / 2 + 1) * 2;
    if (value != value) return 0;
    if (value > FloatLimits::max() || value <= static_cast<From>(IntegerLimits::min())) return IntegerLimits::min();
    return value >= firstBeyond ? IntegerLimits::max() : static_cast<To>(value);
}

/// Rounds to the nearest integer, halves to the even one. Values beyond the range as in Truncate().
template <class To = int>
To Round(double value) {
    return Truncate<To>(__builtin_nearbyint(value));
}

/// Limits a value to 0 … 1. NaN becomes 0, so that a progress bar of 0 / 0 is empty.
constexpr float Clamp01(float value) {
    if (value > 0) return value < 1 ? value : 1;
    return 0;
}

/// Returns true if two numbers differ by less than a millionth of the larger one.
constexpr bool NearlyEqual(float a, float b) {
    const auto magnitude = [](float value) { return value < 0 ? -value : value; };
    const float larger = magnitude(a) > magnitude(b) ? magnitude(a) : magnitude(b);
    const float tolerance = larger * 1e-6f, minTolerance = 8 * std::numeric_limits<float>::denorm_min();
    return magnitude(b - a) < (tolerance > minTolerance ? tolerance : minTolerance);
}

} // namespace Base
