/*
 * Fills meshes in place with corners and triangles computed from an outline or a path. Lathe and
 * Tube lay down one ring of corners after another and leave the triangles to Join, which relies on
 * rings of equal size in a row. Slab and Frame have flat faces or straight bars instead, and write
 * their own triangles beside the corners. Nothing is kept between calls except what the mesh
 * itself holds.
 */
#include "minigames/painting/Bodies.h"

#include <algorithm>

namespace QuonMinigames::PaintingMinigames::Bodies {

using Base::Vector2;
using Base::Vector3;
using Corner = Engine::Mesh::Corner;

namespace {

/// Joins rings of so many corners each; a ring may be left out of the row.
void Join(Engine::Mesh& mesh, int columns, std::size_t rings) {
    const std::size_t count = (rings - 1) * std::size_t(columns - 1) * 6;
    // The indices follow from the two counts alone, so a mesh rebuilt with the same counts keeps
    // its triangles while its corners change. 8 columns and 7 rings make 6 * 7 * 6 = 252 indices.
    if (mesh.Triangles().size() == count) return;
    auto& triangles = mesh.ChangeTriangles();
    triangles.clear();
    for (std::uint32_t ring = 0; ring + 1 < rings; ++ring)
        for (std::uint32_t column = 0; column + 1 < std::uint32_t(columns); ++column) {
            // b lies on this ring and t at the same column of the next. Both triangles turn the
            // same way, so reversing the order of the rings would turn the faces inside out.
            const std::uint32_t b = ring * std::uint32_t(columns) + column, t = b + std::uint32_t(columns);
            for (const std::uint32_t corner : {b, t, b + 1, b + 1, t, t + 1}) triangles.push_back(corner);
        }
}

// The last column returns to the angle of the first: 8 columns give 7 directions. The doubled
// column lets the picture end at 1 where it began at 0. Needs at least 2 columns, as it divides by
// columns - 1.
Vector3 Around(int column, int columns) {
    const float angle = 2 * Base::Pi * float(column) / float(columns - 1);
    return {std::cos(angle), 0, std::sin(angle)};
}

} // namespace

void Lathe(Engine::Mesh& mesh, std::span<const Vector2> outline, Base::Color color, int columns) {
    auto& corners = mesh.ChangeCorners();
    corners.clear();
    for (std::size_t i = 0; i < outline.size(); ++i) {
        // A neighbour equal to this point is ignored, so each twin of a doubled point takes its
        // direction from its own side only, and the shading breaks there.
        const Vector2 before = i > 0 && outline[i - 1] != outline[i] ? outline[i - 1] : outline[i];
        const Vector2 after = i + 1 < outline.size() && outline[i + 1] != outline[i] ? outline[i + 1] : outline[i];
        const Vector2 along = (after - before).Normalized();
        for (int column = 0; column < columns; ++column) {
            const Vector3 way = Around(column, columns);
            // The normal is the outline's direction turned by a right angle: straight up, (0, 1),
            // gives a normal away from the axis; inwards over a top, (-1, 0), gives one that
            // points up.
            corners.push_back({way * outline[i].x + Vector3::Up * outline[i].y,
                               way * along.y - Vector3::Up * along.x,
                               {float(column) / float(columns - 1), float(i) / float(outline.size() - 1)},
                               color});
        }
    }
    Join(mesh, columns, outline.size());
}

void Tube(Engine::Mesh& mesh, std::span<const Vector3> points, float radius, const Base::Gradient& colors,
          int columns) {
    auto& corners = mesh.ChangeCorners();
    corners.clear();
    if (points.size() < 2) return;
    const auto last = points.size() - 1;
    constexpr int capRings = 2;
    // The lambda below carries this and the length over from ring to ring, so the rings must be
    // made in order along the tube.
    Vector3 side(0, 0, 1);
    float length = 0;
    const auto ring = [&](std::size_t i, float share, float forward) {
        const Vector3 up = (points[std::min(i + 1, last)] - points[i > 0 ? i - 1 : 0]).Normalized();
        // Each ring lies as the one before, so that the tube is not twisted.
        side = (side - up * Base::Dot(side, up)).Normalized();
        // The side vanishes where the tube runs along it, as with a first stretch along z. The
        // axis for the new one is chosen so that it is not parallel to the tube.
        if (side == Vector3::Zero) side = Base::Cross(up, std::abs(up.x) < 0.9f ? Vector3::Right : Vector3::Up);
        const Vector3 other = Base::Cross(up, side);
        const Base::Color color = colors.At(float(i) / float(last));
        for (int column = 0; column < columns; ++column) {
            const Vector3 around = Around(column, columns);
            // share and forward are cosine and sine of one angle, so the normal keeps its length
            // and a cap ring lies on a ball around the end point.
            const Vector3 normal = (side * around.x + other * around.z) * share + up * forward;
            corners.push_back({points[i] + normal * radius,
                               normal,
                               {float(column) / float(columns - 1), length / (2 * Base::Pi * radius)},
                               color});
        }
    };
    // Starts at the tip: i = 2 is 90 degrees, where the ring shrinks to a point, and i = 1 is 45
    // degrees.
    for (int i = capRings; i > 0; --i) {
        const float angle = Base::Pi / 2 * float(i) / capRings;
        ring(0, std::cos(angle), -std::sin(angle));
    }
    for (std::size_t i = 0; i <= last; ++i) {
        // Added before the ring is made, which reads the length up to its own point.
        if (i > 0) length += (points[i] - points[i - 1]).Length();
        ring(i, 1, 0);
    }
    for (int i = 1; i <= capRings; ++i) {
        const float angle = Base::Pi / 2 * float(i) / capRings;
        ring(last, std::cos(angle), std::sin(angle));
    }
    Join(mesh, columns, points.size() + 2 * capRings);
}

void Slab(Engine::Mesh& mesh, Vector3 size) {
    const Vector3 half = size / 2;
    auto& corners = mesh.ChangeCorners();
    auto& triangles = mesh.ChangeTriangles();
    corners.clear(), triangles.clear();
    // Each face has four corners of its own, since normal and light differ between faces. The
    // picture coordinates ignore y, so the lower corners of a side repeat those of the edge above.
    const auto face = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normal, float light) {
        const auto first = static_cast<std::uint32_t>(corners.size());
        for (const Vector3 at : {a, b, c, d})
            corners.push_back({at, normal, {0.5f - at.x / size.x, 0.5f - at.z / size.z}, {light, light, light, 1}});
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + corner);
    };
    const Vector3 top[] = {{-half.x, half.y, -half.z}, {-half.x, half.y, half.z}, half, {half.x, half.y, -half.z}};
    face(top[0], top[1], top[2], top[3], Vector3::Up, 1);
    for (int i = 0; i < 4; ++i) {
        const Vector3 a = top[i], b = top[(i + 1) % 4], down(0, -size.y, 0);
        const Vector3 middle = (a + b) / 2;
        face(a, b, b + down, a + down, Vector3(middle.x, 0, middle.z).Normalized(), 0.85f);
    }
}

