/*
 * Builds a mesh from simple masses that melt into each other. Loaded prepares the masses, and At
 * blends their distances and colours into one field, negative inside, on which normals, light and
 * bounds rest. MakeSurface samples this field on a Lattice, puts a corner into each cell that the
 * surface cuts, moves it onto the surface and joins neighbours by triangles. The mesh is made
 * once, in the background, and kept until Loaded runs again, which it must after any change to the
 * masses.
 */
#include "minigames/framework/rendering/Figure.h"

#include "base/Parallel.h"
#include "minigames/framework/MadeAhead.h"

#include <algorithm>
#include <array>

namespace QuonMinigames {

using Base::Vector2;
using Base::Vector3;

namespace {

Vector3 Divide(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }

// Exact for a sphere: with radius 2 and a point 4 from the middle, 2 * (2 - 1) / 1 = 2. For
// unequal radii it is an approximation. In the very middle the division isn't possible, so the
// smallest radius is returned as depth.
float DistanceToBall(Vector3 p, Vector3 size) {
    const float inside = Divide(p, size).Length(), steep = Divide(Divide(p, size), size).Length();
    return steep > 0 ? inside * (inside - 1) / steep : -std::min({size.x, size.y, size.z});
}

// Distance to two balls and the cone that touches both. Lengths stay multiplied by the squared
// length of the axis until the nearest part is known, which saves roots. With an axis 4 long, both
// radii 1 and a point 3 beside its middle, the last line gives 48 / 16 - 1 = 2.
float DistanceToBone(Vector3 p, Vector3 axis, float startRadius, float endRadius) {
    const float squaredLength = Base::Dot(axis, axis), taper = startRadius - endRadius,
                slant = squaredLength - taper * taper;
    // Also catches an axis of length 0, by which the formulas below would divide.
    if (slant <= 0)
        return std::min(p.Length() - startRadius, (p - axis).Length() - endRadius); // one end is inside the other
    const float along = Base::Dot(p, axis), beyond = along - squaredLength;
    const Vector3 across = p * squaredLength - axis * along;
    const float x = Base::Dot(across, across), y = along * along * squaredLength, z = beyond * beyond * squaredLength;
    const float k = std::copysign(taper * taper * x, taper);
    // Beyond the end the nearest part is the end ball, before the start it is the start ball,
    // otherwise the slanted side. `k` shifts both limits when the radii differ.
    if (std::copysign(slant * z, beyond) > k) return std::sqrt(x + z) / squaredLength - endRadius;
    if (std::copysign(slant * y, along) < k) return std::sqrt(x + y) / squaredLength - startRadius;
    return (std::sqrt(x * slant / squaredLength) + along * taper) / squaredLength - startRadius;
}

float DistanceToMass(const Mass& mass, Vector3 p) {
    const float distanceFromAxis = std::hypot(p.x, p.z);
    switch (mass.form) {
    case Mass::Form::Ball: return DistanceToBall(p, mass.size);
    case Mass::Form::Bone: return DistanceToBone(p, mass.end - mass.position, mass.size.x, mass.size.y);
    case Mass::Form::Ring: return std::hypot(distanceFromAxis - mass.size.x, p.y) - mass.size.y;
    case Mass::Form::Drum: {
        // The edges are rounded by half of the smaller measure. The drum is first made smaller by
        // this amount and then grown by it again, so it keeps its radius size.x and half height
        // size.y.
        const float rounding = std::min(mass.size.y, mass.size.x) * 0.5f;
        const Vector2 outside(distanceFromAxis - mass.size.x + rounding, std::abs(p.y) - mass.size.y + rounding);
        return std::min(std::max(outside.x, outside.y), 0.0f) +
               Vector2(std::max(outside.x, 0.0f), std::max(outside.y, 0.0f)).Length() - rounding;
    }
    }
    return 0;
}

/// Grid of points around a figure, each of which is inside the figure or not. The cell of a point lies between that
/// point and the next ones in each direction.
class Lattice {
public:
    Lattice(const Figure& figure, const Engine::Mesh::Bounds& bounds)
        : origin(bounds.min), cellSize(figure.fineness), nx(PointCount(bounds.max.x - origin.x)),
          ny(PointCount(bounds.max.y - origin.y)), nz(PointCount(bounds.max.z - origin.z)),
          inside(std::size_t(nx * ny * nz)) {
        // Each task fills its own four layers of points, so no two threads write to the same
        // element.
        Base::InParallel(std::size_t(nz / Block), [&](std::size_t layer) {
            for (int y = 0; y < ny; y += Block)
                for (int x = 0; x < nx; x += Block) FillBlock(figure, x, y, int(layer) * Block);
        });
    }

