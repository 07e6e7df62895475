/*
 * Evaluates Curve and Gradient between, at and beyond their keys and compares the results with
 * values worked out by hand. Both hold the value of the nearest key outside their range.
 */
#include "base/Curve.h"

#include "base/Gradient.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Base;

TEST(Curve, InterpolatesBetweenKeysAndIsConstantOutside) {
    const Curve ease = Curve::EaseInOut({1, 10}, {3, 20});
    EXPECT_EQ(ease.At(-5), 10);
    EXPECT_EQ(ease.At(1), 10);
    EXPECT_FLOAT_EQ(ease.At(1.5f), 10 + 10 * 0.15625f); // 3t² - 2t³ with t = 0.25
    EXPECT_FLOAT_EQ(ease.At(2), 15);
    EXPECT_EQ(ease.At(3), 20);
    EXPECT_EQ(ease.At(99), 20);
    EXPECT_EQ(ease.Duration(), 3);

    EXPECT_FLOAT_EQ(Curve::Linear({0, 0}, {4, 2}).At(1), 0.5f);

    // With steep tangents, the curve leaves the range between its keys' values.
    EXPECT_GT(Curve({{0, 0, 0, 8}, {1, 1, 0, 0}}).At(0.5f), 1);

    // Next to an infinite slope, the curve keeps the value of the earlier key.
    const float steep = std::numeric_limits<float>::infinity();
    // The fourth number of a key is the slope with which the curve leaves it.
    const Curve step({{0, 3, 0, steep}, {1, 5}});
    EXPECT_EQ(step.At(0.99f), 3);
    EXPECT_EQ(step.At(1), 5);
}

TEST(Curve, EmptyCurveDiffersFromConstantCurve) {
    EXPECT_FALSE(Curve());
    EXPECT_EQ(Curve().At(1), 0);
    EXPECT_EQ(Curve().Duration(), 0);
    // Constant(0) gives the same values as a curve without keys, but counts as set.
    EXPECT_TRUE(Curve::Constant(0));
    EXPECT_NE(Curve::Constant(0), Curve());
}

TEST(Curve, KeysAreSortedByTime) { EXPECT_EQ(Curve({{2, 20}, {0, 0}}), Curve({{0, 0}, {2, 20}})); }

TEST(Gradient, InterpolatesColorAndAlphaSeparately) {
    // Each key has its value first and its time second. At 0.5 the colour is halfway, (1, 0, 2),
    // while alpha is still 0, as it rises from 0 to 1 only between 0.5 and 0.75.
    const Gradient gradient({{{0, 0, 4}, 1}, {{2, 0, 0}, 0}}, {{0, 0.5f}, {1, 0.75f}});
    EXPECT_EQ(gradient.At(0.5f), Color(1, 0, 2, 0));
    EXPECT_EQ(gradient.At(-1), Color(2, 0, 0, 0));
    EXPECT_EQ(gradient.At(2), Color(0, 0, 4, 1));
    EXPECT_EQ(Gradient().At(0.5f), Color::White);
    EXPECT_EQ(Gradient({{Color::Black, NAN}}, {}).At(0), Color::Black);
    EXPECT_THROW(Gradient(std::vector<Gradient::ColorKey>(9), {}), std::length_error); // at most 8
}
