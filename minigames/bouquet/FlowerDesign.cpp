#include "minigames/bouquet/FlowerDesign.h"

#include "engine/drawing/Mesh.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Color;
using Base::Vector3;

namespace {

constexpr float GoldenAngle = 137.508f;

Vector3 Around(float degrees) {
    return {std::sin(degrees * Base::DegreesToRadians), 0, std::cos(degrees * Base::DegreesToRadians)};
}
Color Darker(Color color, float light) { return {color.r * light, color.g * light, color.b * light, 1}; }

/// Adds corners and triangles to a mesh, or only moves the corners of one that was built before.
class Builder {
public:
    explicit Builder(Engine::Mesh& mesh)
        : corners(mesh.ChangeCorners()), triangles(mesh.Triangles().empty() ? &mesh.ChangeTriangles() : nullptr) {}

    void Add(Vector3 position, Vector3 normal, Color color) {
        if (next == corners.size()) corners.emplace_back();
        corners[next++] = {position, normal, {}, color};
    }
    /// Joins the last rows * columns corners.
    void Join(std::size_t rows, std::size_t columns) {
        if (!triangles) return;
        const std::size_t first = next - rows * columns;
        for (std::size_t row = 0; row + 1 < rows; ++row)
            for (std::size_t column = 0; column + 1 < columns; ++column) {
                const auto a = static_cast<std::uint32_t>(first + row * columns + column);
                const auto b = a + static_cast<std::uint32_t>(columns);
                for (const std::uint32_t corner : {a, a + 1, b, b, a + 1, b + 1}) triangles->push_back(corner);
            }
    }
    /// Faces of the last rows * columns corners, from their neighbours.
    void Light(std::size_t rows, std::size_t columns) {
        const std::size_t first = next - rows * columns;
        const auto at = [&](std::size_t row, std::size_t column) {
            return corners[first + std::min(row, rows - 1) * columns + std::min(column, columns - 1)].position;
        };
        for (std::size_t row = 0; row < rows; ++row)
            for (std::size_t column = 0; column < columns; ++column) {
                // The tip is one point: the row below tells its way across.
                const std::size_t wide = std::clamp<std::size_t>(row, 1, rows - 2);
                const Vector3 up = at(row + 1, column) - at(row > 0 ? row - 1 : 0, column);
                const Vector3 across = at(wide, column + 1) - at(wide, column > 0 ? column - 1 : 0);
                corners[first + row * columns + column].normal = Base::Cross(across, up).Normalized();
            }
    }

private:
    std::vector<Engine::Mesh::Corner>& corners;
    std::vector<std::uint32_t>* triangles;
    std::size_t next = 0;
};

struct Blade {
    Vector3 start;
    float turn, length, width, angle, curl, cup, point, ruffle;
    Color base, tip;
};

/// A petal or a leaf: it bends outwards on its way up, and is hollow across.
void AddBlade(Builder& builder, const Blade& blade) {
    constexpr std::size_t rows = 8, columns = 7;
    const Vector3 out = Around(blade.turn), side = Around(blade.turn + 90);
    Vector3 spine = blade.start;
    for (std::size_t row = 0; row < rows; ++row) {
        const float u = float(row) / (rows - 1);
        const float angle = (blade.angle + blade.curl * u) * Base::DegreesToRadians;
        const Vector3 way = out * std::sin(angle) + Vector3::Up * std::cos(angle);
        const Vector3 inwards = Vector3::Up * std::sin(angle) - out * std::cos(angle);
        if (row > 0) spine += way * (blade.length / (rows - 1));
        const float half = blade.width / 2 * std::pow(u + 0.02f, 0.6f) *
                           std::pow(std::max(1 - u * u * u, 0.0f), Base::Mix(0.4f, 1.1f, blade.point)) * 1.15f;
        for (std::size_t column = 0; column < columns; ++column) {
            const float v = 2 * float(column) / (columns - 1) - 1;
            const float wave = blade.ruffle * u * u * std::sin(v * 7 + blade.turn) * blade.width;
            const Vector3 place = spine + side * (v * half) + inwards * (blade.cup * v * v * half + wave);
            const float light = Base::Mix(0.8f, 1.06f, std::min(u * 1.6f, 1.0f)) * (0.93f + 0.07f * std::abs(v));
            builder.Add(place, {}, Darker(Base::Mix(blade.base, blade.tip, u), light));
        }
    }
    builder.Join(rows, columns);
    builder.Light(rows, columns);
}

void AddBall(Builder& builder, Vector3 middle, float radius, Color color) {
    constexpr std::size_t rows = 5, columns = 7;
    for (std::size_t row = 0; row < rows; ++row) {
        const float pitch = Base::Pi * float(row) / (rows - 1);
        for (std::size_t column = 0; column < columns; ++column) {
            const Vector3 way =
                Around(360 * float(column) / (columns - 1)) * std::sin(pitch) - Vector3::Up * std::cos(pitch);
            builder.Add(middle + way * radius, way, Darker(color, 0.94f + 0.1f * way.y));
        }
    }
    builder.Join(rows, columns);
}

void AddTube(Builder& builder, Vector3 from, Vector3 to, float thick, float thin, std::size_t rows, Color color) {
    constexpr std::size_t columns = 6;
    for (std::size_t row = 0; row < rows; ++row) {
        const float share = float(row) / float(rows - 1);
        for (std::size_t column = 0; column < columns; ++column) {
            const Vector3 way = Around(360 * float(column) / (columns - 1));
            builder.Add(Base::Mix(from, to, share) + way * Base::Mix(thick, thin, share), way, color);
        }
    }
    builder.Join(rows, columns);
}

} // namespace

