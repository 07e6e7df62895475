/*
 * Checks the equation solvers against polynomials with known roots, the cutting of decimals, and
 * integer vectors by a text round trip, a distance, a sum and a hash. Roots are compared by index,
 * so the order in which a solver returns them is part of what is tested.
 */
#include "spare/base/Equations.h"
#include "spare/base/Vector2i.h"

#include <gmock/gmock.h>

using namespace Base;

TEST(Equations, SolveCubics) {
    // A repeated root is listed once: 1, -3, 3, -1 is (x - 1)^3 and expects only 1.
    const struct {
        float a, b, c, d;
        std::vector<float> solutions;
    } cases[] = {{1, -6, 11, -6, {1, 3, 2}},
                 {2, 0, 0, -16, {2}},
                 {1, -3, 3, -1, {1}},
                 {1, 0, 0, 8, {-2}},
                 {1, 0, -3, 2, {-2, 1}}};
    for (auto& [a, b, c, d, solutions] : cases) {
        const auto found = SolveCubic(a, b, c, d);
        ASSERT_EQ(found.size(), solutions.size());
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], solutions[i], 1e-4);
    }
}

TEST(Equations, SolveQuartics) {
    const struct {
        // The factor of x^4 is an implied 1. With 0, 0, 0, -1 the equation is x^4 = 1, whose two
        // missing real roots are reported as NAN, so the matcher must treat NAN as equal to
        // itself.
        float b, c, d, e;
        std::vector<float> solutions;
    } cases[] = {{-11, 41, -61, 30, {5, 1, 3, 2}},
                 {0, -5, 0, 4, {2, -2, 1, -1}},
                 {-4, 1, 6, 0, {3, -1, 2, 0}},
                 {0, 0, 0, -1, {1, -1, NAN, NAN}}};
    for (auto& [b, c, d, e, solutions] : cases)
        EXPECT_THAT(SolveQuartic(b, c, d, e), testing::Pointwise(testing::NanSensitiveFloatNear(1e-3f), solutions));
}

TEST(Equations, TruncateDecimals) {
    EXPECT_NEAR(Cut(1.239f, 2), 1.23f, 1e-6);
    // Digits are dropped towards zero; rounding down would give -1.24.
    EXPECT_NEAR(Cut(-1.239f, 2), -1.23f, 1e-6);
}

TEST(Vector2i, CanBeReadBackFromText) {
    EXPECT_EQ(Vector2i::FromText(Vector2i{3, -4}.ToText()), (Vector2i{3, -4}));
    for (const char* text : {"", "3", "3 4 5"}) EXPECT_EQ(Vector2i::FromText(text), Vector2i());
    // The distance is the sum of both differences: 2 + 3 = 5.
    EXPECT_EQ(Vector2i::Distance({1, 5}, {3, 2}), 5);
    EXPECT_EQ(Vector2i::One + Vector2i::Left + Vector2i::Down, Vector2i::Zero);
    EXPECT_EQ(std::hash<Vector2i>()({3, 5}), 6u);
}
