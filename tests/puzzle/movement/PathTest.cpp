/*
 * Checks path shapes by asking for positions and directions at chosen distances, and the wrappers
 * that join, sample or speed up other paths. For the speed wrappers, the argument and the length
 * mean travel time rather than distance. Expected values are worked out by hand from simple
 * shapes; exact comparisons are used where fixed-point numbers can hit the value, and ExpectNear
 * where curves round.
 */
#include "puzzle/movement/Path.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Puzzle {
namespace {

using namespace FixedMath;

void ExpectNear(FixedVector2 actual, double x, double y, double tolerance = 0.005) {
    EXPECT_NEAR(actual.X.ToFloat(), x, tolerance);
    EXPECT_NEAR(actual.Y.ToFloat(), y, tolerance);
}

TEST(Path, LinesStopAtTheirEnds) {
    const LinePath line({1, 1}, {4, 5});
    EXPECT_EQ(line.GetLength(), 5);
    // The line spans (3, 4) and has length 5, which gives the unit vector (3/5, 4/5).
    EXPECT_EQ(line.GetDir(0), FixedVector2(Fixed(3, 5), Fixed(4, 5)));
    EXPECT_EQ(line.GetPos(7), FixedVector2(4, 5));
    EXPECT_EQ(line.GetPos(-1), FixedVector2(1, 1));

    const LinePath nowhere({2, 2}, {2, 2});
    EXPECT_EQ(nowhere.GetLength(), 0);
    EXPECT_EQ(nowhere.GetPos(1), FixedVector2(2, 2));
    // A line without length has no direction, so it reports zero.
    EXPECT_EQ(nowhere.GetDir(0), FixedVector2::Zero);
}

TEST(Path, CirclesAndSpiralsKeepTheirShape) {
    // The angle runs from a quarter turn down to 0 around (1, 0), from the top of the circle to
    // its right. A radius of 2 times PI / 2 gives the length PI.
    const CircePath clockwise({1, 0}, 2, PI / 2, 0);
    EXPECT_EQ(clockwise.GetLength(), PI);
    ExpectNear(clockwise.GetPos(0), 1, 2);
    ExpectNear(clockwise.GetDir(0), 1, 0);
    ExpectNear(LastPos(clockwise), 3, 0);

    // The radius grows from 0 to 2 over half a turn, so the end lies 2 to the left of the centre.
    const HelixPath spiral({1, 1}, 0, 2, PI);
    EXPECT_EQ(spiral.GetPos(0), FixedVector2(1, 1));
    EXPECT_EQ(spiral.GetDir(0), FixedVector2::Zero);
    ExpectNear(LastPos(spiral), -1, 1);
    // This is the arc length of r = a * angle with a = 2 / PI: a / 2 * (t * sqrt(1 + t * t) +
    // asinh(t)) at t = PI.
    EXPECT_NEAR(spiral.GetLength().ToFloat(), 2 / M_PI * (M_PI * std::sqrt(1 + M_PI * M_PI) + std::asinh(M_PI)) / 2,
                0.01);

    const BezierPath curve({0, 0}, {1, 2}, {2, 0});
    const Bezier2Path same({{0, 0}, {1, 2}, {2, 0}});
    // Halfway, the points weigh 1/4, 1/2 and 1/4: x = 0.5 + 0.5 and y = 1. The tolerance of 0
    // demands the exact value.
    ExpectNear(curve.GetPos(Fixed(1, 2)), 1, 1, 0);
    ExpectNear(same.GetPos(Fixed(1, 2)), 1, 1, 0);
    EXPECT_GT(curve.GetDir(0).Y, 0);
    EXPECT_EQ(same.GetDir(0), FixedVector2::Zero);
}

TEST(Path, RosesAndLemniscatesLieAroundTheirCentre) {
    const RosePath rose(3, 2);
    ExpectNear(rose.GetPos(0), 0, 0);
    ExpectNear(rose.GetPos(Fixed(1, 8)), 0, -3);
    ExpectNear(rose.GetPos(Fixed(3, 8)), -3, 0);
    ExpectNear(rose.GetPos(1), 0, 0);

    const LemniscatePath lying(2), standing(2, PI / 2);
    ExpectNear(lying.GetPos(Fixed(1, 4)), 2, 0);
    // The values fit x = 2 sin t, y = 2 sin t cos t with t as a part of a full turn; an eighth
    // gives the root of 2, and 1.
    ExpectNear(lying.GetPos(Fixed(1, 8)), M_SQRT2, 1);
    ExpectNear(standing.GetPos(Fixed(1, 4)), 0, 2);
    for (const IPath* path : std::initializer_list<const IPath*>{&rose, &lying, &standing}) {
        // The short step from 0.29 to 0.31 approximates the direction at 0.30. GetDir need not
        // have unit length, hence the product of both lengths below; a ratio above 0.95 allows
        // about 18 degrees between them.
        const FixedVector2 movement = path->GetPos(Fixed(31, 100)) - path->GetPos(Fixed(29, 100));
        const FixedVector2 direction = path->GetDir(Fixed(3, 10));
        EXPECT_GT((movement.X * direction.X + movement.Y * direction.Y).ToFloat(),
                  0.95 * (movement.Length() * direction.Length()).ToFloat());
    }
}

TEST(Path, ComplexPathJoinsItsParts) {
    ComplexPath path({std::make_shared<LinePath>(FixedVector2(0, 0), FixedVector2(2, 0)),
                      std::make_shared<PointPath>(FixedVector2(9, 9), FixedVector2(0, 1), 1)});
    path.Add(std::make_shared<LinePath>(FixedVector2(5, 0), FixedVector2(5, 2)));
    EXPECT_EQ(path.GetLength(), 5);
    EXPECT_EQ(path.GetPos(-1), FixedVector2(0, 0));
    // The joint at 2 already belongs to the next part. The parts need not touch, so the position
    // jumps from (2, 0) to (9, 9).
    EXPECT_EQ(path.GetPos(2), FixedVector2(9, 9));
    EXPECT_EQ(path.GetPos(4), FixedVector2(5, 1));
    EXPECT_EQ(path.GetPos(100), FixedVector2(5, 2));
    EXPECT_EQ(ComplexPath({}).GetPos(1), FixedVector2::Zero);

    const BoostPath boosted(std::make_shared<ComplexPath>(path), 2, 2);
    // The first 2 pass at normal speed and the remaining 3 at double speed: 2 + 3 / 2. Likewise, 3
    // leads to 2 + 1 * 2 = 4 on the inner path.
    EXPECT_EQ(boosted.GetLength(), Fixed(7, 2));
    EXPECT_EQ(boosted.GetPos(1), FixedVector2(1, 0));
    EXPECT_EQ(boosted.GetPos(3), FixedVector2(5, 1));
}

TEST(Path, PolylinesLeadFromPointToPoint) {
    const std::vector<PathPart> parts{std::make_shared<LinePath>(FixedVector2(0, 0), FixedVector2(2, 0)),
                                      std::make_shared<LinePath>(FixedVector2(2, 0), FixedVector2(2, 2))};
    EXPECT_EQ(LastPos(parts), FixedVector2(2, 2));
    EXPECT_EQ(LastAngle(parts), AngleOf({0, 1}));
    // Five points on a length of 4 are 1 apart, so one falls exactly on the corner, and point
    // numbers equal distances.
    const LerpPath path(ComplexPath(parts), 5);
    EXPECT_EQ(path.GetLength(), 4);
    EXPECT_EQ(path.GetPos(3), FixedVector2(2, 1));
    EXPECT_EQ(path.GetPos(Fixed(7, 2)), FixedVector2(2, Fixed(3, 2)));
    EXPECT_EQ(path.GetDir(1), FixedVector2(1, 0));
    EXPECT_EQ(path.GetDir(9), FixedVector2(0, 1));
    EXPECT_EQ(path.FindRefractionPoint(5, 10), 2) << "this has to be the corner of the path";
    EXPECT_EQ(path.FindRefractionPoint(5, 1), 3) << "the search has to stop at the given distance from the end";
    // A right angle does not exceed the limit of 90, so the search finds no corner and ends at 0.
    EXPECT_EQ(path.FindRefractionPoint(90, 10), 0);
}

TEST(Path, TravelTimeFollowsTheSpeeds) {
    const LinePath line({0, 0}, {4, 0});
    // The speed changes from 1 to 2 at a distance of 2. Of the 5 points, those at 0 and 1 lie before this split, so the
    // second speed starts from point 2 on.
    const TwoSpeedLerpPath twoSpeeds(line, 1, 2, 100, 1, 2, 0, 5);
    // The step from 0 to 1 takes 1 and the three others take 1/2 each.
    EXPECT_EQ(twoSpeeds.GetLength(), Fixed(5, 2));
    EXPECT_EQ(twoSpeeds.GetPos(1), FixedVector2(1, 0));
    EXPECT_EQ(twoSpeeds.GetPos(2), FixedVector2(3, 0));

    const TwoSpeedLerpPath longTail(line, 1, 1, 0, 1, 2, 7, 5);
    // The first cell takes 1 at speed 1, and 1 + 7 = 8.
    EXPECT_EQ(longTail.GetLength(), 8) << "the last 3 cells have to take as long as 7";

    const ComplexPath corner({std::make_shared<LinePath>(FixedVector2(0, 0), FixedVector2(4, 0)),
                              std::make_shared<LinePath>(FixedVector2(4, 0), FixedVector2(4, 4))});
    // Both paths allow speeds from 1 to 4, and begin with 4.
    const RotateSpeedLerpPath careful(corner, 1, 4, 100, Fixed(1, 4), 9);
    // Both paths are 8 long with 9 points, so the corner alone makes the difference. At speed 4
    // the straight one takes 2.
    const RotateSpeedLerpPath straight(LinePath({0, 0}, {8, 0}), 1, 4, 100, Fixed(1, 4), 9);
    EXPECT_EQ(straight.GetLength(), 2);
    EXPECT_GT(careful.GetLength(), 2);
}

TEST(Path, LinesAreTangentToTheTurningCircle) {
    // The target lies outside of the circle of a left turn, around (0, 1.05): the line has its minimum length, 0.
    EXPECT_EQ(LastPos(*CreateLine({0, 0}, {5, 0}, 0, 1, 0, 1)), FixedVector2(0, 0));
    // A target inside of this circle: the line must lead on until the target lies on the circle, in every
    // direction, steep ones too.
    for (int degrees = 0; degrees < 360; degrees += 15) {
        const Fixed alpha = degrees * Deg2Rad;
        const FixedVector2 ahead(Cos(alpha), Sin(alpha)), aside(-ahead.Y, ahead.X);
        // The target starts about 0.5 from the centre of the circle, well inside the radius of
        // 1.05. The line has to be about 1.55 long to bring it onto the circle.
        const FixedVector2 target = ahead * Fixed(1, 2) + aside;
        const FixedVector2 end = LastPos(*CreateLine({0, 0}, target, alpha, 1, 0, 1));
        const FixedVector2 center = end + aside * Fixed(105, 100);
        EXPECT_NEAR((center - target).Length().ToFloat(), 1.05, 0.02) << degrees << " degrees";
        // A second solution lies about 0.55 behind the start; the positive product rules it out.
        EXPECT_GT(end.X * ahead.X + end.Y * ahead.Y, 0) << degrees << " degrees";
    }
}

} // namespace
} // namespace Puzzle
