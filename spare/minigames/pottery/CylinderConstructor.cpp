/*
 * Builds the mesh of a hollow, open vessel from a list of radii. The sizes are stored first, and
 * the generator turns them into a profile of rings that runs from the centre of the underside
 * outwards, up the outer wall, over the rim, down the inner wall and to the centre of the floor.
 * Each ring then becomes a circle of vertices, and neighbouring circles are joined by triangles.
 */
#include "spare/minigames/pottery/CylinderConstructor.h"

#include "base/Numbers.h"
#include "minigames/pottery/CylinderConstructorVariant.h"

#include <cmath>

namespace QuonMinigames::Potter {

using Base::Vector2;
using Base::Vector3;

CylinderConstructor::CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height,
                                         float width)
    : CylinderConstructor(heightSegments, cyrcleSegments, chamferSegs, height, width, {}) {
    radiuses.assign(std::size_t(heightSegments) + 3, 0); // the last one stays 0, and is not used
    for (int i = 0; i < heightSegments + 2; ++i) {
        const float fraction = float(i) / float(heightSegments + 2);
        // The radius starts at 0.5; the first factor narrows the shape towards the top, and the
        // sine curves the wall.
        radiuses[std::size_t(i)] = (1 - 0.6f * fraction) * (0.5f + 0.125f * std::sin(2.25f * Base::Pi * fraction));
    }
}

CylinderConstructor::CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height,
                                         float width, std::vector<float> radiuses)
    : heightSegments(heightSegments), cyrcleSegments(cyrcleSegments), chamferSegs(chamferSegs), height(height),
      width(width), radiuses(std::move(radiuses)) {}

void CylinderConstructor::Init(int newHeightSegments, int newCyrcleSegments, int newChamferSegs, float newHeight,
                               float newWidth, std::vector<float> newRadiuses) {
    *this = {newHeightSegments, newCyrcleSegments, newChamferSegs, newHeight, newWidth, std::move(newRadiuses)};
}

Engine::Mesh CylinderConstructor::Generate(bool logElapsedTime) const {
    const auto start = std::chrono::steady_clock::now();
    const float halfThickness = width / 2;
    // Rows 0 to heightSegments + 1 are read, so `at` throws if the list has fewer than
    // heightSegments + 2 entries.
    const auto radius = [this](int row) { return radiuses.at(std::size_t(row)); };

    struct Ring {
        Vector2 position, normal; // x = outwards, y = upwards
        Vector2 uv;
    };
    // The second ring and the first of the outer wall are both at height 0; their separate normals
    // keep the edge between them sharp.
    std::vector<Ring> rings{{{0, 0}, {0, -1}, {0, 0}}, {{halfThickness + radius(0), 0}, {0, -1}, {1, 0}}};
    for (int j = 0; j <= heightSegments; ++j)
        rings.push_back({{halfThickness + radius(j + 1), float(j) / float(heightSegments)}, {1, 0}, {float(j + 1), 1}});
    // The angles 0 and Pi are left out, because the top rings of the two walls stand there: 4
    // segments add rings at 45, 90 and 135 degrees.
    for (int j = 1; j < chamferSegs; ++j) {
        const float angle = Base::Pi * float(j) / float(chamferSegs);
        const Vector2 direction(std::cos(angle), std::sin(angle));
        rings.push_back({Vector2(radius(heightSegments + 1), 1) + direction * halfThickness,
                         direction,
                         {float(heightSegments + 1), 1}});
    }
    // Stopping at 1 instead of 0 makes the floor one segment thick.
    for (int j = heightSegments; j >= 1; --j)
        rings.push_back(
            {{radius(j + 1) - halfThickness, float(j) / float(heightSegments)}, {-1, 0}, {float(j + 1), 1}});
    // This must run before the centre of the floor is added, while the last ring is still the
    // lowest of the inner wall.
    rings.back().normal = {-0.577f, 0.577f}; // where the wall meets the floor
    rings.push_back({{0, 1 / float(heightSegments)}, {0, 1}, {0, 0}});

    Engine::Mesh mesh;
    auto& corners = mesh.ChangeVertices();
    auto& triangles = mesh.ChangeTriangles();
    const auto columns = static_cast<std::uint32_t>(cyrcleSegments);
    for (const Ring& ring : rings)
        for (std::uint32_t k = 0; k < columns; ++k) {
            const float angle = 2 * Base::Pi * float(k) / float(columns);
            const auto around = [angle](Vector2 profilePoint) {
                return Vector3(profilePoint.x * std::cos(angle), profilePoint.y, profilePoint.x * std::sin(angle));
            };
            corners.push_back({around(ring.position), around(ring.normal), ring.uv, {}});
        }
    for (std::uint32_t ringStart = 0; ringStart + columns < corners.size(); ringStart += columns)
        for (std::uint32_t k = 0; k < columns; ++k) {
            // The modulo closes the circle: with 8 columns, column 7 is joined to column 0.
            const std::uint32_t corner = ringStart + k, next = ringStart + (k + 1) % columns;
            triangles.insert(triangles.end(), {corner, next + columns, next, corner, corner + columns, next + columns});
        }
    if (logElapsedTime) LogCylinder(start);
    return mesh;
}

} // namespace QuonMinigames::Potter
