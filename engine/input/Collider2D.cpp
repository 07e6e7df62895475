/*
 * Finds which flat areas lie under a point of the screen. FindHits() goes through the cameras,
 * turns the point into a ray for each, meets the plane of each object with it, and asks the
 * collider's Contains() in the object's own space. Boxes and polygons differ only in Contains()
 * and LocalBounds(), from which Bounds() derives the box in the world.
 */
#include "engine/input/Collider2D.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/ScreenPoint.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Ui.h"

#include <algorithm>

namespace Engine {

using Base::Rect;
using Base::Vector2;

namespace {

Rect BoundingBox(const std::vector<Vector2>& points) {
    if (points.empty()) return {};
    // Starting from the first point rather than from zero keeps the origin out of the box if no
    // point is there.
    Vector2 low = points[0], high = points[0];
    for (const Vector2 point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

Rect Collider2D::Bounds() const {
    const Rect local = LocalBounds();
    const Vector2 low = local.Min(), high = local.Max();
    // All four corners are needed, since the object may be rotated. A square with sides of 2,
    // turned by 45 degrees, has a box about 2.83 wide, but its two opposite corners `low` and
    // `high` alone would give a width of 0.
    std::vector<Vector2> corners{low, {low.x, high.y}, high, {high.x, low.y}};
    for (Vector2& corner : corners) corner = Object().LocalToWorld(corner).XY();
    return BoundingBox(corners);
}

void Collider2D::FindHits(Vector2 screenPoint, std::vector<Hit>& hits) {
    const auto& colliders = App().ui.Colliders();
    if (colliders.empty()) return;
    const auto cameras = App().drawing.Cameras();
    // Backwards, so that hits of the camera drawn last come first.
    for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera) {
        const auto view = ViewOnScreen(*camera);
        if (!view || !view->pixels.Contains(screenPoint)) continue;
        if (const auto* through = (*camera)->Object().Get<TouchedThroughPicture>(); through && !through->colliders)
            continue;
        const Ray ray = view->ScreenRay(screenPoint);
        // The list may already hold hits of the caller or of other cameras, which must keep their
        // places. An index is used because push_back() can invalidate iterators.
        const auto first = static_cast<std::ptrdiff_t>(hits.size());
        for (Collider2D* collider : colliders) {
            SceneObject& object = collider->Object();
            if (!collider->IsEnabled() || !(*camera)->Sees(object.Layer())) continue;
            const auto found = FindOnPlane(object, ray);
            if (!found || !collider->Contains(found->local)) continue;
            hits.push_back({.object = &object,
                            .tester = collider,
                            .camera = *camera,
                            .distance = view->DepthOf(found->world),
                            .point = found->world,
                            .position = screenPoint});
        }
        std::reverse(hits.begin() + first, hits.end()); // later objects of the scene are in front
        // Sorts by the z of the object, not by the distance of the hit. The sort must be stable to
        // keep the reversed order among equals: A and B at z 0 and C at z 1, in scene order,
        // become C, B, A and then B, A, C.
        std::stable_sort(hits.begin() + first, hits.end(),
                         [](const Hit& a, const Hit& b) { return a.object->Position().z < b.object->Position().z; });
    }
}

void BoxCollider2D::Describe(Base::Fields& f) {
    Collider2D::Describe(f);
    FIELDS(f, size);
}

// Counts how many edges lie to the right of the point; an odd number means inside. For a square
// from (0, 0) to (2, 2) and the point (1, 1), only the edge at x = 2 counts. Without corners the
// loop doesn't run, and the result is false.
bool PolygonCollider2D::Contains(Vector2 point) const {
    bool inside = false;
    const Vector2 p = point - offset;
    for (std::size_t i = 0, previous = corners.size() - 1; i < corners.size(); previous = i++) {
        const Vector2 a = corners[i], b = corners[previous];
        // The first condition also excludes horizontal edges, for which the division would be by
        // zero. As the comparison is strict on one side only, a corner at the height of the point
        // isn't counted for both edges when the outline passes through it.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

Rect PolygonCollider2D::LocalBounds() const {
    const Rect bounds = BoundingBox(corners);
    // The corners are relative to `offset`, so the box is shifted by it, just as Contains()
    // subtracts it from the point.
    return {bounds.x + offset.x, bounds.y + offset.y, bounds.width, bounds.height};
}

void PolygonCollider2D::Describe(Base::Fields& f) {
    Collider2D::Describe(f);
    FIELDS(f, corners);
}

} // namespace Engine
