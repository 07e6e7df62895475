/*
 * Turns the profile of a piece into a mesh. BuildProfile() lists rings along the surface, from the
 * foot up the outer wall and, for a vessel, over the rim and down the inside. Generate() then
 * sweeps each part around the axis, adds the lumps of raw clay and computes normals part by part,
 * so that edges between parts stay sharp. The shape needs at least two rows and a height above 0,
 * since both are used in divisions.
 */
#include "minigames/pottery/CylinderConstructorVariant.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/MeshBuilder.h"
#include "minigames/framework/PerlinNoise.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;

namespace {

/// Lumps of raw clay. They don't depend on the shape, so they are computed once and cached.
class Lumps {
public:
    float At(int column, int columns, float fraction) {
        if (columns != cachedColumns) {
            cachedColumns = columns;
            heights.clear();
            for (int row = 0; row <= Rows; ++row)
                for (int i = 0; i < columns; ++i) {
                    // The modulo gives the last column the angle of the first, so the lumps meet
                    // at the seam.
                    const float angle = 2 * Base::Pi * float(i % (columns - 1)) / float(columns - 1);
                    const float y = float(row) / Rows;
                    heights.push_back(PerlinNoise3D::Noise(std::cos(angle) + 3, 4 * y + 3, std::sin(angle) + 3));
                }
        }
        // Rings of the rim lie above the height of the shape, so the fraction can exceed 1 and the
        // row has to be clamped.
        const int row = std::clamp(Base::Round(fraction * Rows), 0, Rows);
        return heights[std::size_t(row * columns + column)];
    }

private:
    static constexpr int Rows = 160;
    int cachedColumns = 0;
    std::vector<float> heights;
};

} // namespace

std::vector<std::vector<CylinderConstructorVariant::Ring>>
CylinderConstructorVariant::BuildProfile(const TurningObjectParameters& shape) const {
    const int rows = shape.Rows();
    const bool isSolid = meshType == MeshType::Turning;
    const float wall = isSolid ? 0 : settings.potWallWidth, top = shape.Height();
    const auto radius = [&](int row) { return shape.Contour()[std::size_t(row)]; };
    const auto roughness = [&](int row) { return shape.Unevenness()[std::size_t(row)]; };
    const auto halfWallAt = [&](int row) { return HalfWallThickness(wall, roughness(row)); };

    std::vector<Ring> side;
    for (int row = 1; row <= rows; ++row) {
        const float fraction = float(row - 1) / float(rows - 1);
        // Darkens the foot: 0.55 at the bottom, and full light from 9% of the height upwards.
        const float nearFoot = std::min(1.0f, 0.55f + fraction * 5);
        side.push_back({radius(row) + halfWallAt(row), shape.HeightOfRow(row),
                        Base::Mix(Yuv, UVYTopPointOfOuterCylinder, fraction), roughness(row), nearFoot});
    }
    // A copy, because adding rings to `side` can move its elements.
    const Ring foot = side.front();
    if (isSolid && settings.generateMeshForWoodTurningOldWay) {
        // A single part gives the wood smooth normals across its ends, too; the parts below keep
        // those edges sharp.
        side.insert(side.begin(), {0, 0, foot.v, 0, 0.4f});
        side.push_back({0, top, side.back().v, 0, 1});
        return {side};
    }
    if (isSolid)
        return {{{0, 0, 1, 0, 0.4f}, {foot.radius, 0, 1, foot.roughness, 0.4f}},
                side,
                {{radius(rows), top, 0.7f, 0, 1}, {0, top, 1, 0, 1}}};

    const bool isInnerWallPainted = settings.drawingOnInnerSurfacePottery;
    const int steps = std::max(settings.potChamferPrecission, 1);
    const float roundedSides = UVYHeightOfRoundedSides(halfWallAt(rows), top);
    for (int i = 1; i <= steps; ++i) {
        // Leaves out 0 and 180 degrees, where the walls have their own rings. Three steps give 45,
        // 90 and 135 degrees.
        const float angle = Base::Pi * float(i) / float(steps + 1);
        const Base::Vector2 out(std::cos(angle), std::sin(angle));
        // If the inner wall shows the paint, too, v has to return to its value at the top of the outer wall.
        const float v = isInnerWallPainted ? UVYTopPointOfOuterCylinder + roundedSides * out.y
                                           : Base::Mix(UVYTopPointOfOuterCylinder, UVYTopPointOfInnerCylinder,
                                                       float(i) / float(steps));
        side.push_back(
            {radius(rows) + halfWallAt(rows) * out.x, top + halfWallAt(rows) * out.y, v, roughness(rows), 1, out});
    }
    if (shadowMesh) return {side};

    const bool hasFloor = meshType != MeshType::Plafond;
    // The floor is as thick as two wall widths, but takes at most half of a low piece.
    const float floor = hasFloor ? std::min(2 * wall, top / 2) : 0;
    const float bottomV = isInnerWallPainted ? 0.05f : 0.95f;
    for (int row = rows; row >= 1; --row) {
        // Rings below the floor are lifted onto it, so the number of rings doesn't depend on the
        // floor.
        const float fraction = float(row - 1) / float(rows - 1), y = std::max(shape.HeightOfRow(row), floor);
        const float light = 0.12f + 0.88f * std::pow(fraction, 1.6f);
        const float v =
            Base::Mix(bottomV, isInnerWallPainted ? UVYTopPointOfOuterCylinder : UVYTopPointOfInnerCylinder, fraction);
        // A thick wall around a narrow piece would otherwise put the inner wall beyond the axis.
        side.push_back({std::max(radius(row) - halfWallAt(row), 0.001f), y, v, roughness(row), light, {-1, 0}});
    }
    // Without a floor, a flat ring joins the inner wall to the foot and closes the underside of
    // the wall.
    if (!hasFloor) return {side, {side.back(), foot}};
    return {side,
            {{side.back().radius, floor, bottomV, 0, 0.12f}, {0, floor, isInnerWallPainted ? 0.0f : 1.0f, 0, 0.12f}}};
}

