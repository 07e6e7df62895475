#pragma once

#include "base/Math.h"
#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Base {

/// From 0 to 1: slow at first, and slow again at the end.
constexpr float SmoothStep(float t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}

/// The share of the way that is made in so many seconds, when this share of what is left is made in each frame, and
/// there are 60 of them a second.
inline float ShareInTime(float shareOfFrame, float seconds) { return 1 - std::pow(1 - shareOfFrame, 60 * seconds); }

/// From `a` at 0 to `b` at 1, leaning towards the pivot between them.
template <class Vector>
constexpr Vector Bezier(Vector a, Vector pivot, Vector b, float t) {
    return Mix(Mix(a, pivot, t), Mix(pivot, b, t), t);
}

template <class Vector>
constexpr Vector Bezier(Vector a, Vector pivotOfA, Vector pivotOfB, Vector b, float t) {
    return Mix(Bezier(a, pivotOfA, pivotOfB, t), Bezier(pivotOfA, pivotOfB, b, t), t);
}

/// A smooth line through all points: `way` counts them, so at 1.5 it is half way from the second to the third. The line
/// ends at the first and the last one.
template <class Value>
Value PointOnLine(const std::vector<Value>& points, float way) {
    if (points.empty()) return {};
    const int last = static_cast<int>(points.size()) - 1;
    const int i = std::clamp(Truncate(way), 0, std::max(last - 1, 0));
    const auto at = [&](int index) { return points[static_cast<std::size_t>(std::clamp(index, 0, last))]; };
    const Value a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    const float t = Clamp01(way - static_cast<float>(i));
    return b + ((c - a) + ((a * 2 - b * 5 + c * 4 - d) + ((b - c) * 3 + d - a) * t) * t) * (t / 2);
}

/// The shortest turn from one direction to another, which may have any length.
inline Quaternion Turn(Vector3 from, Vector3 to) {
    const Vector3 axis = Cross(from, to);
    const float sine = axis.Length(), cosine = Dot(from, to);
    if (sine > 0) return Quaternion::About(axis / sine, std::atan2(sine, cosine) * RadiansToDegrees);
    if (cosine >= 0) return {};
    return Quaternion::About(Cross(from, std::abs(from.x) < std::abs(from.y) ? Vector3::Right : Vector3::Up), 180);
}

} // namespace Base