    std::size_t Count() const { return inside.size(); }
    std::size_t Index(int x, int y, int z) const { return std::size_t((z * ny + y) * nx + x); }
    Vector3 MiddleOfCell(int x, int y, int z) const {
        return PositionOf(x, y, z) + Vector3(0.5f, 0.5f, 0.5f) * cellSize;
    }
    bool IsInside(std::size_t index) const { return inside[index]; }
    /// Whether the surface runs through this cell.
    bool IsCut(int x, int y, int z) const {
        int count = 0;
        // The three bits of `i` choose the corner: 5 is the next point in x and z, but not in y.
        for (int i = 0; i < 8; ++i) count += inside[Index(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2))];
        return count != 0 && count != 8;
    }
    /// Calls `visit` for all cells from this index on, in each direction.
    void VisitCells(int first, const auto& visit) const {
        // Stops one point early, because a cell needs the next point in each direction.
        for (int z = first; z + 1 < nz; ++z)
            for (int y = first; y + 1 < ny; ++y)
                for (int x = first; x + 1 < nx; ++x) visit(x, y, z);
    }

private:
    static constexpr int Block = 4;

    // Always a multiple of Block, so that FillBlock never leaves the grid, with room to spare
    // behind the bounds. A length of 3 with cells of 0.25 gives (12 / 4 + 2) * 4 = 20 points,
    // which reach 4.75.
    int PointCount(float length) const { return (static_cast<int>(length / cellSize) / Block + 2) * Block; }
    Vector3 PositionOf(int x, int y, int z) const { return origin + Vector3(float(x), float(y), float(z)) * cellSize; }

    /// Fills a block of 4 x 4 x 4 points. If its middle is far from the surface, all points are on the same side as the
    /// middle.
    void FillBlock(const Figure& figure, int x, int y, int z) {
        constexpr float half = (Block - 1) / 2.0f;
        const float middleDistance = figure.Distance(PositionOf(x, y, z) + Vector3(half, half, half) * cellSize);
        // The farthest point of a block is about 2.6 cells from its middle, while the limit is 6.4
        // cells. The reserve is needed because the blended field only approximates the real
        // distance.
        const bool isFar = std::abs(middleDistance) > cellSize * Block * 1.6f;
        for (int i = 0; i < Block * Block * Block; ++i) {
            const int px = x + i % Block, py = y + i / Block % Block, pz = z + i / (Block * Block);
            inside[Index(px, py, pz)] = (isFar ? middleDistance : figure.Distance(PositionOf(px, py, pz))) < 0;
        }
    }

    // The order of these members matters: PointCount uses cellSize, and the size of `inside` needs
    // all three counts.
    const Vector3 origin;
    const float cellSize;
    const int nx, ny, nz;
    // Not vector<bool>, whose packed bits can't be written by several threads at once.
    std::vector<char> inside;
};

constexpr std::uint32_t NoCorner = ~0u;

/// Adds two triangles for each edge of the grid that the surface cuts, between the corners of the four cells around it.
void AddFaces(const Lattice& lattice, const std::vector<std::uint32_t>& cornerOfCell,
              std::vector<std::uint32_t>& triangles) {
    // Starts at 1 because the cells before the point are needed too. Each point handles the three
    // edges that lead from it to the next points, so every edge is seen once.
    lattice.VisitCells(1, [&](int x, int y, int z) {
        const std::size_t start = lattice.Index(x, y, z);
        const std::array<std::array<std::size_t, 4>, 3> edges = {{
            {lattice.Index(x + 1, y, z), lattice.Index(x, y - 1, z - 1), lattice.Index(x, y, z - 1),
             lattice.Index(x, y - 1, z)},
            {lattice.Index(x, y + 1, z), lattice.Index(x - 1, y, z - 1), lattice.Index(x, y, z - 1),
             lattice.Index(x - 1, y, z)},
            {lattice.Index(x, y, z + 1), lattice.Index(x - 1, y - 1, z), lattice.Index(x, y - 1, z),
             lattice.Index(x - 1, y, z)},
        }};
        for (const auto& [end, a, b, c] : edges) {
            if (lattice.IsInside(end) == lattice.IsInside(start)) continue;
            // The two triangles share the diagonal from `b` to `c`. The cell of the start point
            // itself is the fourth one around each edge.
            const std::array corners = {cornerOfCell[a], cornerOfCell[b],     cornerOfCell[c],
                                        cornerOfCell[b], cornerOfCell[start], cornerOfCell[c]};
            if (std::ranges::find(corners, NoCorner) == corners.end())
                triangles.insert(triangles.end(), corners.begin(), corners.end());
        }
    });
}

} // namespace

