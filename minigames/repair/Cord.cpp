/*
 * Simulates a cord as a row of points and draws it as a tube. Enabled() spreads the points evenly
 * between both ends, FixedUpdate() moves the inner ones with speeds that carry over between steps,
 * and LateUpdate() builds the mesh from them.
 */
#include "minigames/repair/Cord.h"

#include "base/Interpolation.h"
#include "engine/drawing/MeshBuilder.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

void Cord::Describe(Base::Fields& f) {
    FIELDS(f, from, to, plug, intermediateChainItemsCount, slack, inertia, radius, gravity, color);
}

void Cord::Enabled() {
    Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    // At least one inner point, plus both ends: 8 gives 10 points.
    const int count = std::max(intermediateChainItemsCount, 1) + 2;
    points.clear();
    speeds.assign(std::size_t(count), {});
    for (int i = 0; i < count; ++i) points.push_back(Base::Mix(from->Position(), End(), float(i) / float(count - 1)));
}

void Cord::FixedUpdate() {
    constexpr int passes = 4;
    const std::size_t last = points.size() - 1;
    // Follows the current distance, so the cord stretches with its ends: 0.9 apart with a slack of
    // 0.15 and 10 points gives 0.9 * 1.15 / 9 = 0.115.
    const float rest = (from->Position() - End()).Length() * (1 + slack) / float(last);
    for (int pass = 0; pass < passes; ++pass) {
        points.front() = from->Position();
        points.back() = End();
        // Each pass reads the old positions, so the result doesn't depend on the order of the
        // points.
        const auto before = points;
        // Where a point would be at the right distance from its neighbour.
        const auto beside = [&](std::size_t i, std::size_t neighbour) {
            return before[neighbour] + (before[i] - before[neighbour]).Normalized() * rest;
        };
        for (std::size_t i = 1; i < last; ++i) {
            const Vector3 target = (beside(i, i - 1) + beside(i, i + 1)) / 2;
            // Gravity is added in each pass, so four times per fixed update.
            speeds[i] += (target - before[i]) * 0.5f + gravity;
            points[i] += speeds[i];
            points[i].y = std::max(points[i].y, radius); // it lies on the bench
            speeds[i] *= inertia * 0.6f;
        }
    }
}

void Cord::LateUpdate() {
    // The ends may have moved since the last fixed update; without this the cord would come off
    // them.
    points.front() = from->Position();
    points.back() = End();
    constexpr int pieces = 36;
    std::vector<Engine::MeshBuilder::Joint> line;
    for (int i = 0; i <= pieces; ++i) {
        const float way = float(i) / pieces * float(points.size() - 1);
        line.push_back({Object().WorldToLocal(Base::PointOnLine(points, way)), radius, color});
    }
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(line, 8);
}

} // namespace Minigames::Screws
