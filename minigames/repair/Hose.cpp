/*
 * Builds a tube mesh around a row of rings, and finds points on a smooth curve through given
 * points. FillHose asks its callback for one ring after another and joins neighbouring rings with
 * triangles. PointOnLine keeps no state and needs at least two points.
 */
#include "minigames/repair/Hose.h"

#include "base/Numbers.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

Vector3 PointOnLine(const std::vector<Vector3>& points, float share) {
    const float way = Base::Clamp01(share) * float(points.size() - 1);
    // Share 1 stays in the last stretch: with four points, way is 3, i is 2 and t is 1, which
    // gives the last point itself.
    const auto i = std::min(static_cast<std::size_t>(way), points.size() - 2);
    const float t = way - float(i);
    const Vector3 b = points[i], c = points[i + 1];
    const Vector3 a = i > 0 ? points[i - 1] : b * 2 - c, d = i + 2 < points.size() ? points[i + 2] : c * 2 - b;
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) / 2;
}

void FillHose(Engine::Mesh& mesh, int rings, int around, Base::Color color, const std::function<HoseRing(int)>& ring) {
    auto& corners = mesh.ChangeCorners();
    corners.resize(std::size_t(rings * (around + 1)));
    for (int i = 0; i < rings; ++i) {
        const auto [middle, side, up] = ring(i);
        for (int k = 0; k <= around; ++k) {
            const float angle = 2 * Base::Pi * float(k) / float(around);
            const Vector3 way = side * std::cos(angle) + up * std::sin(angle);
            corners[std::size_t(i * (around + 1) + k)] = {middle + way, way.Normalized(), {}, color};
        }
    }
    // Later calls just move the corners, so a mesh must keep its first values of rings and around.
    if (!mesh.Triangles().empty()) return;
    auto& triangles = mesh.ChangeTriangles();
    for (int i = 0; i + 1 < rings; ++i)
        for (int k = 0; k < around; ++k) {
            const auto a = static_cast<std::uint32_t>(i * (around + 1) + k), b = a + std::uint32_t(around) + 1;
            for (const std::uint32_t knot : {a, b, a + 1, a + 1, b, b + 1}) triangles.push_back(knot);
        }
}

} // namespace Minigames::Screws