void Mass::Describe(Base::Fields& f) {
    FIELDS(f, form, position, end, size, rotation, blend, isMirrored, isCut, color);
}

void Figure::Loaded() {
    surface = {}; // first: waits for the thread that may still use the masses
    placedMasses.clear();
    for (const Mass& mass : masses) {
        // Keeps a pointer into `masses`, which is invalid once that list has moved its elements.
        PlacedMass placedMass{&mass, mass.position, std::max({mass.size.x, mass.size.y, mass.size.z}), {}};
        if (mass.form == Mass::Form::Bone) {
            placedMass.middle = (mass.position + mass.end) / 2;
            placedMass.reach = std::max(mass.size.x, mass.size.y) + (mass.end - mass.position).Length() / 2;
        } else {
            // Turning the point back is simpler than turning the mass: the distance formulas only
            // know upright shapes around the origin.
            placedMass.inverseRotation = Base::Quaternion::Euler(mass.rotation).Inverse();
            if (mass.form == Mass::Form::Ball)
                placedMass.minDistanceFactor = std::min({mass.size.x, mass.size.y, mass.size.z}) / placedMass.reach;
            else
                placedMass.reach = mass.size.x + mass.size.y;
        }
        placedMasses.push_back(placedMass);
    }
}

// The masses apply in their order: a cut removes only from those before it, and later ones can
// fill it again.
Figure::Sample Figure::At(Vector3 point) const {
    Sample result{1000, Base::Color::White};
    for (const PlacedMass& placedMass : placedMasses) {
        const Mass& mass = *placedMass.mass;
        // For a mirrored mass, a point on the other side of x = 0 is moved to the side of the
        // mass, which then counts for both.
        const Vector3 p =
            mass.isMirrored && point.x * placedMass.middle.x < 0 ? Vector3(-point.x, point.y, point.z) : point;
        const float minDistance = placedMass.minDistanceFactor * ((p - placedMass.middle).Length() - placedMass.reach);
        // Skips masses whose weight would be 0 anyway, without working out their exact distance.
        // With a distance of 0.5 so far and a blend of 0.1, anything at least 0.7 away changes
        // nothing.
        if (mass.isCut ? minDistance > mass.blend - result.distance : minDistance > result.distance + mass.blend)
            continue;
        const float distance = DistanceToMass(mass, placedMass.inverseRotation * (p - mass.position));
        const float sign = mass.isCut ? -1.0f : 1.0f; // cutting is adding to what is outside
        // Where both distances are 0.1 and the blend is 0.2, the weight is 0.5 and the result 0.1
        // - 0.2 * 0.25 = 0.05: the joint swells a little. `blend` is a divisor and has to be above
        // zero.
        const float weight = Base::Clamp01(0.5f + 0.5f * (sign * result.distance - distance) / mass.blend);
        result.distance =
            Base::Mix(result.distance, sign * distance, weight) - sign * mass.blend * weight * (1 - weight);
        result.color = Base::Mix(result.color, mass.color, weight);
    }
    return result;
}

float Figure::Distance(Vector3 point) const { return At(point).distance; }

Vector3 Figure::Normal(Vector3 point) const {
    // The four directions below add up to zero, so the distance at the point itself cancels out
    // and only the slope remains.
    constexpr float step = 0.004f;
    Vector3 normal;
    // Four points around it suffice for the gradient; pairs along the axes would need six.
    for (const Vector3 direction : {Vector3(1, -1, -1), Vector3(-1, -1, 1), Vector3(-1, 1, -1), Vector3(1, 1, 1)})
        normal += direction * Distance(point + direction * step);
    return normal.Normalized();
}

