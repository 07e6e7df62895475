/*
 * Turns a point of the camera picture into a ray and measures where that ray meets a mesh. The
 * raycast templates of the header call ViewportRay() once and DistanceTo() for each candidate
 * renderer, then sort by the distances, which must therefore be in world units.
 */
#include "spare/minigames/repair/RaycastTarget.h"

namespace Minigames::Screws {

using Base::Vector3;

Engine::Ray ViewportRay(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const Engine::View view = camera.GetView();
    const Vector3 from = view.ViewportToWorld({viewportCoords.x, viewportCoords.y, 0});
    // The point at depth 1 gives just the direction. Distances count from the point at depth 0,
    // where the ray begins.
    return {from, (view.ViewportToWorld({viewportCoords.x, viewportCoords.y, 1}) - from).Normalized()};
}

std::optional<float> DistanceTo(const Engine::MeshRenderer& renderer, const Engine::Ray& ray) {
    if (!renderer.mesh) return std::nullopt;
    // `direction` is not normalized in the space of the mesh, so distances along the ray are the same as in the world.
    const Vector3 origin = renderer.Object().WorldToLocal(ray.origin),
                  direction = renderer.Object().WorldToLocal(ray.At(1)) - origin;
    const auto& corners = renderer.mesh->Vertices();
    const auto& triangles = renderer.mesh->Triangles();
    std::optional<float> nearest;
    // Three indices make a triangle. An incomplete group at the end is skipped, and an empty mesh
    // gives no hit.
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vector3 a = corners[triangles[i]].position;
        const Vector3 ab = corners[triangles[i + 1]].position - a, ac = corners[triangles[i + 2]].position - a;
        const Vector3 directionCrossAc = Base::Cross(direction, ac);
        // The sign tells which side of the triangle faces the ray. It is not tested, so both sides
        // can be hit.
        const float determinant = Base::Dot(ab, directionCrossAc);
        if (determinant == 0) continue; // parallel to the ray
        const Vector3 fromA = origin - a, fromACrossAb = Base::Cross(fromA, ab);
        const float u = Base::Dot(fromA, directionCrossAc) / determinant,
                    v = Base::Dot(direction, fromACrossAb) / determinant;
        const float distance = Base::Dot(ac, fromACrossAb) / determinant;
        // The hit is at a + u * ab + v * ac. With u = 0.7 and v = 0.5 the sum is 1.2, so the point
        // lies beyond the edge opposite `a`. A negative distance is behind the start of the ray.
        if (u < 0 || v < 0 || u + v > 1 || distance < 0) continue;
        if (!nearest || distance < *nearest) nearest = distance;
    }
    return nearest;
}

} // namespace Minigames::Screws
