/*
 * Pins the exact results of a decimal number type that keeps millionths in 64 bits, and of the
 * mathematics and vectors built on it. The tables of named cases compare stored numbers, so a
 * result that is off by 0.000001 fails. Division by zero and floats that do not fit give fixed
 * values, while a square root outside its range throws. A sweep then holds the functions against
 * the standard library.
 */
#include "puzzle/values/FixedVector2.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Puzzle;

namespace {

// Takes the stored millionths as they are: Raw(2) is 0.000002, while Fixed(2) is stored as
// 2'000'000.
constexpr auto Raw = Fixed::FromRaw;
constexpr auto Lowest = std::numeric_limits<std::int64_t>::min();

} // namespace

TEST(Fixed, RoundsTowardZeroAndNeverThrows) {
    const struct {
        const char* what;
        Fixed value;
        std::int64_t raw;
    } rows[] = {
        {"7/2", Fixed(7, 2), 3'500'000},
        {"1/3", Fixed(1, 3), 333'333},
        {"-1/3", Fixed(-1, 3), -333'333},
        {"5/0", Fixed(5, 0), 0},
        {"product", Fixed(3, 2) * Raw(-2'000'001), -3'000'001},
        {"quotient", Fixed(-1) / 3, -333'333},
        {"division by zero", Fixed(5) / 0, 0},
        {"remainder", Fixed(-7) % 2, -1'000'000},
        {"remainder of a division by zero", Fixed(5) % 0, 5'000'000},
        {"remainder of the lowest number by -0.000001", Raw(Lowest) % Raw(-1), 0},
        {"single precision", Fixed(0.1f), 100'000},
        {"infinity", Fixed(std::numeric_limits<float>::infinity()), Lowest},
        {"too large", Fixed(1e30f), std::numeric_limits<std::int64_t>::max()},
        {"NaN", Fixed(std::nanf("")), 0},
    };
    for (auto& row : rows) EXPECT_EQ(row.value.GetRaw(), row.raw) << row.what;
    // The fraction is cut off, not rounded down: -2.7 becomes -2, not -3.
    EXPECT_EQ(Raw(-2'700'000).ToInt(), -2);
    EXPECT_EQ(Raw(2'999'999).ToInt(), 2);
    EXPECT_EQ(Raw(2'500'000).ToFloat(), 2.5f);
}

TEST(FixedMath, HandlesLimitsOfItsRange) {
    using namespace FixedMath;
    // The roots here are the whole root of the stored number times 1000, which leaves three
    // decimals: 2 is stored as 2'000'000, whose root 1414 gives 1'414'000. In the same way 2^62
    // gives 2^31 times 1000.
    const struct {
        const char* what;
        Fixed value, expected;
    } rows[] = {
        {"degrees in a radian", Rad2Deg, Raw(57'295'791)},
        {"root of 2", Sqrt(2), Raw(1'414'000)},
        {"root of 0.000001", Sqrt(Raw(1)), Raw(1000)},
        {"root of 0.000002", Sqrt(Raw(2)), Raw(1000)},
        {"root of the largest", Sqrt(Raw(std::int64_t{1} << 62)), Raw((std::int64_t{1} << 31) * 1000)},
        {"sine of a quarter turn", Sin(PI / 2), 1},
        {"cosine of 0", Cos(0), 1},
        {"arccosine of more than 1", Acos(Raw(1'000'001)), 0},
        {"direction of (0, 0)", Atan2(0, 0), 0},
        {"direction to the left", Atan2(0, -1), Raw(3'142'000)},
        {"logarithm of 0", Log(0), Raw(std::int64_t{std::numeric_limits<int>::min()} * 1000)},
        {"floor", Floor(Raw(-2'500'000)), -3},
        {"floor above", Floor(Raw(2'000'001)), 2},
        {"ceiling", Ceiling(Raw(2'000'001)), 3},
        {"ceiling below zero", Ceiling(Raw(-1)), 0},
        {"ceiling of a whole number", Ceiling(3), 3},
        {"clamp with swapped bounds", Clamp(5, 1, 7), 5},
        {"lerp before", Lerp(2, 4, Fixed(-1, 2)), 2},
        {"lerp after", Lerp(2, 4, Fixed(3, 2)), 4},
    };
    for (auto& row : rows) EXPECT_EQ(row.value.GetRaw(), row.expected.GetRaw()) << row.what;
    EXPECT_THROW(Sqrt(-1), std::domain_error);
    EXPECT_THROW(Sqrt(Raw((std::int64_t{1} << 62) + 1)), std::overflow_error);
}

TEST(FixedMath, AgreesWithFloatingPoint) {
    using namespace FixedMath;
    // There is no tolerance: the double goes through Quantize and must then be equal. x and y only
    // name the failing input.
    const auto expectClose = [](Fixed actual, double expected, double x, double y) {
        EXPECT_EQ(actual, Quantize(expected)) << x << ", " << y;
    };
    for (int i = -40'000; i < 40'000; i += 7) {
        const Fixed x(i, 1000);
        const double f = x.ToFloat();
        expectClose(Sin(x), std::sin(f), f, 0);
        expectClose(Cos(x), std::cos(f), f, 0);
        expectClose(Tan(x), std::tan(f), f, 0);
        if (i > 0) expectClose(Log(x), std::log(f), f, 0);
        // Dividing by 40 maps the sweep onto the domain of the arccosine, -1 to 1. An i of -39'993
        // gives the stored number -999'825, with nothing cut off.
        expectClose(Acos(x / 40), std::fabs(f) <= 40 ? std::acos(double{(x / 40).ToFloat()}) : 0, f, 0);
        for (const Fixed y : {Fixed(-20), Fixed(0), Fixed(1, 7), Fixed(13)})
            if (i || y != 0) expectClose(Atan2(x, y), std::atan2(f, double{y.ToFloat()}), f, y.ToFloat());
    }
}

TEST(FixedVector2, HasLengthAndDirection) {
    EXPECT_EQ(FixedVector2(3, 4).Length(), 5);
    EXPECT_EQ(FixedVector2(0, -2).Normalized(), FixedVector2(0, -1));
    // A vector this short counts as having no direction and gives the zero vector.
    EXPECT_EQ(FixedVector2(Raw(1), Raw(1)).Normalized(), FixedVector2::Zero);
    EXPECT_EQ(FixedVector2(2, 4) / 0, FixedVector2::Zero);
    // Lerp limits 7 to 1 and so ends at the second point; LerpUnclamped goes on past it.
    EXPECT_EQ(FixedVector2::Lerp({0, 0}, {2, 4}, 7), FixedVector2(2, 4));
    EXPECT_EQ(ToString(FixedVector2(Fixed(3, 2), -2)), "[1.5:-2]");
    EXPECT_EQ(FixedVector2::LerpUnclamped({0, 0}, {2, 4}, 2), FixedVector2(4, 8));
}
