#pragma once

#include <type_traits>

/// Whole numbers of the simulation wrap when they grow too large. The language alone would leave that undefined.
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

} // namespace Puzzle
