/*
 * Turns the numbers of a design into meshes. Petals and leaves are curved nets, beads are balls,
 * and the stem and the stalks of beads are tubes; a little shading is baked into the colors of
 * blades and balls. BuildHead() places rings and spirals around the upright axis, BuildStem() a
 * tube with leaves along it. Openness changes only the shape, not the number of corners, so an
 * opening head can keep its triangles.
 */
#include "minigames/bouquet/FlowerDesign.h"

#include "engine/drawing/MeshBuilder.h"
#include "engine/motion/Clip.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Color;
using Base::Vector3;
using Engine::MeshBuilder;

namespace {

// Turning each bead by this angle keeps them from lining up in spokes: they stand at 0, 137.5, 275
// and 52.5 degrees, and so on.
constexpr float GoldenAngle = 137.508f;

/// Resolution of a part's mesh.
struct Resolution {
    int columns, rows;
};
// Indexed by detail: a blade has 56 corners at detail 0 and 12 at detail 2. Columns and rows must
// be at least 2, since the nets divide by one less.
constexpr Resolution BladeResolutions[] = {{7, 8}, {5, 5}, {3, 4}}, BallResolutions[] = {{7, 5}, {6, 4}, {5, 3}};
const Resolution& ResolutionFor(const Resolution (&resolutions)[3], int detail) {
    return resolutions[std::clamp(detail, 0, 2)];
}

// 0 degrees points along +z, 90 degrees along +x.
Vector3 DirectionAt(float degrees) {
    return {std::sin(degrees * Base::DegreesToRadians), 0, std::cos(degrees * Base::DegreesToRadians)};
}
Color WithBrightness(Color color, float brightness) {
    return {color.r * brightness, color.g * brightness, color.b * brightness, 1};
}

// `turn`, `angle` and `curl` are in degrees. An angle of 0 stands upright and 90 lies flat; `curl`
// is added towards the tip. `cup` is relative to half the width at that row, `ruffle` to the full
// width.
struct Blade {
    Vector3 start;
    float turn, length, width, angle, curl, cup, point, ruffle;
    Color base, tip;
};

/// Adds a petal or a leaf, which bends outwards and is hollow across.
void AddBlade(MeshBuilder& builder, const Blade& blade, int detail = 0) {
    const auto [columns, rows] = ResolutionFor(BladeResolutions, detail);
    const Vector3 out = DirectionAt(blade.turn), side = DirectionAt(blade.turn + 90);
    // Carried from row to row by the callback, which therefore relies on AddNet() going through
    // the rows in order, with column 0 first.
    Vector3 spine = blade.start;
    builder.AddNet(columns, rows, [&](int column, int row) -> MeshBuilder::Vertex {
        const float u = float(row) / float(rows - 1);
        // With an angle of 60 and a curl of 20, the blade leans by 60 degrees at its start and 80
        // at its tip.
        const float angle = (blade.angle + blade.curl * u) * Base::DegreesToRadians;
        const Vector3 direction = out * std::sin(angle) + Vector3::Up * std::cos(angle);
        const Vector3 inwards = Vector3::Up * std::sin(angle) - out * std::cos(angle);
        // Eight rows make seven steps, which add up to the length of the blade however it curls.
        if (row > 0 && column == 0) spine += direction * (blade.length / float(rows - 1));
        // The 0.02 leaves the blade a narrow base instead of none, and the second factor closes it
        // at the tip. A higher `point` raises the exponent, so the blade tapers earlier. The max()
        // keeps pow() from a negative base.
        const float halfWidth = blade.width / 2 * std::pow(u + 0.02f, 0.6f) *
                                std::pow(std::max(1 - u * u * u, 0.0f), Base::Mix(0.4f, 1.1f, blade.point)) * 1.15f;
        const float v = 1 - 2 * float(column) / float(columns - 1);
        // Grows with the square of the way up, so the base stays calm. `turn` shifts the wave,
        // which makes the petals of a ring differ.
        const float wave = blade.ruffle * u * u * std::sin(v * 7 + blade.turn) * blade.width;
        const Vector3 position = spine + side * (v * halfWidth) + inwards * (blade.cup * v * v * halfWidth + wave);
        // Darkest at the base, at full brightness from u = 0.625 on, and slightly darker along the
        // middle than at the edges.
        const float brightness = Base::Mix(0.8f, 1.06f, std::min(u * 1.6f, 1.0f)) * (0.93f + 0.07f * std::abs(v));
        return {position, {}, {}, WithBrightness(Base::Mix(blade.base, blade.tip, u), brightness)};
    });
    builder.ComputeNormals(columns, rows, false);
}

void AddBall(MeshBuilder& builder, Vector3 center, float radius, Color color, int detail) {
    const auto [columns, rows] = ResolutionFor(BallResolutions, detail);
    builder.AddNet(columns, rows, [&](int column, int row) -> MeshBuilder::Vertex {
        // Row 0 is the bottom and the last row the top. The first and last column coincide at 0
        // and 360 degrees, which closes the ball.
        const float pitch = Base::Pi * float(row) / float(rows - 1);
        const Vector3 direction =
            DirectionAt(360 * float(column) / float(columns - 1)) * std::sin(pitch) - Vector3::Up * std::cos(pitch);
        return {center + direction * radius, direction, {}, WithBrightness(color, 0.94f + 0.1f * direction.y)};
    });
}

// `segments` must be at least 1. It yields one more joint than segments; the 11 of a stem give
// FlowerAsset enough rings of corners to bend it smoothly.
void AddStalk(MeshBuilder& builder, Vector3 from, Vector3 to, float startRadius, float endRadius, int segments,
              Color color) {
    std::vector<MeshBuilder::Joint> joints;
    for (int i = 0; i <= segments; ++i) {
        const float fraction = float(i) / float(segments);
        joints.push_back({Base::Mix(from, to, fraction), Base::Mix(startRadius, endRadius, fraction), color});
    }
    builder.AddTube(joints, 5);
}

} // namespace

