/*
 * Draws many values from fixed seeds and compares their counts and extremes with wide tolerances,
 * for the random generator, the noise function and StackRandomizer. Other checks compare exact
 * results: a generator must repeat its numbers after its state is restored or its seed is used
 * again. Because of the fixed seeds, a changed algorithm can move counts that were within their
 * tolerance before.
 */
#include "base/Random.h"

#include "base/StackRandomizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <vector>

using namespace Base;

TEST(Random, CoversItsWholeRangeAndNothingElse) {
    Random random(1);
    std::vector<int> seen(3);
    Vector3 farthest;
    for (int i = 0; i < 2000; ++i) {
        // The upper end is excluded: the results -1, 0 and 1 become the indexes 0, 1 and 2. A
        // result of 2 would give the index 3, for which at() throws.
        ++seen.at(static_cast<std::size_t>(random.Integer(-1, 2) + 1));
        const float number = random.Float(2, 3);
        EXPECT_TRUE(number >= 2 && number <= 3);
        const Vector2 pointInCircle = random.PointInCircle();
        EXPECT_LE(pointInCircle.Length(), 1.0001f);
        const Vector3 point = random.PointInSphere();
        EXPECT_LE(point.Length(), 1.0001f);
        if (point.Length() > farthest.Length()) farthest = point;
    }
    for (const int count : seen) EXPECT_NEAR(count, 667, 120); // a third of 2000
    EXPECT_GT(farthest.Length(), 0.95f);
    EXPECT_EQ(random.Integer(5, 5), 5);
    EXPECT_EQ(random.Integer(INT_MAX, INT_MIN), INT_MAX);
    // The width of this range does not fit into an int, so computing it as one would overflow.
    EXPECT_LT(random.Integer(INT_MIN, INT_MAX), INT_MAX);
}

TEST(Random, IsReproducibleFromStateOrSeed) {
    Random random("player 17");
    const Random savedState = random;
    const float first = random.Fraction();
    random.Fraction();
    // The copy was taken before the two draws, so assigning it rewinds the generator to the draw
    // that gave `first`.
    random = savedState;
    EXPECT_EQ(random.Fraction(), first);
    EXPECT_EQ(Random("player 17")(), 15636551457633209065u); // on all platforms
    EXPECT_NE(Random("player 18").Fraction(), first);
}

TEST(Random, PicksFromLists) {
    Random random(1);
    const std::vector<int> list{1, 2, 3, 4, 5};
    std::vector<int> seen(6);
    for (int i = 0; i < 1000; ++i) {
        ++seen.at(static_cast<std::size_t>(random.Pick(list)));
        // Each round counts one single pick and the last of three picked elements. That makes 2000
        // counts for five values, so 400 for each.
        ++seen.at(static_cast<std::size_t>(random.Pick(list, 3).at(2)));
    }
    for (int i = 1; i < 6; ++i) EXPECT_NEAR(seen[static_cast<std::size_t>(i)], 400, 80);
    EXPECT_EQ(random.Pick(std::vector<int>()), 0);
    EXPECT_EQ(random.Pick(list, 0).size(), 1u); // at least one
    EXPECT_TRUE(random.Pick(std::vector<int>(), 2).empty());
    auto picked = random.Pick(list, 9);
    // Asking for 9 of 5 elements returns all five in another order. After sorting, they must equal
    // the list, so none is missing or doubled.
    EXPECT_NE(picked, list);
    std::ranges::sort(picked);
    EXPECT_EQ(picked, list);
}

TEST(Noise, IsSmoothAndKeepsChanging) {
    float lowest = 1, highest = 0, previous = Noise(0, 0);
    for (float t = 0; t < 200; t += 0.01f) {
        const float value = Noise(t, 0);
        EXPECT_LT(std::abs(value - previous), 0.05f);
        previous = value;
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
        EXPECT_TRUE(Noise(t, -t) >= 0 && Noise(t, -t) <= 1);
    }
    EXPECT_LT(lowest, 0.3f);
    EXPECT_GT(highest, 0.7f);
    EXPECT_NE(Noise(0.3f, 0), Noise(0, 0.3f));
    EXPECT_EQ(Noise(1e30f, -1e30f), 0.5f);
}

TEST(StackRandomizer, DoesNotRepeatRecentNumbers) {
    Random random(1u);
    StackRandomizer numbers(5, 3, 5); // avoids the last 5 of only 3 numbers: each returns after the others
    std::vector<int> drawn;
    for (int i = 0; i < 9; ++i) drawn.push_back(numbers.GetRandomIndex(random));
    EXPECT_TRUE(std::is_permutation(drawn.begin(), drawn.begin() + 3, std::vector{5, 6, 7}.begin()));
    // Two of the three numbers were drawn more recently, which leaves the one from three draws
    // ago.
    for (std::size_t i = 3; i < drawn.size(); ++i) EXPECT_EQ(drawn[i], drawn[i - 3]);
}
