#include "base/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <vector>

using namespace Base;

TEST(Random, ReachesAllItMayAndNothingElse) {
    Random random(1);
    std::vector<int> seen(3);
    Vector3 farthest;
    for (int i = 0; i < 2000; ++i) {
        ++seen.at(static_cast<std::size_t>(random.Whole(-1, 2) + 1));
        const float real = random.Real(2, 3);
        EXPECT_TRUE(real >= 2 && real <= 3);
        const Vector2 flat = random.PointInCircle();
        EXPECT_LE(flat.Length(), 1.0001f);
        const Vector3 point = random.PointInSphere();
        EXPECT_LE(point.Length(), 1.0001f);
        if (point.Length() > farthest.Length()) farthest = point;
    }
    for (const int count : seen) EXPECT_NEAR(count, 667, 120);
    EXPECT_GT(farthest.Length(), 0.95f);
    EXPECT_EQ(random.Whole(5, 5), 5);
    EXPECT_EQ(random.Whole(INT_MAX, INT_MIN), INT_MAX);
    EXPECT_LT(random.Whole(INT_MIN, INT_MAX), INT_MAX);
}

TEST(Random, RepeatsItselfFromAKeptStateAndAFixedSeed) {
    Random random("player 17");
    const Random kept = random;
    const float first = random.Share();
    random.Share();
    random = kept;
    EXPECT_EQ(random.Share(), first);
    EXPECT_EQ(Random("player 17")(), 15636551457633209065u);
    EXPECT_NE(Random("player 18").Share(), first);
}

TEST(Noise, IsSmoothAndKeepsMoving) {
    float lowest = 1, highest = 0, last = Noise(0, 0);
    for (float t = 0; t < 200; t += 0.01f) {
        const float value = Noise(t, 0);
        EXPECT_LT(std::abs(value - last), 0.05f);
        last = value;
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
        EXPECT_TRUE(Noise(t, -t) >= 0 && Noise(t, -t) <= 1);
    }
    EXPECT_LT(lowest, 0.3f);
    EXPECT_GT(highest, 0.7f);
    EXPECT_NE(Noise(0.3f, 0), Noise(0, 0.3f));
    EXPECT_EQ(Noise(1e30f, -1e30f), 0.5f);
}
