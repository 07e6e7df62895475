/*
 * Computes points on straight, quadratic and cubic curves. The curve functions pass a point
 * function to Sample(), which calls it at equal steps, so a single point and a whole curve share
 * the same formula.
 */
#include "sdk/assets/Bezier.h"

#include "base/Interpolation.h"

#include <stdexcept>

namespace Modules::General::Bezier {
namespace {

template <class PointAt>
std::vector<Vector3> Sample(int count, PointAt pointAt) {
    // A count of 0 is allowed and gives an empty list.
    if (count < 0) throw std::invalid_argument("A curve cannot have " + std::to_string(count) + " points");
    std::vector<Vector3> points;
    // Starts at 1 to leave out the start: a count of 4 gives t = 0.25, 0.5, 0.75 and 1.
    for (int i = 1; i <= count; ++i) points.push_back(pointAt(static_cast<float>(i) / static_cast<float>(count)));
    return points;
}

} // namespace

Vector3 GetLinearPoint(Vector3 start, Vector3 end, float t) { return Base::Mix(start, end, t); }

Vector3 GetQuadraticPoint(Vector3 start, Vector3 end, Vector3 pivot, float t) {
    // The pivot moves between the ends here, since Base::Bezier takes its points in order along
    // the curve.
    return Base::Bezier(start, pivot, end, t);
}

Vector3 GetCubicPoint(Vector3 start, Vector3 end, Vector3 pivot1, Vector3 pivot2, float t) {
    return Base::Bezier(start, pivot1, pivot2, end, t);
}

std::vector<Vector3> GetLinearCurve(Vector3 start, Vector3 end, int pointsCount) {
    return Sample(pointsCount, [=](float t) { return GetLinearPoint(start, end, t); });
}

std::vector<Vector3> GetQuadraticCurve(Vector3 start, Vector3 end, Vector3 pivot, int pointsCount) {
    return Sample(pointsCount, [=](float t) { return GetQuadraticPoint(start, end, pivot, t); });
}

std::vector<Vector3> GetQuadraticCurve(Vector3 start, Vector3 end, float curviness, int pointsCount) {
    const Base::Vector2 way = end.XY() - start.XY();
    // Without a distance in x and y there is no side to bow to, and the next line would divide by
    // 0.
    if (curviness == 0 || way.Length() == 0) return GetLinearCurve(start, end, pointsCount);
    const Base::Vector2 right = Base::Vector2(way.y, -way.x) / way.Length();
    const Base::Vector2 middle = Base::Mix(start.XY(), end.XY(), 0.5f);
    // From (0, 0) to (0, 4) with curviness 1, right is (1, 0) and the pivot (2, 2). The curve
    // passes (1, 2) halfway, a quarter of the length aside.
    return GetQuadraticCurve(start, end, Vector3(middle + right * ((end - start).Length() * 0.5f * curviness)),
                             pointsCount);
}

std::vector<Vector3> GetCubicCurve(Vector3 start, Vector3 end, Vector3 pivot1, Vector3 pivot2, int pointsCount) {
    return Sample(pointsCount, [=](float t) {
        // Equal pivots count as one. The cubic formula would pull harder: at t = 0.5 they would
        // weigh 0.75 together instead of 0.5.
        return pivot1 == pivot2 ? GetQuadraticPoint(start, end, pivot1, t)
                                : GetCubicPoint(start, end, pivot1, pivot2, t);
    });
}

} // namespace Modules::General::Bezier
