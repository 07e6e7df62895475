/*
 * Turns a Form into a mesh. Loaded() builds it when the form differs from the one the mesh was
 * made from, and Created() sets the pattern's texture, which bodies with the same sprite share
 * through a cache. Build() lets each shape add its vertices and then goes over them once more to
 * scale the pattern and blend the colours.
 */
#include "minigames/repair/Solid.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>
#include <map>

namespace Minigames::Screws {

using Base::Vector2;
using Base::Vector3;
using Vertex = Engine::Mesh::Vertex;
using Engine::Around;

namespace {

/// Returns the outline with rounded corners.
std::vector<Vector2> RoundOff(const std::vector<Vector2>& points, float edgeRadius) {
    constexpr int steps = 5;
    // Needs at least one point, and Build() asks for two. The first and the last point stay as
    // they are.
    std::vector<Vector2> outline{points.front()};
    for (std::size_t i = 1; i + 1 < points.size(); ++i) {
        const Vector2 incoming = points[i] - points[i - 1], outgoing = points[i + 1] - points[i];
        // A cut takes at most half of each neighbouring edge, so the curves of two corners can't
        // overlap. With a radius of 0.01 and edges of 0.01 and 0.2, it is 0.005.
        const float cut = std::min({edgeRadius, incoming.Length() / 2, outgoing.Length() / 2});
        const Vector2 from = points[i] - incoming.Normalized() * cut, to = points[i] + outgoing.Normalized() * cut;
        for (int step = 0; step <= steps; ++step)
            outline.push_back(Base::Bezier(from, points[i], to, float(step) / steps));
    }
    outline.push_back(points.back());
    return outline;
}

/// Returns the texture for a sprite. All bodies with this sprite share it.
std::shared_ptr<Engine::Texture> TextureOf(const std::shared_ptr<Engine::Sprite>& sprite) {
    // A sprite can be unloaded, and another one can get its address. Such entries must not be used.
    struct Entry {
        // Weak references: the cache itself keeps neither the sprite nor its texture loaded.
        std::weak_ptr<Engine::Sprite> source;
        std::weak_ptr<Engine::Texture> texture;
    };
    struct Cache {
        std::map<const Engine::Sprite*, Entry> entries;
    };
    auto& entries = Engine::App().The<Cache>().entries;
    // Has to run before the lookup, or a new sprite at an old address would find the texture of
    // the former one.
    std::erase_if(entries,
                  [](const auto& entry) { return entry.second.source.expired() || entry.second.texture.expired(); });
    // Creates an empty entry for an unknown sprite. Its lock() gives null, so the texture is made
    // below.
    Entry& cached = entries[sprite.get()];
    if (const auto texture = cached.texture.lock()) return texture;
    const auto texture = QuonMinigames::CutOut(*sprite);
    cached = {sprite, texture};
    return texture;
}

} // namespace

void Solid::Form::Describe(Base::Fields& f) {
    f("box", box)("ball", ball)("plate", plate)("turned", turned)("arc", arc)("cushion", cushion)("thread", thread)(
        "round", edgeRadius);
    FIELDS(f, color, colorBelow, pattern, patternSize, patternFromAbove);
}

void Solid::Loaded() {
    // An empty `built` differs from any form, so the first call builds. A copy takes `built` over
    // from its original and builds only if its own form differs.
    if (built == form) return;
    built = form;
    // Makes a new mesh instead of changing the present one, which copies may still use.
    auto mesh = std::make_shared<Engine::Mesh>();
    form.Build(*mesh);
    Object().Get<Engine::MeshRenderer>()->mesh = std::move(mesh);
}

void Solid::Created() {
    if (form.pattern) Object().Get<Engine::MeshRenderer>()->OwnValues().SetTexture("_MainTex", TextureOf(form.pattern));
}

void Solid::Form::Build(Engine::Mesh& mesh) const {
    Vector2 patternRepeats(1, 1);
    Engine::MeshBuilder builder(mesh);
    if (box != Vector3::Zero) {
        builder.AddBox(box, edgeRadius, color);
        // The default size of 0.5 gives 2 repeats per unit of the box's texture coordinates.
        patternRepeats = patternRepeats / patternSize;
    }
    // Replaces the factor of a box, and the loop at the end applies it to the whole mesh.
    if (turned.size() > 1) patternRepeats = AddRevolved(builder);
    if (thread != Vector3::Zero) AddThread(builder);
    if (cushion != Vector3::Zero) AddCushion(builder);
    if (ball != Vector3::Zero)
        builder.AddNet(33, 17, [&](int column, int row) -> Vertex {
            // Row 0 is the lower pole, row 8 the equator and row 16 the upper pole. Column 32 lies
            // on column 0 again, but has its own texture coordinates.
            const float slope = Base::Pi * (float(row) / 16 - 0.5f);
            const Vector3 direction = Around(float(column) / 32) * std::cos(slope) + Vector3::Up * std::sin(slope);
            // Divides by the size where the position multiplies by it, as the normals of a
            // stretched ball lean towards its short axes.
            const Vector3 normal(direction.x / ball.x, direction.y / ball.y, direction.z / ball.z);
            const Vector3 half = ball / 2;
            return {{direction.x * half.x, direction.y * half.y, direction.z * half.z},
                    normal.Normalized(),
                    Vector2(float(column) / 32 * 3.1f * ball.x, float(row) / 16 * 1.6f * ball.y) / patternSize,
                    color};
        });
    if (plate != Vector2())
        builder.AddNet(2, 2, [&](int column, int row) -> Vertex {
            const Vector2 uv{float(column), float(row)};
            return {{(uv.x - 0.5f) * plate.x, 0, (uv.y - 0.5f) * plate.y}, Vector3::Up, uv, color};
        });

    // A form without a shape leaves the mesh empty, so there are no bounds to work with.
    if (mesh.Vertices().empty()) return;
    const auto [min, max] = mesh.GetBounds();
    for (Vertex& corner : mesh.ChangeVertices()) {
        corner.uv = {corner.uv.x * patternRepeats.x, corner.uv.y * patternRepeats.y};
        // The lower limit of 0.001 avoids a division by zero for flat bodies. A plate has no
        // height, so it gets `colorBelow` everywhere.
        if (colorBelow.a > 0)
            corner.color = Base::Mix(colorBelow, color, (corner.position.y - min.y) / std::max(max.y - min.y, 0.001f));
        // Overwrites the coordinates scaled above, so the shape's own ones no longer matter.
        if (patternFromAbove) corner.uv = Vector2(corner.position.x, corner.position.z) / patternSize;
    }
}

Vector2 Solid::Form::AddRevolved(Engine::MeshBuilder& builder) const {
    const auto outline = RoundOff(turned, edgeRadius);
    builder.AddRevolved(outline, color, 36, arc);
    float length = 0;
    // Measures the rounded outline, which is shorter than the one in `turned` where corners are
    // cut.
    for (std::size_t i = 1; i < outline.size(); ++i) length += (outline[i] - outline[i - 1]).Length();
    if (patternSize <= 0) return {1, 1};
    // Whole repeats around make the pattern meet at the seam of a closed body. A length of 0.6 and
    // a size of 0.5 give 2.4, rounded to 2 around, and 1.2 upwards; an arc of half a turn gets 1
    // around.
    return {(arc.y - arc.x) * float(std::max(Base::Round(length * 2 / patternSize), 1)), length / patternSize};
}

void Solid::Form::AddThread(Engine::MeshBuilder& builder) const {
    const auto [radius, length, pitch] = thread;
    constexpr int columns = 24;
    // Eight rows for each turn of the thread: a length of 0.5 with a pitch of 0.125 has 4 turns
    // and 32 rows.
    const int rows = std::max(static_cast<int>(length / pitch * 8), 2);
    const auto pointAt = [&](float around, float depth) {
        // One pitch down or one turn around adds 1 to the phase, which winds the crest into a
        // spiral. It is 1 at whole phases and 0 halfway. Floor also handles the slightly negative
        // phases sampled for normals.
        const float phase = depth / pitch + around, crest = std::abs(2 * (phase - std::floor(phase)) - 1);
        // Narrows the last three radii to a tip. With a radius of 0.02 and a length of 0.2, this
        // begins at a depth of 0.14, and at 0.17 half the radius is left.
        const float taper = std::min(1.0f, (length - depth) / (radius * 3));
        return Around(around) * (radius * taper * (0.68f + 0.32f * crest)) - Vector3::Up * depth;
    };
    builder.AddNet(columns + 1, rows + 1, [&](int column, int row) -> Vertex {
        const float around = float(column) / columns, depth = length * float(row) / float(rows), delta = 0.002f;
        // Takes the normal from neighbouring points on both sides, so it follows the thread
        // without a formula of its own.
        const Vector3 across = pointAt(around + 0.01f, depth) - pointAt(around - 0.01f, depth);
        const Vector3 along = pointAt(around, depth + delta) - pointAt(around, depth - delta);
        return {pointAt(around, depth), Base::Cross(across, along).Normalized(), {}, color};
    });
}

void Solid::Form::AddCushion(Engine::MeshBuilder& builder) const {
    constexpr int steps = 28;
    // Thick in the middle, thin at the seam, and its sides are drawn in between the corners.
    const auto pointAt = [this](float u, float v, float side) {
        // Is 1 in the middle and 0 at the seam, where both halves therefore meet. The limit of 0
        // keeps rounding errors from giving the root a negative number.
        const float thickness = std::pow(std::max((1 - u * u * u * u) * (1 - v * v * v * v), 0.0f), 0.5f);
        // In the middle of a side, at u = 1 and v = 0, x is 0.45 of the full width; at a corner it
        // is 0.5.
        return Vector3(u * (1 - 0.1f * (1 - v * v)) * cushion.x, side * thickness * cushion.y,
                       v * (1 - 0.1f * (1 - u * u)) * cushion.z) /
               2;
    };
    for (const float side : {-1.0f, 1.0f})
        builder.AddNet(steps + 1, steps + 1, [&](int column, int row) -> Vertex {
            // Closer together towards the seam, where it bends most.
            const auto spread = [](int step) { return std::sin(Base::Pi * (float(step) / steps - 0.5f)); };
            const float u = spread(column), v = spread(row), delta = 0.01f;
            // Keeps the samples between -1 and 1. At the seam, u = 1 becomes 0.99, and the samples
            // lie at 0.98 and 1.
            const float inU = std::clamp(u, delta - 1, 1 - delta), inV = std::clamp(v, delta - 1, 1 - delta);
            const Vector3 across = pointAt(inU + delta, inV, side) - pointAt(inU - delta, inV, side);
            const Vector3 along = pointAt(inU, inV + delta, side) - pointAt(inU, inV - delta, side);
            // Multiplying by `side` turns the normals of the lower half downwards.
            return {pointAt(u, v, side), Base::Cross(along, across).Normalized() * side, {}, color};
        });
}

} // namespace Minigames::Screws
