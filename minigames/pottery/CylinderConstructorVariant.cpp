#include "minigames/pottery/CylinderConstructorVariant.h"

#include "base/Random.h"
#include "engine/drawing/Mesh.h"

#include <algorithm>
#include <array>

namespace QuonMinigames::Potter {

using Base::Vector3;

std::vector<std::vector<CylinderConstructorVariant::Ring>>
CylinderConstructorVariant::Cut(const TurningObjectParameters& shape) const {
    const int rows = shape.Rows();
    const bool isSolid = meshType == MeshType::Turning;
    const float wall = isSolid || shadowMesh ? 0 : settings.potWallWidth, top = shape.Height();
    const auto radius = [&](int row) { return shape.Contour()[std::size_t(row)]; };
    const auto roughness = [&](int row) { return shape.Unevenness()[std::size_t(row)]; };

    std::vector<Ring> side;
    for (int row = 1; row <= rows; ++row) {
        const float share = float(row - 1) / float(rows - 1);
        const float nearFoot = std::min(1.0f, 0.55f + share * 5);
        side.push_back({radius(row) + wall, shape.HeightOfRow(row), Base::Mix(Yuv, UVYTopPointOfOuterCylinder, share),
                        roughness(row), nearFoot});
    }
    if (shadowMesh) return {side};

    const Ring foot = side.front();
    if (isSolid)
        return {{{0, 0, 1, 0, 0.4f}, {foot.radius, 0, 1, foot.roughness, 0.4f}},
                side,
                {{radius(rows), top, 0.7f, 0, 1}, {0, top, 1, 0, 1}}};

    const int steps = std::max(settings.potChamferPrecission, 1);
    for (int i = 1; i <= steps; ++i) {
        const float angle = Base::Pi * float(i) / float(steps + 1);
        side.push_back({radius(rows) + wall * std::cos(angle), top + wall * std::sin(angle),
                        Base::Mix(UVYTopPointOfOuterCylinder, UVYTopPointOfInnerCylinder, float(i) / float(steps)),
                        roughness(rows), 1});
    }
    const bool isOpen = meshType == MeshType::Plafond;
    const float floor = isOpen ? 0 : std::min(2 * wall, top / 2);
    for (int row = rows; row >= 1; --row) {
        const float share = float(row - 1) / float(rows - 1), y = std::max(shape.HeightOfRow(row), floor);
        const float light = 0.12f + 0.88f * std::pow(share, 1.6f);
        side.push_back({std::max(radius(row) - wall, 0.001f), y, 0.95f - 0.15f * share, roughness(row), light});
    }
    if (isOpen) return {side, {side.back(), foot}};
    return {side, {{side.back().radius, floor, 0.95f, 0, 0.12f}, {0, floor, 1, 0, 0.12f}}};
}

void CylinderConstructorVariant::Generate(const TurningObjectParameters& shape, Engine::Mesh& mesh) const {
    const int columns = std::max(settings.potRadialPrecission, 3) + 1; // the last one lies on the first
    std::vector<Vector3> around;
    for (int i = 0; i < columns; ++i) {
        const float angle = 2 * Base::Pi * float(i % (columns - 1)) / float(columns - 1);
        around.emplace_back(std::cos(angle), 0, std::sin(angle));
    }
    // Lumps of clay, alike at both ends of the way around.
    const auto lump = [&](const Ring& ring, Vector3 way) {
        if (ring.roughness <= 0) return 0.0f;
        const float y = ring.y * 7;
        return (Base::Noise(way.x * 2.2f + 9 + y * 0.35f, way.z * 2.2f + 9 + y) - 0.5f) * 2 *
               settings.potStartingUnevenness * ring.roughness;
    };

    const auto parts = Cut(shape);
    std::size_t rings = 0, faces = 0;
    for (const auto& part : parts) {
        rings += part.size();
        faces += part.size() - 1;
    }
    auto& corners = mesh.ChangeCorners();
    corners.resize(rings * std::size_t(columns));
    const std::size_t triangleCount = faces * std::size_t(columns - 1) * 6;
    const bool hasTriangles = mesh.Triangles().size() == triangleCount;
    if (!hasTriangles) mesh.ChangeTriangles().clear();

    std::size_t first = 0;
    for (const auto& part : parts) {
        const int count = static_cast<int>(part.size());
        const auto at = [&](int ring, int column) -> Engine::Mesh::Corner& {
            return corners[first + std::size_t(ring * columns + column)];
        };
        for (int ring = 0; ring < count; ++ring) {
            const Ring& r = part[std::size_t(ring)];
            for (int column = 0; column < columns; ++column) {
                const Vector3 way = around[std::size_t(column)];
                const Vector3 place = way * (r.radius + (r.radius > 0 ? lump(r, way) : 0)) + Vector3::Up * r.y;
                at(ring, column) = {place,
                                    {},
                                    {float(column) / float(columns - 1), r.v},
                                    {r.roughness, r.light, r.y / shape.Height(), 1}};
            }
        }
        for (int ring = 0; ring < count; ++ring) {
            const int below = std::max(ring - 1, 0), above = std::min(ring + 1, count - 1);
            for (int column = 0; column < columns; ++column) {
                const int left = column > 0 ? column - 1 : columns - 2, right = column < columns - 1 ? column + 1 : 1;
                // At the middle of a disc all columns are one point: the next ring tells the way around.
                const int wide = part[std::size_t(ring)].radius > 0 ? ring : ring == below ? above : below;
                const Vector3 along = at(above, column).position - at(below, column).position;
                const Vector3 across = at(wide, right).position - at(wide, left).position;
                at(ring, column).normal = Base::Cross(along, across).Normalized();
            }
        }
        if (!hasTriangles) {
            auto& triangles = mesh.ChangeTriangles();
            for (int ring = 0; ring + 1 < count; ++ring)
                for (int column = 0; column + 1 < columns; ++column) {
                    const auto b = static_cast<std::uint32_t>(first + std::size_t(ring * columns + column));
                    const auto t = b + static_cast<std::uint32_t>(columns);
                    for (const std::uint32_t corner : {b, t, b + 1, b + 1, t, t + 1}) triangles.push_back(corner);
                }
        }
        first += std::size_t(count * columns);
    }
}

} // namespace QuonMinigames::Potter
