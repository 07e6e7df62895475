/*
 * Samples Bezier curves into lists of points and finds points on those lists by a fraction from 0
 * to 1. The component keeps its control points apart from two caches, the samples and their
 * distances along the curve; edits change the control points, and RecreateBezier() brings the
 * caches up to date. It calls the virtual Sample(), so a derived class changes the shape while the
 * lookups stay the same.
 */
#include "minigames/repair/Trajectory.h"

#include "engine/app/Log.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

namespace {

/// Returns the point at a fraction of all steps between the points.
Vector3 PointAt(const std::vector<Vector3>& points, float step) {
    if (points.size() < 2) return points.empty() ? Vector3() : points.front();
    const auto segmentCount = std::ssize(points) - 1;
    const float position = Base::Clamp01(step) * float(segmentCount);
    // At step 1 the position equals segmentCount, so the index is held at the last segment to keep
    // index + 1 in range. With 5 points, step 0.6 gives position 2.4: 0.4 of the way from point 2
    // to point 3.
    const auto index = std::size_t(std::min<std::ptrdiff_t>(Base::Truncate(position), segmentCount - 1));
    return Base::Mix(points[index], points[index + 1], position - float(index));
}

} // namespace

Vector3 BezierPath::GetPoint(float step) const {
    if (!Initialized()) Engine::Log::Error("BezierPath has no ControlPoints");
    return PointAt(pathPoints, step);
}

float BezierPath::GetPathLength() const {
    float length = 0;
    for (std::size_t i = 1; i < pathPoints.size(); ++i) length += (pathPoints[i] - pathPoints[i - 1]).Length();
    return length;
}

Vector3 TrajectoryBezier::GetInterpolated(float step) const {
    return InterpolationType == TypeOfInterpolation::Uneven ? GetInterpolatedUneven(step)
                                                            : GetInterpolatedUniform(step);
}

Vector3 TrajectoryBezier::GetInterpolatedUneven(float step) const { return PointAt(samples, step); }

Vector3 TrajectoryBezier::GetInterpolatedUniform(float step) const {
    if (samples.size() < 2) return PointAt(samples, 0);
    const float distance = Base::Clamp01(step) * distances.back();
    // Finds the first sample at or beyond the distance; the lower limit of 1 leaves a sample
    // before it at step 0. With distances 0, 1 and 3, step 0.5 means 1.5, a quarter of the way
    // from sample 1 to sample 2.
    const auto next = std::size_t(std::clamp<std::ptrdiff_t>(
        std::ranges::lower_bound(distances, distance) - distances.begin(), 1, std::ssize(samples) - 1));
    const float from = distances[next - 1], to = distances[next];
    // Coinciding samples have equal distances, which would divide by zero.
    return Base::Mix(samples[next - 1], samples[next], to > from ? (distance - from) / (to - from) : 0);
}

std::vector<Vector3> TrajectoryBezier::GetPath(int pointsCount) const {
    std::vector<Vector3> path;
    // With a single point the fraction would be 0 / 0, so the first one takes 0 directly.
    for (int i = 0; i < pointsCount; ++i)
        path.push_back(GetInterpolated(i == 0 ? 0 : float(i) / float(pointsCount - 1)));
    return path;
}

bool TrajectoryBezier::SetPoint(Vector3 point, int index) {
    // An index out of range, including a negative one, throws here.
    Vector3& current = points.at(std::size_t(index));
    const Vector3 previous =
        std::exchange(current, {FreezeXMovement ? current.x : point.x, //
                                FreezeYMovement ? current.y : point.y, FreezeZMovement ? current.z : point.z});
    return previous != current;
}

void TrajectoryBezier::InvertAxis(Vector3 invertedAxis) {
    const auto factor = [](float inverted) { return 1 - 2 * Base::Clamp01(inverted); };
    for (Vector3& point : points)
        point = {point.x * factor(invertedAxis.x), point.y * factor(invertedAxis.y), point.z * factor(invertedAxis.z)};
}

void TrajectoryBezier::AddPointAtEnd() {
    // Needs two points, which ValidatePoints() ensures. Coordinates 1 and 4 are continued by 7.
    points.push_back(points.back() * 2 - points[points.size() - 2]);
    RecreateBezier();
}

void TrajectoryBezier::RemoveLastPoint() {
    points.pop_back();
    // Refills the list if fewer than two points are left, and rebuilds the curve in any case.
    ValidatePoints();
}

void TrajectoryBezier::ValidatePoints() {
    if (points.empty()) points.push_back(Vector3::Up);
    if (points.size() == 1) points.push_back(Vector3::Right);
    RecreateBezier();
}

void TrajectoryBezier::RecreateBezier() {
    samples = Sample(points);
    distances = {0};
    for (std::size_t i = 1; i < samples.size(); ++i)
        distances.push_back(distances.back() + (samples[i] - samples[i - 1]).Length());
}

std::vector<Vector3> TrajectoryBezier::Sample(const std::vector<Vector3>& controls) const {
    const int count = static_cast<int>(controls.size());
    // 4 control points make 19 * 3 + 1 = 58 samples, as many as the tangent variant makes.
    return Bezier(count, Steps * (count - 1) + 1).GetSpline(controls);
}

std::vector<Vector3> TrajectoryBezierTangent::Sample(const std::vector<Vector3>& controls) const {
    struct Handles {
        Vector3 before, after;
    };
    // The handles lie on the tangent, half as far away as the neighbours are along it.
    const auto handlesOf = [&](std::size_t i) -> Handles {
        const Vector3 before = controls[i - 1] - controls[i], after = controls[i + 1] - controls[i];
        // Points back towards the previous neighbour, so the second dot product below is negative
        // and puts that handle on the other side. Works for inner points only, since it reads both
        // neighbours.
        const Vector3 tangent = (before.Normalized() - after.Normalized()).Normalized();
        return {controls[i] + tangent * (Base::Dot(before, tangent) / 2),
                controls[i] + tangent * (Base::Dot(after, tangent) / 2)};
    };
    std::vector<Vector3> sampled{controls.front()};
    const std::size_t last = controls.size() - 1;
    for (std::size_t i = 0; i < last; ++i) {
        const Vector3 from = controls[i], to = controls[i + 1];
        Vector3 outHandle = Base::Mix(from, to, 0.333f), inHandle = Base::Mix(from, to, 0.666f);
        if (i > 0) outHandle = handlesOf(i).after;
        if (i + 1 < last) inHandle = handlesOf(i + 1).before;
        // End points have no tangent; their handle lies halfway to the other handle of the
        // segment, which must therefore be set first. A lone segment keeps the handles at its
        // thirds and is straight.
        if (i == 0 && last > 1) outHandle = (from + inHandle) / 2;
        if (i + 1 == last && last > 1) inHandle = (outHandle + to) / 2;
        // Starts at 1 because the previous segment has already added this one's first point.
        for (int step = 1; step <= Steps; ++step)
            sampled.push_back(Base::Bezier(from, outHandle, inHandle, to, float(step) / Steps));
    }
    return sampled;
}

} // namespace Minigames::Screws
