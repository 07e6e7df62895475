/*
 * Turns fixed-point numbers into text and computes their roots, logarithms and trigonometric
 * functions. Apart from `Sqrt`, which settles its result in integers, the functions go through
 * `Wrap` or `Wrap2`: the argument becomes a double by way of float, the function is evaluated with
 * a series, and `Quantize` rounds the outcome to thousandths.
 */
#include "puzzle/values/FixedMath.h"

#include "puzzle/values/FixedVector2.h"

#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <numbers>
#include <stdexcept>
#include <string>

namespace Puzzle {

std::string ToString(Fixed value) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), value.ToFloat()).ptr};
}

std::string ToString(FixedVector2 vector) { return "[" + ToString(vector.X) + ":" + ToString(vector.Y) + "]"; }

} // namespace Puzzle

namespace Puzzle::FixedMath {

namespace {

// Only sums, products, quotients and square roots are used below: those are exact to the last bit on every machine.
constexpr double Pi = std::numbers::pi;
constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();

using Coefficients = std::array<double, 13>;

/// 1, 1/3, 1/5, …
constexpr Coefficients OddParts = [] {
    Coefficients parts{};
    for (int i = 0; i < 13; ++i) parts[i] = 1.0 / (2 * i + 1);
    return parts;
}();

/// 1, 1/3!, 1/5!, …
constexpr Coefficients OddFactorialParts = [] {
    Coefficients parts{1};
    for (int i = 1; i < 13; ++i) parts[i] = parts[i - 1] / (2 * i * (2 * i + 1));
    return parts;
}();

/// a₀ + a₁·x + a₂·x² …
double Series(const Coefficients& a, double x) {
    double sum = 0;
    // Works from the last coefficient inwards, a₀ + x·(a₁ + x·(a₂ + …)), so no powers are needed.
    for (std::size_t i = a.size(); i-- > 0;) sum = a[i] + x * sum;
    return sum;
}

double Sine(double x) {
    // std::remainder is exact, but 2 * Pi is off by 2.4e-16, which only shows after millions of turns.
    x = std::remainder(x, 2 * Pi);
    // Mirrors the angle at a quarter turn, which keeps its sine: 3 becomes 0.1416. The series
    // needs fewer terms for small angles.
    if (x > Pi / 2) x = Pi - x;
    if (x < -Pi / 2) x = -Pi - x;
    return x * Series(OddFactorialParts, -x * x);
}

double Cosine(double x) { return Sine(Pi / 2 - std::fabs(std::remainder(x, 2 * Pi))); }

double Logarithm(double x) {
    if (x < 0) return NotANumber;
    if (x == 0) return -std::numeric_limits<double>::infinity();
    int exponent = 0;
    double mantissa = std::frexp(x, &exponent);
    // Moves the mantissa to 0.707 … 1.414, which keeps `ratio` within ±0.172. For 8, frexp gives
    // 0.5 and 4, which become 1 and 3, so the result is 3·ln 2.
    if (mantissa < std::numbers::sqrt2 / 2) {
        mantissa *= 2;
        --exponent;
    }
    const double ratio = (mantissa - 1) / (mantissa + 1);
    return exponent * std::numbers::ln2 + 2 * ratio * Series(OddParts, ratio * ratio);
}

/// `t` must be from -1 to 1. Halves the angle twice, as the series needs fewer terms for small angles.
double ArcTangent(double t) {
    for (int halvings = 0; halvings < 2; ++halvings) t /= 1 + std::sqrt(1 + t * t);
    return 4 * t * Series(OddParts, -t * t);
}

double ArcTangent2(double y, double x) {
    if (x == 0 && y == 0) return 0;
    // Steep angles use the inverse quotient, because `ArcTangent` takes only -1 to 1. This also
    // covers x = 0.
    if (std::fabs(y) > std::fabs(x)) return (y > 0 ? Pi / 2 : -Pi / 2) - ArcTangent(x / y);
    if (x > 0) return ArcTangent(y / x);
    // The quotient loses the half-plane: y = 1 and x = -1 give -Pi/4, and adding Pi makes it 3/4
    // Pi.
    return ArcTangent(y / x) + (y < 0 ? -Pi : Pi);
}

double ArcCosine(double x) { return x < -1 || x > 1 ? NotANumber : ArcTangent2(std::sqrt((1 - x) * (1 + x)), x); }

} // namespace

// 0.70711 becomes 707 thousandths and then raw 707,000, which is 0.707.
Fixed Quantize(double value) { return Fixed::FromRaw(std::int64_t{Base::Round(value * 1000)} * 1000); }

Fixed Sqrt(Fixed x) {
    const std::int64_t raw = x.GetRaw();
    if (raw < 0) throw std::domain_error("Square root of a negative number");
    if (raw > std::int64_t{1} << 62) throw std::overflow_error("Square root of too large a number");
    // The floating-point root may be slightly off for large numbers, so the loops correct it in
    // integers; the limit above keeps their squares within 64 bits. Sqrt(2) has raw 2,000,000,
    // root 1414 and raw result 1,414,000.
    auto root = static_cast<std::int64_t>(std::sqrt(static_cast<double>(raw)));
    while (root * root > raw) --root;
    while ((root + 1) * (root + 1) <= raw) ++root;
    return Fixed::FromRaw(root * 1000);
}

Fixed Sin(Fixed x) { return Wrap(Sine, x); }
Fixed Cos(Fixed x) { return Wrap(Cosine, x); }
Fixed Tan(Fixed x) {
    return Wrap([](double angle) { return Sine(angle) / Cosine(angle); }, x);
}
Fixed Acos(Fixed x) { return Wrap(ArcCosine, x); }
Fixed Log(Fixed x) { return Wrap(Logarithm, x); }
Fixed Atan2(Fixed y, Fixed x) { return Wrap2(ArcTangent2, y, x); }

} // namespace Puzzle::FixedMath