void PetalRing::Describe(Base::Fields& f) {
    FIELDS(f, count, length, width, radius, height, closed, open, curl, cup, point, ruffle, turn, base, tip);
}

void BeadSpiral::Describe(Base::Fields& f) {
    FIELDS(f, count, size, radiusFrom, radiusTo, heightFrom, heightTo, hasStalks, color);
}

void StemLeaf::Describe(Base::Fields& f) { FIELDS(f, at, turn, length, width, angle, curl, base, tip); }

void FlowerDesign::Describe(Base::Fields& f) {
    FIELDS(f, petals, beads, leaves, stemThickness, stemLength, stemColor, DiscardingHeightDefault,
           DiscardingHeightInVase, openingSeconds, finalAnimationFlower, pushForceMultiplier, minScaleBudCollider,
           maxScaleBudCollider, particlePetals, particleDewDrop, particleFinalizeAnimationSparks, particleDestroyFlower,
           sway);
}

void FlowerDesign::BuildHead(Engine::Mesh& mesh, float openness, int detail) const {
    MeshBuilder builder(mesh);
    for (const PetalRing& ring : petals)
        for (int i = 0; i < ring.count; ++i) {
            const float turn = ring.turn + 360 * float(i) / float(ring.count);
            // Calculated rather than random, so a petal keeps its deviation each time the head is
            // rebuilt while opening. It stays within 4 degrees and about 5% of the length, and
            // affects the angle only as the flower opens.
            const float variation = 4 * std::sin(float(i) * 2.4f + ring.turn); // each petal differs a little
            AddBlade(builder,
                     {.start = DirectionAt(turn) * ring.radius + Vector3::Up * ring.height,
                      .turn = turn,
                      .length = ring.length * (1 + variation * 0.012f),
                      .width = ring.width,
                      .angle = Base::Mix(ring.closed, ring.open + variation, openness),
                      .curl = ring.curl * openness,
                      .cup = Base::Mix(1.0f, ring.cup, openness),
                      .point = ring.point,
                      .ruffle = ring.ruffle * openness,
                      .base = ring.base,
                      .tip = ring.tip},
                     detail);
        }
    for (const BeadSpiral& spiral : beads)
        for (int i = 0; i < spiral.count; ++i) {
            const float fraction = (float(i) + 0.5f) / float(spiral.count);
            // The area of a disc grows with the square of its radius, so the root spreads the
            // beads evenly. With 20 beads and radii from 0 to 0.04, the first lies at 0.0063 and
            // the last at 0.0395.
            const float radius = Base::Mix(spiral.radiusFrom, spiral.radiusTo, std::sqrt(fraction));
            const Vector3 axis = Vector3::Up * Base::Mix(spiral.heightFrom, spiral.heightTo, fraction);
            const Vector3 center = axis + DirectionAt(GoldenAngle * float(i)) * radius;
            // The stalk starts on the axis, lower by 0.9 of the radius, so outer beads have longer
            // stalks that all lean at the same angle.
            if (spiral.hasStalks)
                AddStalk(builder, axis - Vector3::Up * (radius * 0.9f), center, stemThickness * 0.45f,
                         stemThickness * 0.35f, 1, stemColor);
            AddBall(builder, center, spiral.size * (0.9f + 0.2f * std::abs(std::sin(float(i) * 1.7f))),
                    WithBrightness(spiral.color, 0.95f + 0.05f * std::sin(float(i) * 2.9f)), detail);
        }
}

void FlowerDesign::BuildStem(Engine::Mesh& mesh, float from, float to) const {
    MeshBuilder builder(mesh);
    AddStalk(builder, Vector3::Up * from, Vector3::Up * to, stemThickness, stemThickness * 0.85f, 11, stemColor);
    // Leaves are placed by the upper end alone, so cutting the stem elsewhere doesn't move them:
    // 0.5 on a stem up to 0.47 is a height of 0.235.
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
