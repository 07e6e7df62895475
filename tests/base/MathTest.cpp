/*
 * Checks rotations, matrices, Bezier curves and smooth lines against results that can be worked
 * out by hand. Most vectors go through ExpectNear, which allows for the rounding of floats; exact
 * comparisons remain for results that must not deviate at all.
 */
#include "base/Math.h"

#include "base/Interpolation.h"

#include <gtest/gtest.h>

using namespace Base;

namespace {

void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_NEAR(a.x, b.x, 1e-4);
    EXPECT_NEAR(a.y, b.y, 1e-4);
    EXPECT_NEAR(a.z, b.z, 1e-4);
}

} // namespace

// In the last check, Right is turned to Up, then to Forward, then back to Right; any other order
// of the axes ends elsewhere.
TEST(Math, RotationsFollowTheAxisConvention) {
    // x points right, y up, and a camera looks along z
    ExpectNear(Quaternion::Euler({0, 30, 0}) * Vector3::Forward, {0.5f, 0, std::sqrt(0.75f)});
    ExpectNear(Quaternion::Euler({0, 0, 90}) * Vector3::Right, Vector3::Up);
    // Euler angles turn about z first, then about x, then about y
    ExpectNear(Quaternion::Euler({90, 90, 90}) * Vector3::Right, Vector3::Right);
}

TEST(Math, ReadsBackEulerAngles) {
    // Angles come back between 0 and 360, so 350 does not become -10. At x = 90 the turns about y
    // and z coincide, and z is read as 0.
    for (const Vector3 angles : {Vector3{10, 20, 30}, {350, 200, 5}, {90, 45, 0}, {0, 0, 359}})
        ExpectNear(Quaternion::Euler(angles).ToEuler(), angles);
}

TEST(Math, MatrixCombinesPositionRotationAndScale) {
    const auto rotation = Quaternion::Euler({10, 20, 30});
    const auto parent = Matrix::Place({1, 2, 3}, rotation, {2, 3, 4});
    // Scale comes first, making (1, 1, 1) into (2, 3, 4), then rotation, then position.
    ExpectNear(parent.Point({1, 1, 1}), rotation * Vector3{2, 3, 4} + Vector3{1, 2, 3});
    const auto child = Matrix::Place({5, 0, 0}, rotation, Vector3::One);
    ExpectNear((parent * child).Point({1, 2, 3}), parent.Point(child.Point({1, 2, 3})));
}

TEST(Math, ZeroLengthsAreNotDividedBy) {
    // A length of 0.00001 already counts as zero.
    EXPECT_EQ(Vector3(1e-5f, 0, 0).Normalized(), Vector3::Zero);
    // The shorter way to 270 degrees is -90, so the middle is -45, read as 315, and not 135.
    ExpectNear(Slerp({}, Quaternion::Euler({0, 0, 270}), 0.5f).ToEuler(), {0, 0, 315});
}

TEST(Interpolation, ComputesSmoothStepsAndCurves) {
    EXPECT_EQ(SmoothStep(-1), 0);
    EXPECT_EQ(SmoothStep(0.5f), 0.5f);
    EXPECT_LT(SmoothStep(0.1f), 0.1f);
    EXPECT_EQ(SmoothStep(3), 1);

    const Vector3 a, b(4, 0), pivot(2, 4);
    // A quarter of each end plus half the pivot gives (2, 2). With the pivot used twice, it weighs
    // three quarters, which lifts y to 3.
    ExpectNear(Bezier(a, pivot, b, 0.5f), {2, 2});
    ExpectNear(Bezier(a, pivot, pivot, b, 0.5f), {2, 3});
    ExpectNear(Bezier(a, pivot, b, 1), b);

    const std::vector<Vector3> points = {{0, 0}, {1, 2}, {3, 0}};
    for (int i = 0; i < 3; ++i) ExpectNear(PointOnLine(points, static_cast<float>(i)), points[std::size_t(i)]);
    // A straight line from (1, 2) to (3, 0) would be at exactly 1.6 here.
    EXPECT_GT(PointOnLine(points, 1.2f).y, 1.6f) << "the line has to bend around its points, without corners";
    ExpectNear(PointOnLine(points, -5), points.front());
    ExpectNear(PointOnLine(points, 9), points.back());
    EXPECT_EQ(PointOnLine(std::vector<float>{7}, 0.5f), 7);
    EXPECT_EQ(PointOnLine(std::vector<float>(), 0.5f), 0);
}

TEST(Interpolation, TurnsFromOneDirectionToAnother) {
    // Some pairs are opposite, such as (1, 0, 0) and (-1, 0, 0). Their cross product is zero, so
    // it cannot supply the axis.
    for (const Vector3 from : {Vector3(1, 0, 0), {0, 3, 0}, {0.2f, -1, 0.4f}})
        for (const Vector3 to : {Vector3(0, 1, 0), {0, 0, -2}, {-1, 0, 0}, {0, -1, 0}, {0, 1, 0}})
            ExpectNear(Turn(from, to) * from.Normalized(), to.Normalized());
    // A direction without length gives no rotation.
    EXPECT_EQ(Turn({}, {1, 0, 0}), Quaternion());
}
