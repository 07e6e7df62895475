/*
 * Checks the conversions and comparisons of numbers at the edges of their ranges, where plain
 * casts would be undefined or comparisons would surprise.
 */
#include "base/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>

using namespace Base;

TEST(Numbers, AreTruncatedTowardsZeroAndClamped) {
    // Plus infinity becomes the lowest value, unlike other numbers that are too large.
    const struct {
        double value;
        int truncated;
    } cases[] = {{2.9, 2},          {-2.9, -2},         {2147483647.0, INT32_MAX}, {2147483648.0, INT32_MAX},
                 {1e30, INT32_MAX}, {-1e30, INT32_MIN}, {-INFINITY, INT32_MIN},    {INFINITY, INT32_MIN},
                 {NAN, 0}};
    for (const auto& c : cases) EXPECT_EQ(Truncate(c.value), c.truncated) << c.value;
    EXPECT_EQ(Truncate<std::int64_t>(1e30f), INT64_MAX);
    EXPECT_EQ(Truncate<std::int64_t>(-5.5f), -5);
    EXPECT_EQ(Truncate<std::uint8_t>(300.f), 255);
    EXPECT_EQ(Truncate<std::uint8_t>(-3.f), 0);
}

TEST(Numbers, RoundHalvesToTheEvenNeighbour) {
    EXPECT_EQ(Round(0.5), 0);
    EXPECT_EQ(Round(1.5), 2);
    EXPECT_EQ(Round(2.5), 2);
    // -3.5 lies between -4 and -3, and -4 is the even one.
    EXPECT_EQ(Round(-3.5), -4);
    EXPECT_EQ(Round(2.51), 3);
}

TEST(Numbers, AreNearlyEqualWithinAMillionth) {
    // The tolerance grows with the numbers: 0.5 in a million is within it, 2 are not. Next to 0 it
    // shrinks too, so even 1e-30 differs.
    EXPECT_TRUE(NearlyEqual(1000000, 1000000.5f));
    EXPECT_FALSE(NearlyEqual(1000000, 1000002));
    EXPECT_TRUE(NearlyEqual(0, 0));
    EXPECT_FALSE(NearlyEqual(0, 1e-30f));
    EXPECT_FALSE(NearlyEqual(NAN, NAN));
}

TEST(Numbers, Clamp01ReturnsZeroForNaN) {
    // Comparisons with NaN are false, so std::clamp would let it through.
    EXPECT_EQ(Clamp01(NAN), 0);
    EXPECT_EQ(Clamp01(-1), 0);
    EXPECT_EQ(Clamp01(0.25f), 0.25f);
    EXPECT_EQ(Clamp01(INFINITY), 1);
}
