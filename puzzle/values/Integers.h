#pragma once

#include <limits>
#include <type_traits>

/// How whole numbers behave in the simulation: sums wrap, conversions from floating point saturate. Both are the same
/// on every machine, where the language alone would leave them undefined.
namespace Puzzle {

template <class Int>
constexpr Int WrappingAdd(Int a, Int b) {
    return static_cast<Int>(static_cast<std::make_unsigned_t<Int>>(a) + static_cast<std::make_unsigned_t<Int>>(b));
}

template <class Int>
constexpr Int WrappingSubtract(Int a, Int b) {
    return static_cast<Int>(static_cast<std::make_unsigned_t<Int>>(a) - static_cast<std::make_unsigned_t<Int>>(b));
}

template <class Int>
constexpr Int WrappingMultiply(Int a, Int b) {
    return static_cast<Int>(static_cast<std::make_unsigned_t<Int>>(a) * static_cast<std::make_unsigned_t<Int>>(b));
}

/// Truncates toward zero. Values out of range become the nearest bound, except that infinity gives the lowest one;
/// what is not a number gives 0.
template <class Int>
constexpr Int ToInteger(double value) {
    using Limits = std::numeric_limits<Int>;
    constexpr double Lowest = static_cast<double>(Limits::min());
    if (value != value) return 0;
    if (value == std::numeric_limits<double>::infinity() || value <= Lowest) return Limits::min();
    return value >= -Lowest ? Limits::max() : static_cast<Int>(value);
}

} // namespace Puzzle
