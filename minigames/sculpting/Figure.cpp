/*
 * Describes a figure as a signed distance, negative inside, that is blended from simple masses in
 * their order. Loaded() prepares bounds for each mass and must run again after the masses change,
 * since the prepared entries point at them and the built mesh is kept. Hit(), Normal() and
 * LightAt() work by asking for the distance at chosen points. Surface() turns the same distance
 * into triangles once, and Painted() derives a copy with the light worked into the colours.
 */
#include "minigames/sculpting/Figure.h"

#include "engine/drawing/Mesh.h"

#include <algorithm>
#include <array>

namespace QuonMinigames::DigIt {

using Base::Vector2;
using Base::Vector3;

namespace {

Vector3 Over(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }

// Estimates the distance to an ellipsoid with the radii in size; it is exact on the axes. For
// radii 2, 1, 1 and the point (4, 0, 0), inside is 2 and steep is 1, which gives 2. At the centre
// steep is 0, so the smallest radius is used.
float ToBall(Vector3 p, Vector3 size) {
    const float inside = Over(p, size).Length(), steep = Over(Over(p, size), size).Length();
    return steep > 0 ? inside * (inside - 1) / steep : -std::min({size.x, size.y, size.z});
}

float ToBone(Vector3 p, Vector3 way, float thick, float thin) {
    // Here length is the square of the bone's length. The terms below stay squared and scaled by
    // it, so a root is taken only in the branch that returns.
    const float length = Base::Dot(way, way), taper = thick - thin, slant = length - taper * taper;
    if (slant <= 0) return std::min(p.Length() - thick, (p - way).Length() - thin); // one end is inside the other
    const float along = Base::Dot(p, way), beyond = along - length;
    const Vector3 across = p * length - way * along;
    const float x = Base::Dot(across, across), y = along * along * length, z = beyond * beyond * length;
    const float k = std::copysign(taper * taper * x, taper);
    // The nearest part is the ball at the thin end, the ball at the thick end or the slanted side
    // between them. The copied signs let the comparisons work on squares and also when the second
    // end is the thicker one.
    if (std::copysign(slant * z, beyond) > k) return std::sqrt(x + z) / length - thin;
    if (std::copysign(slant * y, along) < k) return std::sqrt(x + y) / length - thick;
    return (std::sqrt(x * slant / length) + along * taper) / length - thick;
}

float ToForm(const Mass& mass, Vector3 p) {
    const float around = std::hypot(p.x, p.z);
    switch (mass.form) {
    case Mass::Form::Ball: return ToBall(p, mass.size);
    case Mass::Form::Bone: return ToBone(p, mass.end - mass.position, mass.size.x, mass.size.y);
    case Mass::Form::Ring: return std::hypot(around - mass.size.x, p.y) - mass.size.y;
    case Mass::Form::Drum: {
        // The edge is rounded inwards, so the drum keeps its radius size.x and half height size.y.
        // With 1 and 0.4 the edge is 0.2, and the middle of the top still has distance 0.
        const float edge = std::min(mass.size.y, mass.size.x) * 0.5f;
        const Vector2 out(around - mass.size.x + edge, std::abs(p.y) - mass.size.y + edge);
        return std::min(std::max(out.x, out.y), 0.0f) + Vector2(std::max(out.x, 0.0f), std::max(out.y, 0.0f)).Length() -
               edge;
    }
    }
    return 0;
}

} // namespace

void Mass::Describe(Base::Fields& f) {
    f("form", form)("position", position)("end", end)("size", size)("rotation", rotation)("blend", blend);
    f("isMirrored", isMirrored)("isCut", isCut)("color", color);
}

void Figure::Loaded() {
    placed.clear();
    surface.reset();
    for (const Mass& mass : masses) {
        Placed place{&mass, mass.position, std::max({mass.size.x, mass.size.y, mass.size.z}), {}};
        if (mass.form == Mass::Form::Bone) {
            place.middle = (mass.position + mass.end) / 2;
            // The farthest a bone reaches from its middle: ends of 1 and 0.5 that are 4 apart give
            // 1 + 2 = 3.
            place.reach = std::max(mass.size.x, mass.size.y) + (mass.end - mass.position).Length() / 2;
        } else {
            place.back = Base::Quaternion::Euler(mass.rotation).Inverse();
            // ToBall() can return less than the true distance. Scaled by the smallest radius over
            // the largest, the bound in At() stays below its result, so no ball is skipped too
            // early.
            if (mass.form == Mass::Form::Ball)
                place.sure = std::min({mass.size.x, mass.size.y, mass.size.z}) / place.reach;
            else
                place.reach = mass.size.x + mass.size.y;
        }
        placed.push_back(place);
    }
}

Figure::Sample Figure::At(Vector3 point) const {
    // Without any mass near, a point counts as far outside and white.
    Sample found{1000, Base::Color::White};
    for (const Placed& place : placed) {
        const Mass& mass = *place.mass;
        // A point on the other side of the plane x = 0 is reflected, so one mass serves both
        // sides.
        const Vector3 p = mass.isMirrored && point.x * place.middle.x < 0 ? Vector3(-point.x, point.y, point.z) : point;
        const float least = place.sure * ((p - place.middle).Length() - place.reach);
        // Beyond the blend width the share below would be 0, so the costly ToForm() can be skipped
        // without changing the result.
        if (mass.isCut ? least > mass.blend - found.distance : least > found.distance + mass.blend) continue;
        const float distance = ToForm(mass, place.back * (p - mass.position));
        if (mass.isCut) {
            // Cuts only what earlier masses have built. A point 0.1 below the surface and 0.3
            // inside the cut, with a blend of 0.2, gets share 1 and distance 0.3: it is now
            // outside.
            const float share = Base::Clamp01(0.5f - 0.5f * (found.distance + distance) / mass.blend);
            found.distance = Base::Mix(found.distance, -distance, share) + mass.blend * share * (1 - share);
            found.color = Base::Mix(found.color, mass.color, share);
        } else {
            // Where both surfaces are equally near, the joint swells: distances of 0.1 and 0.1
            // with a blend of 0.2 give 0.1 - 0.2 * 0.25 = 0.05.
            const float share = Base::Clamp01(0.5f + 0.5f * (found.distance - distance) / mass.blend);
            found.distance = Base::Mix(found.distance, distance, share) - mass.blend * share * (1 - share);
            found.color = Base::Mix(found.color, mass.color, share);
        }
    }
    return found;
}

float Figure::Distance(Vector3 point) const { return At(point).distance; }

Vector3 Figure::Normal(Vector3 point) const {
    constexpr float step = 0.004f;
    Vector3 normal;
    // The corners of a tetrahedron tell as much as three pairs.
    for (const Vector3 way : {Vector3(1, -1, -1), Vector3(-1, -1, 1), Vector3(-1, 1, -1), Vector3(1, 1, 1)})
        normal += way * Distance(point + way * step);
    return normal.Normalized();
}

std::optional<Vector3> Figure::Hit(const Engine::Ray& ray) const {
    constexpr float furthest = 30;
    float way = 0;
    for (int i = 0; i < 160 && way < furthest; ++i) {
        const float distance = Distance(ray.At(way));
        if (distance < 0.002f) return ray.At(way);
        // Goes less than the full distance because blends and balls only estimate it, and a full
        // step could pass through a thin part.
        way += distance * 0.85f;
    }
    return std::nullopt;
}

float Figure::LightAt(Vector3 point, Vector3 normal) const {
    float hidden = 0;
    for (int i = 1; i <= 4; ++i) {
        const float away = 0.045f * float(i);
        // In the open the distance equals away and nothing is hidden. The four shares, 1/2 to 1/5,
        // add up to more than 1, so the clamp sets the darkest light to 0.38.
        hidden += std::max(away - Distance(point + normal * away), 0.0f) / away / float(i + 1);
    }
    return 1 - 0.62f * Base::Clamp01(hidden);
}

const Engine::Mesh& Figure::Surface() const {
    if (surface) return *surface;
    surface = std::make_shared<Engine::Mesh>();
    if (placed.empty()) return *surface;

    Vector3 low(1000, 1000, 1000), high = -low;
    for (const Placed& place : placed)
        for (const float side : {1.0f, place.mass->isMirrored ? -1.0f : 1.0f}) {
            const Vector3 middle(place.middle.x * side, place.middle.y, place.middle.z);
            // A cut adds no matter, so it needs no room beyond its middle.
            const float reach = place.mass->isCut ? 0 : place.reach + place.mass->blend;
            low = {std::min(low.x, middle.x - reach), std::min(low.y, middle.y - reach),
                   std::min(low.z, middle.z - reach)};
            high = {std::max(high.x, middle.x + reach), std::max(high.y, middle.y + reach),
                    std::max(high.z, middle.z + reach)};
        }

    // The distance at every point of a lattice; where it is large, it is the same for a whole block.
    constexpr int block = 4;
    // Rounds to whole blocks with room to spare, so the block loops below stay within the field: a
    // length of 10 steps gives (2 + 2) * 4 = 16 points.
    const auto points = [&](float length) { return (static_cast<int>(length / fineness) / block + 2) * block; };
    const int nx = points(high.x - low.x), ny = points(high.y - low.y), nz = points(high.z - low.z);
    const auto index = [&](int x, int y, int z) { return std::size_t((z * ny + y) * nx + x); };
    const auto place = [&](int x, int y, int z) { return low + Vector3(float(x), float(y), float(z)) * fineness; };
    std::vector<float> field(std::size_t(nx * ny * nz));
    for (int z = 0; z < nz; z += block)
        for (int y = 0; y < ny; y += block)
            for (int x = 0; x < nx; x += block) {
                constexpr float half = (block - 1) / 2.0f;
                const float middle = Distance(place(x, y, z) + Vector3(half, half, half) * fineness);
                // The outermost points are about 2.6 steps from the block's middle, well below
                // this limit of 6.4, so the whole block lies on one side. One value is enough
                // because only the sign of the field is read later.
                const bool isFar = std::abs(middle) > fineness * block * 1.6f;
                for (int i = 0; i < block * block * block; ++i) {
                    const int px = x + i % block, py = y + i / block % block, pz = z + i / (block * block);
                    field[index(px, py, pz)] = isFar ? middle : Distance(place(px, py, pz));
                }
            }

    // One corner in every cell that the surface runs through, and a face across every edge that it cuts.
    constexpr std::uint32_t none = ~0u;
    std::vector<std::uint32_t> cells(field.size(), none);
    auto& corners = surface->ChangeCorners();
    auto& triangles = surface->ChangeTriangles();
    for (int z = 0; z + 1 < nz; ++z)
        for (int y = 0; y + 1 < ny; ++y)
            for (int x = 0; x + 1 < nx; ++x) {
                int inside = 0;
                // The bits of i choose the corner of the cell: bit 0 along x, bit 1 along y, bit 2
                // along z. With 0 or 8 corners inside, the surface doesn't cross the cell.
                for (int i = 0; i < 8; ++i) inside += field[index(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2))] < 0;
                if (inside == 0 || inside == 8) continue;
                Vector3 point = place(x, y, z) + Vector3(0.5f, 0.5f, 0.5f) * fineness, normal;
                for (int i = 0; i < 3; ++i) {
                    normal = Normal(point);
                    // Moves the corner from the cell's middle onto the surface; the clamp limits
                    // each of the three moves to one step of the lattice.
                    point -= normal * std::clamp(Distance(point), -fineness, fineness);
                }
                cells[index(x, y, z)] = static_cast<std::uint32_t>(corners.size());
                // The alpha holds the light, not an opacity; Painted() relies on this.
                corners.push_back({point, normal, {}, At(point).color.WithAlpha(LightAt(point, normal))});
            }
    for (int z = 1; z + 1 < nz; ++z)
        for (int y = 1; y + 1 < ny; ++y)
            for (int x = 1; x + 1 < nx; ++x) {
                const bool here = field[index(x, y, z)] < 0;
                // For each axis: the other end of the edge, then the four cells around that edge.
                // The loops start at 1 because these cells reach back by one.
                const std::array<std::array<std::size_t, 5>, 3> edges = {{
                    {index(x + 1, y, z), index(x, y - 1, z - 1), index(x, y, z - 1), index(x, y - 1, z),
                     index(x, y, z)},
                    {index(x, y + 1, z), index(x - 1, y, z - 1), index(x, y, z - 1), index(x - 1, y, z),
                     index(x, y, z)},
                    {index(x, y, z + 1), index(x - 1, y - 1, z), index(x, y - 1, z), index(x - 1, y, z),
                     index(x, y, z)},
                }};
                for (const auto& [end, a, b, c, d] : edges) {
                    if ((field[end] < 0) == here) continue;
                    // Two triangles that share the diagonal from b to c.
                    const std::array around = {cells[a], cells[b], cells[c], cells[b], cells[d], cells[c]};
                    if (std::ranges::find(around, none) == around.end())
                        triangles.insert(triangles.end(), around.begin(), around.end());
                }
            }
    return *surface;
}

std::shared_ptr<Engine::Mesh> Figure::Painted() const {
    auto painted = std::make_shared<Engine::Mesh>();
    painted->ChangeTriangles() = Surface().Triangles();
    painted->ChangeCorners() = Surface().Corners();
    for (auto& corner : painted->ChangeCorners()) {
        const float light = corner.color.a;
        // Works on the copy, so the kept surface still has its light in the alpha and can be
        // painted again.
        corner.color = Base::Color{corner.color.r * light, corner.color.g * light, corner.color.b * light, 1};
    }
    return painted;
}

} // namespace QuonMinigames::DigIt
