#pragma once

#include "base/Numbers.h"
#include "puzzle/values/Integers.h"

#include <compare>
#include <cstdint>
#include <iosfwd>

namespace Puzzle {

/// Fixed-point number with six decimal places, for all lengths, speeds, angles and ratios of the simulation. Results
/// are truncated toward zero and are the same on every machine. Dividing by zero gives zero. Products and dividends
/// must stay below nine million.
class Fixed {
public:
    static constexpr std::int64_t Base = 1'000'000;
    static const Fixed Eps; // 0.00001

    constexpr Fixed() = default;
    constexpr Fixed(int value) : raw(value * Base) {}
    constexpr explicit Fixed(float value) : raw(Base::Truncate<std::int64_t>(value * static_cast<float>(Base))) {}
    constexpr Fixed(int numerator, int denominator) : raw(denominator ? numerator * Base / denominator : 0) {}

    static constexpr Fixed FromRaw(std::int64_t raw) {
        Fixed result;
        result.raw = raw;
        return result;
    }

    constexpr std::int64_t GetRaw() const { return raw; }
    constexpr int ToInt() const { return static_cast<int>(raw / Base); }
    constexpr float ToFloat() const { return static_cast<float>(static_cast<double>(raw) * 0.000001); }

    constexpr Fixed operator+() const { return *this; }
    constexpr Fixed operator-() const { return FromRaw(WrappingSubtract<std::int64_t>(0, raw)); }

    friend constexpr Fixed operator+(Fixed a, Fixed b) { return FromRaw(WrappingAdd(a.raw, b.raw)); }
    friend constexpr Fixed operator-(Fixed a, Fixed b) { return FromRaw(WrappingSubtract(a.raw, b.raw)); }
    friend constexpr Fixed operator*(Fixed a, Fixed b) { return FromRaw(WrappingMultiply(a.raw, b.raw) / Base); }
    friend constexpr Fixed operator/(Fixed a, Fixed b) {
        return b.raw ? FromRaw(Quotient(WrappingMultiply(a.raw, Base), b.raw)) : Fixed();
    }
    friend constexpr Fixed operator%(Fixed a, Fixed b) {
        return b.raw ? FromRaw(WrappingSubtract(a.raw, WrappingMultiply(Quotient(a.raw, b.raw), b.raw))) : a;
    }
    constexpr Fixed& operator+=(Fixed other) { return *this = *this + other; }
    constexpr Fixed& operator-=(Fixed other) { return *this = *this - other; }
    constexpr Fixed& operator*=(Fixed other) { return *this = *this * other; }
    constexpr Fixed& operator/=(Fixed other) { return *this = *this / other; }

    friend constexpr auto operator<=>(Fixed, Fixed) = default;

    void Serialize(auto& serializer) { serializer.Add(raw); }

private:
    /// Divides. The lowest number divided by -1 does not fit and would crash the program, so it wraps around instead.
    static constexpr std::int64_t Quotient(std::int64_t a, std::int64_t b) {
        return b == -1 ? WrappingSubtract<std::int64_t>(0, a) : a / b;
    }

    std::int64_t raw = 0;
};

inline constexpr Fixed Fixed::Eps = Fixed::FromRaw(10);

/// Returns the number as text, for logs and editors.
std::string ToString(Fixed value);

} // namespace Puzzle