void LogCylinder(std::chrono::steady_clock::time_point start) {
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
    // A tick is a ten-millionth of a second: 0.002 s is logged as 2 ms and 20000 ticks.
    Engine::Log::Message(Base::Format("CYLINDER CREATED IN {0} ms and {1} ticks", seconds.count() * 1000,
                                      static_cast<std::int64_t>(seconds.count() * 1e7)));
}

void CylinderConstructorVariant::Generate(const TurningObjectParameters& shape, Engine::Mesh& mesh) const {
    const auto start = std::chrono::steady_clock::now();
    const int columns = std::max(settings.potRadialPrecission, 3) + 1; // the last column closes the circle
    std::vector<Vector3> directions;
    for (int i = 0; i < columns; ++i) {
        const float angle = 2 * Base::Pi * float(i % (columns - 1)) / float(columns - 1);
        directions.emplace_back(std::cos(angle), 0, std::sin(angle));
    }
    static Lumps lumps; // cache; the same for all pieces
    const auto lump = [&](const Ring& ring, int column) {
        if (ring.roughness <= 0 || meshType == MeshType::Turning) return 0.0f; // rough wood is still round
        // Large lumps would make the narrow tip of cold glass look torn.
        const float size = std::min(settings.potStartingUnevenness, ring.radius / 8);
        return lumps.At(column, columns, ring.y / shape.Height()) * size * ring.roughness;
    };

    Engine::MeshBuilder builder(mesh);
    for (const auto& part : BuildProfile(shape)) {
        const int rings = static_cast<int>(part.size());
        builder.AddNet(columns, rings, [&](int column, int ring) -> Engine::Mesh::Vertex {
            const Ring& r = part[std::size_t(ring)];
            // Lumps move the point along the normal of the ring. Points on the axis stay put, as a
            // different lump for each column would tear the centre open.
            const Base::Vector2 point = Base::Vector2(r.radius, r.y) + r.out * (r.radius > 0 ? lump(r, column) : 0);
            // A deep dent must not push the point through the axis to the other side.
            return {directions[std::size_t(column)] * std::max(point.x, 0.0f) + Vector3::Up * point.y,
                    {},
                    {float(column) / float(columns - 1), r.v},
                    {r.roughness, r.light, r.y / shape.Height(), 1}};
        });
        builder.ComputeNormals(columns, rings, true);
    }
    if (needLogOutput) LogCylinder(start);
}

} // namespace QuonMinigames::Potter