void Frame(Engine::Mesh& mesh, Vector2 inner, float width, float height) {
    // From the inner edge over the moulding to the wall: how far out, how far up.
    constexpr Vector2 Outline[] = {{-0.08f, 0},   {0, 0.55f},    {0, 0.55f},    {0.14f, 0.62f},
                                   {0.22f, 0.5f}, {0.3f, 0.52f}, {0.5f, 0.85f}, {0.72f, 1},
                                   {0.9f, 0.92f}, {1, 0.7f},     {1, 0.7f},     {1, 0}};
    auto& corners = mesh.ChangeCorners();
    auto& triangles = mesh.ChangeTriangles();
    corners.clear(), triangles.clear();
    const Vector2 ways[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    for (int bar = 0; bar < 4; ++bar) {
        const Vector2 ends[] = {ways[bar], ways[(bar + 1) % 4]};
        const Vector2 out = ((ends[0] + ends[1]) / 2).Normalized();
        const auto first = static_cast<std::uint32_t>(corners.size());
        for (std::size_t i = 0; i < std::size(Outline); ++i) {
            const Vector2 before = i > 0 && Outline[i - 1] != Outline[i] ? Outline[i - 1] : Outline[i];
            const Vector2 after =
                i + 1 < std::size(Outline) && Outline[i + 1] != Outline[i] ? Outline[i + 1] : Outline[i];
            // Scaled before it is turned into a normal, which would otherwise be slanted wrongly
            // where width and height differ.
            const Vector2 along((after.x - before.x) * width, (after.y - before.y) * height);
            const Vector2 facing = Vector2(-along.y, along.x).Normalized();
            for (const Vector2 end : ends) {
                // Both ends move out equally in x and z, so neighbouring bars meet in the same
                // points along the mitre.
                const Vector3 at(end.x * (inner.x / 2 + Outline[i].x * width), Outline[i].y * height,
                                 end.y * (inner.y / 2 + Outline[i].x * width));
                corners.push_back({at,
                                   {out.x * facing.x, facing.y, out.y * facing.x},
                                   {(out.x != 0 ? at.z : at.x) * 0.05f, Outline[i].x},
                                   Base::Color::White});
            }
        }
        // Each outline point has added two corners, one per end, so point i begins at first + 2 *
        // i.
        for (std::uint32_t i = 0; i + 1 < std::size(Outline); ++i)
            for (const std::uint32_t corner : {0, 1, 2, 1, 3, 2}) triangles.push_back(first + i * 2 + corner);
    }
}

} // namespace QuonMinigames::PaintingMinigames::Bodies
