#pragma once

#include "base/Math.h"
#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Base {

/// Eases `t` from 0 to 1: slow at the start and at the end.
constexpr float SmoothStep(float t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}

/// Converts a smoothing factor per frame at 60 frames a second into the factor for a frame of `seconds`.
inline float SmoothingFactor(float factorPerFrame, float seconds) {
    return 1 - std::pow(1 - factorPerFrame, 60 * seconds);
}

/// Quadratic and cubic Bézier curves from `a` (t = 0) to `b` (t = 1), with one or two control points.
template <class Vector>
constexpr Vector Bezier(Vector a, Vector pivot, Vector b, float t) {
    return Mix(Mix(a, pivot, t), Mix(pivot, b, t), t);
}

template <class Vector>
constexpr Vector Bezier(Vector a, Vector pivotOfA, Vector pivotOfB, Vector b, float t) {
    return Mix(Bezier(a, pivotOfA, pivotOfB, t), Bezier(pivotOfA, pivotOfB, b, t), t);
}

/// Smooth line through all points (Catmull-Rom). `position` counts points: 1.5 is half way from the second to the
/// third. Values beyond the ends return the first or last point.
template <class Value>
Value PointOnLine(const std::vector<Value>& points, float position) {
    if (points.empty()) return {};
    const int lastIndex = static_cast<int>(points.size()) - 1;
    const int i = std::clamp(Truncate(position), 0, std::max(lastIndex - 1, 0));
    const auto at = [&](int index) { return points[static_cast<std::size_t>(std::clamp(index, 0, lastIndex))]; };
    const Value a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    const float t = Clamp01(position - static_cast<float>(i));
    return b + ((c - a) + ((a * 2 - b * 5 + c * 4 - d) + ((b - c) * 3 + d - a) * t) * t) * (t / 2);
}

/// Returns the shortest rotation from one direction to another. The vectors may have any length.
inline Quaternion Turn(Vector3 from, Vector3 to) {
    const Vector3 axis = Cross(from, to);
    const float sine = axis.Length(), cosine = Dot(from, to);
    if (sine > 0) return Quaternion::About(axis / sine, std::atan2(sine, cosine) * RadiansToDegrees);
    if (cosine >= 0) return {};
    return Quaternion::About(Cross(from, std::abs(from.x) < std::abs(from.y) ? Vector3::Right : Vector3::Up), 180);
}

} // namespace Base