void PetalRing::Describe(Base::Fields& f) {
    f("count", count)("length", length)("width", width)("radius", radius)("height", height)("closed", closed);
    f("open", open)("curl", curl)("cup", cup)("point", point)("ruffle", ruffle)("turn", turn)("base", base)("tip", tip);
}

void BeadSpiral::Describe(Base::Fields& f) {
    f("count", count)("size", size)("radiusFrom", radiusFrom)("radiusTo", radiusTo)("heightFrom", heightFrom);
    f("heightTo", heightTo)("hasStalks", hasStalks)("color", color);
}

void StemLeaf::Describe(Base::Fields& f) {
    f("at", at)("turn", turn)("length", length)("width", width)("angle", angle)("curl", curl)("base", base)("tip", tip);
}

void FlowerDesign::Describe(Base::Fields& f) {
    f("petals", petals)("beads", beads)("leaves", leaves)("stemThickness", stemThickness)("stemLength", stemLength);
    f("stemColor", stemColor)("pushForceMultiplier", pushForceMultiplier);
}

void FlowerDesign::BuildHead(Engine::Mesh& mesh, float openness) const {
    Builder builder(mesh);
    for (const PetalRing& ring : petals)
        for (int i = 0; i < ring.count; ++i) {
            const float turn = ring.turn + 360 * float(i) / float(ring.count);
            const float unlike = 4 * std::sin(float(i) * 2.4f + ring.turn); // no petal is quite like the other
            AddBlade(builder, {.start = Around(turn) * ring.radius + Vector3::Up * ring.height,
                               .turn = turn,
                               .length = ring.length * (1 + unlike * 0.012f),
                               .width = ring.width,
                               .angle = Base::Mix(ring.closed, ring.open + unlike, openness),
                               .curl = ring.curl * openness,
                               .cup = Base::Mix(1.0f, ring.cup, openness),
                               .point = ring.point,
                               .ruffle = ring.ruffle * openness,
                               .base = ring.base,
                               .tip = ring.tip});
        }
    for (const BeadSpiral& spiral : beads)
        for (int i = 0; i < spiral.count; ++i) {
            const float share = (float(i) + 0.5f) / float(spiral.count);
            const float radius = Base::Mix(spiral.radiusFrom, spiral.radiusTo, std::sqrt(share));
            const Vector3 axis = Vector3::Up * Base::Mix(spiral.heightFrom, spiral.heightTo, share);
            const Vector3 middle = axis + Around(GoldenAngle * float(i)) * radius;
            if (spiral.hasStalks)
                AddTube(builder, axis - Vector3::Up * (radius * 0.9f), middle, stemThickness * 0.45f,
                        stemThickness * 0.35f, 2, stemColor);
            AddBall(builder, middle, spiral.size * (0.9f + 0.2f * std::abs(std::sin(float(i) * 1.7f))),
                    Darker(spiral.color, 0.95f + 0.05f * std::sin(float(i) * 2.9f)));
        }
}

void FlowerDesign::BuildStem(Engine::Mesh& mesh, float from, float to) const {
    Builder builder(mesh);
    AddTube(builder, Vector3::Up * from, Vector3::Up * to, stemThickness, stemThickness * 0.85f, 12, stemColor);
    for (const StemLeaf& leaf : leaves)
        AddBlade(builder, {.start = Vector3::Up * (to * leaf.at),
                           .turn = leaf.turn,
                           .length = leaf.length,
                           .width = leaf.width,
                           .angle = leaf.angle,
                           .curl = leaf.curl,
                           .cup = 0.5f,
                           .point = 0.8f,
                           .ruffle = 0,
                           .base = leaf.base,
                           .tip = leaf.tip});
}

} // namespace QuonMinigames::Florist
