#pragma once

#include <type_traits>

// Integer arithmetic of the simulation. It wraps around on overflow, which C++ leaves undefined for signed numbers.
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
