/*
 * Turns a path of points into a flat band that faces the viewer. Line and Trail only supply points
 * in the world; DrawThrough() measures the path, places vertices on both sides of the points and
 * joins neighbouring pairs with two triangles. Trail collects its points in LateUpdate(), oldest
 * first, and passes them on newest first.
 */
#include "engine/drawing/Line.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shape.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

using Base::Vector3;

void Band::DrawThrough(Painter& painter, const std::vector<Vector3>& worldPoints, bool closed) const {
    std::vector<Vector3> path;
    // Equal neighbours would make a segment without a direction.
    for (const Vector3 point : worldPoints)
        if (path.empty() || point != path.back()) path.push_back(point);
    if (path.size() < 2) return;
    if (closed) path.push_back(path.front());

    std::vector<float> lengths{0};
    for (std::size_t i = 1; i < path.size(); ++i) lengths.push_back(lengths.back() + (path[i] - path[i - 1]).Length());
    const Vector3 viewDirection = painter.view.rotation * Vector3::Forward;
    // Returns the direction across the line's segment that begins at a point, as the viewer sees it.
    const auto across = [&](std::size_t i) { return Base::Cross(viewDirection, path[i + 1] - path[i]).Normalized(); };

    Shape shape;
    const std::size_t last = path.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        // The ends of an open path use their only segment twice. A closed path of three points has
        // last = 3, and point 0 takes segment 2 as the one before, so that both ends of the band
        // meet at the same angle.
        const Vector3 before = across(i > 0 ? i - 1 : closed ? last - 1 : 0);
        const Vector3 after = across(i < last ? i : closed ? 0 : last - 1);
        const float progress = lengths[last] > 0 ? lengths[i] / lengths[last] : 0;
        const Base::Color color = colors.At(progress);
        if (shape.vertices.size() > UINT16_MAX - 6) break;
        const auto add = [&](Vector3 direction, float widthFactor) {
            const Vector3 side = direction * (width.At(progress) * widthScale * widthFactor / 2);
            shape.vertices.push_back({path[i] + side, {progress, 1}, color});
            shape.vertices.push_back({path[i] - side, {progress, 0}, color});
        };
        // At a bend the side is further out. Where the line turns back it ends, and begins anew.
        const bool turnsBack = Base::Dot(before, after) < 0;
        // The sides of the band stay parallel if the corner moves out by 1 / cos of half the bend.
        // For 90 degrees that is 1 / 0.707, or 1.41 times the width.
        const Vector3 middle = (before + after).Normalized();
        if (turnsBack) {
            add(before, 1);
            add(after, 1);
        } else {
            // The limit avoids a division by 0 for a segment that is seen from its end, and so has no side.
            add(middle, 1 / std::max(Base::Dot(middle, after), 0.5f));
        }
        // The newest pair begins the next segment, also where the line turns back and has two
        // pairs.
        const auto first = static_cast<std::uint16_t>(shape.vertices.size() - 2);
        if (i < last)
            for (const int corner : {0, 2, 1, 1, 2, 3})
                shape.triangles.push_back(static_cast<std::uint16_t>(first + corner));
    }
    painter.Draw(shape.vertices, shape.triangles, texture.get(), *SharedMaterial(), OwnValuesOrNone());
}

void Band::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, width, widthScale, colors, texture);
}

void Line::Draw(Painter& painter) {
    if (inWorld) return DrawThrough(painter, points, closed);
    std::vector<Vector3> world;
    for (const Vector3 point : points) world.push_back(Object().LocalToWorld(point));
    DrawThrough(painter, world, closed);
}

void Line::Describe(Base::Fields& f) {
    Band::Describe(f);
    FIELDS(f, points, inWorld, closed);
}

void Trail::LateUpdate() {
    const double now = App().clock.Now();
    std::erase_if(points, [&](const Point& point) { return point.madeAt + seconds < now; });
    const Vector3 position = Object().Position();
    // The distance counts from the last stored point, so small steps add up: moving straight on by
    // 0.04 per frame with a smallest step of 0.1, every third frame stores a point.
    if (!emitting || (lastPosition && (position - *lastPosition).Length() < smallestStep)) return;
    points.push_back({position, now});
    lastPosition = position;
}

void Trail::Draw(Painter& painter) {
    std::vector<Vector3> path;
    // The band starts at the object itself, which may have moved on since the newest stored point.
    if (emitting) path.push_back(Object().Position());
    for (auto point = points.rbegin(); point != points.rend(); ++point) path.push_back(point->position);
    DrawThrough(painter, path, false);
}

void Trail::Describe(Base::Fields& f) {
    Band::Describe(f);
    FIELDS(f, seconds, smallestStep, emitting);
}

} // namespace Engine
