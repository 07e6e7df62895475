#pragma once

#include "base/Interpolation.h"

#include <vector>

namespace Modules::General::HelperClasses {

/// Calculates curves as lists of points. The start is not included: the first point lies one step after it, the last
/// one at the end.
class Bezier {
public:
    using Point = Base::Vector3;

    static Point GetLinearPoint(Point start, Point end, float t) { return Base::Mix(start, end, t); }
    static Point GetQuadraticPoint(Point start, Point end, Point pivot, float t) {
        return Base::Bezier(start, pivot, end, t);
    }
    static Point GetCubicPoint(Point start, Point end, Point pivot1, Point pivot2, float t) {
        return Base::Bezier(start, pivot1, pivot2, end, t);
    }

    static std::vector<Point> GetLinearCurve(Point start, Point end, int pointsCount) {
        return Sample(pointsCount, [&](float t) { return GetLinearPoint(start, end, t); });
    }
    static std::vector<Point> GetQuadraticCurve(Point start, Point end, Point pivot, int pointsCount) {
        return Sample(pointsCount, [&](float t) { return GetQuadraticPoint(start, end, pivot, t); });
    }
    /// Bends the curve to one side in the xy plane. At a curviness of 1 the control point is as far from the middle as
    /// the ends are.
    static std::vector<Point> GetQuadraticCurve(Point start, Point end, float curviness, int pointsCount) {
        const Point middle = Base::Mix(start, end, 0.5f);
        const Base::Vector2 half = middle.XY() - end.XY();
        if (curviness == 0 || half == Base::Vector2()) return GetLinearCurve(start, end, pointsCount);
        const float offset = (end - start).Length() * 0.5f * curviness / half.Length();
        return GetQuadraticCurve(start, end, Point(middle.x - half.y * offset, middle.y + half.x * offset),
                                 pointsCount);
    }
    static std::vector<Point> GetCubicCurve(Point start, Point end, Point pivot1, Point pivot2, int points) {
        return (pivot2 - pivot1).Length() < 1e-5f
                   ? GetQuadraticCurve(start, end, pivot1, points)
                   : Sample(points, [&](float t) { return GetCubicPoint(start, end, pivot1, pivot2, t); });
    }

private:
    template <class PointAt>
    static std::vector<Point> Sample(int count, const PointAt& pointAt) {
        std::vector<Point> points(static_cast<std::size_t>(count)); // throws if `count` is negative
        for (std::size_t i = 0; i < points.size(); ++i)
            points[i] = pointAt(static_cast<float>(i + 1) / static_cast<float>(count));
        return points;
    }
};

} // namespace Modules::General::HelperClasses