float Figure::LightAt(Vector3 point, Vector3 normal) const {
    float occlusion = 0;
    for (int i = 1; i <= 4; ++i) {
        const float distance = 0.045f * float(i);
        // In the open, the distance grows as fast as the step along the normal and nothing is
        // added. Near other parts it stays smaller. Closer steps weigh more, from 1/2 down to 1/5,
        // and the darkest result is 1 - 0.62 = 0.38.
        occlusion += std::max(distance - Distance(point + normal * distance), 0.0f) / distance / float(i + 1);
    }
    return 1 - 0.62f * Base::Clamp01(occlusion);
}

Engine::Mesh::Bounds Figure::Bounds() const {
    // Without masses the box stays inside out; MakeSurface returns before it asks for one.
    Vector3 low(1000, 1000, 1000), high = -low;
    for (const PlacedMass& placedMass : placedMasses)
        for (const float side : {1.0f, placedMass.mass->isMirrored ? -1.0f : 1.0f}) {
            const Vector3 middle(placedMass.middle.x * side, placedMass.middle.y, placedMass.middle.z);
            // A cut can't add anything outside, so only its middle counts. Other masses need their
            // blend as well, since joints swell outwards.
            const float reach = placedMass.mass->isCut ? 0 : placedMass.reach + placedMass.mass->blend;
            low = {std::min(low.x, middle.x - reach), std::min(low.y, middle.y - reach),
                   std::min(low.z, middle.z - reach)};
            high = {std::max(high.x, middle.x + reach), std::max(high.y, middle.y + reach),
                    std::max(high.z, middle.z + reach)};
        }
    return {low, high};
}

Engine::Mesh::Vertex Figure::CornerNear(Vector3 point) const {
    Vector3 normal;
    // One step wouldn't be enough, because the distance is approximate. No step is longer than one
    // cell, so that a corner stays near its own cell. The light goes into the alpha of the colour.
    for (int i = 0; i < 3; ++i) {
        normal = Normal(point);
        point -= normal * std::clamp(Distance(point), -fineness, fineness);
    }
    return {point, normal, {}, At(point).color.WithAlpha(LightAt(point, normal))};
}

void Figure::BeginSurface() const {
    // The task uses this object and its masses from another thread, so neither may change before
    // it has finished.
    if (!surface.HasBegun()) surface = PrepareInBackground([this] { return MakeSurface(); });
}

const Engine::Mesh& Figure::Surface() const {
    BeginSurface();
    return surface.Get();
}

Engine::Mesh Figure::MakeSurface() const {
    Engine::Mesh mesh;
    if (placedMasses.empty()) return mesh;

    // One corner in every cell that the surface runs through, and faces between them.
    const Lattice lattice(*this, Bounds());
    std::vector<Vector3> middles;
    std::vector<std::uint32_t> cornerOfCell(lattice.Count(), NoCorner);
    lattice.VisitCells(0, [&](int x, int y, int z) {
        if (!lattice.IsCut(x, y, z)) return;
        // The number is taken before the middle is added, so it is the index of both the middle
        // and the later corner.
        cornerOfCell[lattice.Index(x, y, z)] = static_cast<std::uint32_t>(middles.size());
        middles.push_back(lattice.MiddleOfCell(x, y, z));
    });
    auto& corners = mesh.ChangeVertices();
    // The size is fixed before the parallel part, where each call writes only its own corner.
    corners.resize(middles.size());
    Base::InParallel(
        corners.size(), [&](std::size_t i) { corners[i] = CornerNear(middles[i]); }, 0, 256);
    AddFaces(lattice, cornerOfCell, mesh.ChangeTriangles());
    return mesh;
}

std::shared_ptr<Engine::Mesh> Figure::ShadedCopy() const {
    auto painted = std::make_shared<Engine::Mesh>();
    painted->ChangeTriangles() = Surface().Triangles();
    painted->ChangeVertices() = Surface().Vertices();
    // Works on a copy, so the kept surface still has its light in alpha. A red of 0.8 in light of
    // 0.5 becomes 0.4, and the copy is opaque.
    for (auto& corner : painted->ChangeVertices()) {
        const float light = corner.color.a;
        corner.color = Base::Color{corner.color.r * light, corner.color.g * light, corner.color.b * light, 1};
    }
    return painted;
}

} // namespace QuonMinigames
