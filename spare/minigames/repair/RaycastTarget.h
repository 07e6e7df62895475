#pragma once

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <optional>

// Finds objects in 3D space that the player points at.
namespace Minigames::Screws {

/// Object that the player can point at. All meshes on it and below it count.
class RaycastTarget : public Engine::Component {
public:
    std::string raycastTargetId;

    bool IdEquals(std::string_view id) const { return raycastTargetId == id; }
    void Describe(Base::Fields& f) override { FIELDS(f, raycastTargetId); }
};

/// Returns the ray from the camera through a point of its picture. The coordinates are from 0 to 1.
Engine::Ray ViewportRay(const Engine::Camera& camera, Base::Vector2 viewportCoords);
/// Returns the distance at which the ray hits the mesh, or nothing if it misses.
std::optional<float> DistanceTo(const Engine::MeshRenderer& renderer, const Engine::Ray& ray);

/// Component that was hit by a ray, its distance from the camera, and the point that was hit.
template <class T>
struct RaycastHit {
    T* target;
    float distance;
    Base::Vector3 worldPoint;
};

/// Returns all components of type T whose meshes are at this point, the nearest first.
template <class T>
std::vector<RaycastHit<T>> TryRaycastAll(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const Engine::Ray ray = ViewportRay(camera, viewportCoords);
    std::vector<RaycastHit<T>> hits;
    for (const Engine::MeshRenderer* renderer : Engine::App().scenes.FindAll<Engine::MeshRenderer>()) {
        T* const target = renderer->Object().GetAbove<T>();
        const auto distance = target ? DistanceTo(*renderer, ray) : std::nullopt;
        if (distance) hits.push_back({target, *distance, ray.At(*distance)});
    }
    std::ranges::stable_sort(hits, {}, &RaycastHit<T>::distance);
    for (auto hit = hits.begin(); hit != hits.end(); ++hit)
        hits.erase(std::remove_if(hit + 1, hits.end(), [&](auto& other) { return other.target == hit->target; }),
                   hits.end());
    return hits;
}

/// Returns the nearest component, or null.
template <class T>
T* TryRaycast(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const auto hits = TryRaycastAll<T>(camera, viewportCoords);
    return hits.empty() ? nullptr : hits.front().target;
}

/// Returns the nearest target with this id, and the point that was hit. An empty id fits all targets.
template <class T = RaycastTarget>
std::optional<RaycastHit<T>> GetRaycastTarget(const Engine::Camera& camera, Base::Vector2 viewportCoords,
                                              std::string_view raycastTargetId = {}) {
    for (const auto& hit : TryRaycastAll<T>(camera, viewportCoords))
        if (raycastTargetId.empty() || hit.target->IdEquals(raycastTargetId)) return hit;
    return std::nullopt;
}

inline bool CanRaycastTarget(const Engine::Camera& camera, Base::Vector2 viewportCoords,
                             std::string_view raycastTargetId = {}) {
    return GetRaycastTarget(camera, viewportCoords, raycastTargetId).has_value();
}

} // namespace Minigames::Screws
