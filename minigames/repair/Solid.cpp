#include "minigames/repair/Solid.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>
#include <array>
#include <map>

namespace Minigames::Screws {

using Base::Vector2;
using Base::Vector3;
using Corner = Engine::Mesh::Corner;

namespace {

/// Lays a net of corners over a surface: `corner(column, row)` for each knot.
template <class Make>
void AddNet(Engine::Mesh& mesh, int columns, int rows, Make&& corner) {
    auto& corners = mesh.ChangeCorners();
    auto& triangles = mesh.ChangeTriangles();
    const auto first = static_cast<std::uint32_t>(corners.size());
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) corners.push_back(corner(column, row));
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            const std::uint32_t a = first + static_cast<std::uint32_t>(row * columns + column);
            const std::uint32_t b = a + static_cast<std::uint32_t>(columns);
            for (const std::uint32_t knot : {a, b, a + 1, a + 1, b, b + 1}) triangles.push_back(knot);
        }
}

Vector3 Around(float turns) { return {std::cos(2 * Base::Pi * turns), 0, std::sin(2 * Base::Pi * turns)}; }

struct OutlinePoint {
    float radius, height, along;
    Vector2 normal;
};

/// Cuts the corners of an outline in curves.
std::vector<OutlinePoint> RoundOff(const std::vector<Vector2>& points, float round) {
    constexpr int steps = 5;
    std::vector<OutlinePoint> outline;
    const auto add = [&](Vector2 at, Vector2 way) {
        const Vector2 normal = Vector2(way.y, -way.x).Normalized();
        const float along = outline.empty() ? 0
                                            : outline.back().along +
                                                  (at - Vector2(outline.back().radius, outline.back().height)).Length();
        outline.push_back({at.x, at.y, along, normal});
    };
    add(points.front(), points[1] - points[0]);
    for (std::size_t i = 1; i + 1 < points.size(); ++i) {
        const Vector2 in = points[i] - points[i - 1], out = points[i + 1] - points[i];
        const float cut = std::min({round, in.Length() / 2, out.Length() / 2});
        const Vector2 from = points[i] - in.Normalized() * cut, to = points[i] + out.Normalized() * cut;
        for (int step = 0; step <= steps; ++step) {
            const float t = float(step) / steps;
            const Vector2 a = Base::Mix(from, points[i], t), b = Base::Mix(points[i], to, t);
            add(Base::Mix(a, b, t), Base::Mix(in.Normalized(), out.Normalized(), t));
        }
    }
    add(points.back(), points.back() - points[points.size() - 2]);
    return outline;
}

} // namespace

std::shared_ptr<Engine::Texture> Tile(const std::shared_ptr<Engine::Sprite>& sprite) {
    struct Tiles {
        std::map<std::shared_ptr<Engine::Sprite>, std::shared_ptr<Engine::Texture>> all;
    };
    auto& tile = Engine::App().The<Tiles>().all[sprite];
    if (!tile) tile = QuonMinigames::CutOut(*sprite);
    return tile;
}

void Solid::Describe(Base::Fields& f) {
    f("box", box)("ball", ball)("plate", plate)("turned", turned)("arc", arc)("cushion", cushion)("thread", thread)(
        "round", round);
    f("color", color)("colorBelow", colorBelow);
    f("pattern", pattern)("patternSize", patternSize)("patternFromAbove", patternFromAbove);
}

void Solid::Loaded() {
    auto& renderer = *Object().Get<Engine::MeshRenderer>();
    auto mesh = std::make_shared<Engine::Mesh>();
    Build(*mesh);
    renderer.mesh = std::move(mesh);
}

void Solid::Created() {
    if (pattern) Object().Get<Engine::MeshRenderer>()->OwnValues().SetTexture("_MainTex", Tile(pattern));
}

void Solid::Build(Engine::Mesh& mesh) const {
    if (box != Vector3::Zero) AddBox(mesh);
    if (turned.size() > 1) AddTurned(mesh);
    if (thread != Vector3::Zero) AddThread(mesh);
    if (cushion != Vector3::Zero) AddCushion(mesh);
    if (ball != Vector3::Zero)
        AddNet(mesh, 33, 17, [&](int column, int row) -> Corner {
            const float slope = Base::Pi * (float(row) / 16 - 0.5f);
            const Vector3 way = Around(float(column) / 32) * std::cos(slope) + Vector3::Up * std::sin(slope);
            const Vector3 normal(way.x / ball.x, way.y / ball.y, way.z / ball.z);
            const Vector3 half = ball / 2;
            return {{way.x * half.x, way.y * half.y, way.z * half.z},
                    normal.Normalized(),
                    Vector2(float(column) / 32 * 3.1f * ball.x, float(row) / 16 * 1.6f * ball.y) / patternSize,
                    color};
        });
    if (plate != Vector2())
        AddNet(mesh, 2, 2, [&](int column, int row) -> Corner {
            const Vector2 share{float(column), float(row)};
            return {{(share.x - 0.5f) * plate.x, 0, (share.y - 0.5f) * plate.y}, Vector3::Up, share, color};
        });

    if (mesh.Corners().empty() || (colorBelow.a <= 0 && !patternFromAbove)) return;
    const auto [min, max] = mesh.GetBounds();
    for (Corner& corner : mesh.ChangeCorners()) {
        if (colorBelow.a > 0)
            corner.color = Base::Mix(colorBelow, color, (corner.position.y - min.y) / std::max(max.y - min.y, 0.001f));
        if (patternFromAbove) corner.uv = Vector2(corner.position.x, corner.position.z) / patternSize;
    }
}

