#include "spare/minigames/repair/RaycastTarget.h"

namespace Minigames::Screws {

using Base::Vector3;

Engine::Ray ViewportRay(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const Engine::View view = camera.GetView();
    const Vector3 from = view.ViewportToWorld({viewportCoords.x, viewportCoords.y, 0});
    return {from, (view.ViewportToWorld({viewportCoords.x, viewportCoords.y, 1}) - from).Normalized()};
}

std::optional<float> DistanceTo(const Engine::MeshRenderer& body, const Engine::Ray& ray) {
    if (!body.mesh) return std::nullopt;
    // The distance as a share of the ray is the same in the space of the mesh.
    const Vector3 from = body.Object().WorldToLocal(ray.origin), way = body.Object().WorldToLocal(ray.At(1)) - from;
    const auto& corners = body.mesh->Corners();
    const auto& triangles = body.mesh->Triangles();
    std::optional<float> nearest;
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vector3 a = corners[triangles[i]].position;
        const Vector3 ab = corners[triangles[i + 1]].position - a, ac = corners[triangles[i + 2]].position - a;
        const Vector3 across = Base::Cross(way, ac);
        const float size = Base::Dot(ab, across);
        if (size == 0) continue; // parallel to the ray
        const Vector3 beside = from - a, up = Base::Cross(beside, ab);
        const float u = Base::Dot(beside, across) / size, v = Base::Dot(way, up) / size;
        const float distance = Base::Dot(ac, up) / size;
        if (u < 0 || v < 0 || u + v > 1 || distance < 0) continue;
        if (!nearest || distance < *nearest) nearest = distance;
    }
    return nearest;
}

} // namespace Minigames::Screws