void Solid::AddBox(Engine::Mesh& mesh) const {
    constexpr int steps = 3;
    const float edge = std::min({round, box.x / 2, box.y / 2, box.z / 2});
    const std::array<float, 3> inner = {box.x / 2 - edge, box.y / 2 - edge, box.z / 2 - edge};
    for (int side = 0; side < 6; ++side) {
        // Its own axis, and the two that lie in it; the pattern runs along the longer one.
        const auto out = std::size_t(side / 2), a = (out + 1) % 3, b = (out + 2) % 3;
        const bool isTurned = inner[a] > inner[b];
        AddNet(mesh, 2 * steps + 2, 2 * steps + 2, [&](int column, int row) -> Corner {
            // The corner pieces are a sphere cut into eight; between them lies what is flat.
            const auto lean = [&](int place) {
                const int step = place <= steps ? place - steps : place - steps - 1;
                return std::tan(Base::Pi / 4 * float(step) / steps);
            };
            std::array<float, 3> way{}, at{};
            way[out] = side % 2 ? 1.0f : -1.0f;
            way[a] = lean(column);
            way[b] = lean(row);
            const Vector3 normal = Vector3(way[0], way[1], way[2]).Normalized();
            at[out] = way[out] * inner[out];
            at[a] = (column <= steps ? -1.0f : 1.0f) * inner[a];
            at[b] = (row <= steps ? -1.0f : 1.0f) * inner[b];
            const Vector3 place = Vector3(at[0], at[1], at[2]) + normal * edge;
            const std::array<float, 3> spot = {place.x, place.y, place.z};
            const Vector2 uv = isTurned ? Vector2(spot[b], spot[a]) : Vector2(spot[a], spot[b]);
            return {place, normal, uv / patternSize, color};
        });
    }
}

void Solid::AddTurned(Engine::Mesh& mesh) const {
    constexpr int columns = 36;
    const auto outline = RoundOff(turned, round);
    const float whole = outline.back().along;
    AddNet(mesh, columns + 1, static_cast<int>(outline.size()), [&](int column, int row) -> Corner {
        const OutlinePoint& point = outline[std::size_t(row)];
        const float share = Base::Mix(arc.x, arc.y, float(column) / columns);
        const Vector3 way = Around(share);
        const Vector2 uv = patternSize > 0 ? Vector2(share * std::max(Base::Round(whole * 2 / patternSize), 1),
                                                     point.along / patternSize)
                                           : Vector2(share, point.along / whole);
        return {way * point.radius + Vector3::Up * point.height, way * point.normal.x + Vector3::Up * point.normal.y,
                uv, color};
    });
}

void Solid::AddThread(Engine::Mesh& mesh) const {
    const auto [radius, length, turn] = thread;
    constexpr int columns = 24;
    const int rows = std::max(static_cast<int>(length / turn * 8), 2);
    const auto place = [&](float share, float down) {
        const float phase = down / turn + share, crest = std::abs(2 * (phase - std::floor(phase)) - 1);
        const float point = std::min(1.0f, (length - down) / (radius * 3));
        return Around(share) * (radius * point * (0.68f + 0.32f * crest)) - Vector3::Up * down;
    };
    AddNet(mesh, columns + 1, rows + 1, [&](int column, int row) -> Corner {
        const float share = float(column) / columns, down = length * float(row) / float(rows), little = 0.002f;
        const Vector3 across = place(share + 0.01f, down) - place(share - 0.01f, down);
        const Vector3 along = place(share, down + little) - place(share, down - little);
        return {place(share, down), Base::Cross(across, along).Normalized(), {}, color};
    });
}

void Solid::AddCushion(Engine::Mesh& mesh) const {
    constexpr int steps = 28;
    // Thick in the middle, thin at the seam, and its sides are drawn in between the corners.
    const auto place = [this](float u, float v, float side) {
        const float thick = std::pow(std::max((1 - u * u * u * u) * (1 - v * v * v * v), 0.0f), 0.5f);
        return Vector3(u * (1 - 0.1f * (1 - v * v)) * cushion.x, side * thick * cushion.y,
                       v * (1 - 0.1f * (1 - u * u)) * cushion.z) /
               2;
    };
    for (const float side : {-1.0f, 1.0f})
        AddNet(mesh, steps + 1, steps + 1, [&](int column, int row) -> Corner {
            // Closer together towards the seam, where it bends most.
            const auto spread = [](int step) { return std::sin(Base::Pi * (float(step) / steps - 0.5f)); };
            const float u = spread(column), v = spread(row), little = 0.01f;
            const float inU = std::clamp(u, little - 1, 1 - little), inV = std::clamp(v, little - 1, 1 - little);
            const Vector3 across = place(inU + little, inV, side) - place(inU - little, inV, side);
            const Vector3 along = place(inU, inV + little, side) - place(inU, inV - little, side);
            return {place(u, v, side), Base::Cross(along, across).Normalized() * side, {}, color};
        });
}

} // namespace Minigames::Screws
