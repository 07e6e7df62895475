#pragma once

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <optional>

/// For crafts in which the player points at things in space.
namespace Minigames::Screws {

/// The player can point at it: at all meshes on and below its object.
class RaycastTarget : public Engine::Component {
public:
    std::string raycastTargetId;

    bool IdEquals(std::string_view id) const { return raycastTargetId == id; }
    void Describe(Base::Fields& f) override { FIELDS(f, raycastTargetId); }
};

/// Along what a camera sees at a point of its picture, from 0 to 1.
Engine::Ray ViewportRay(const Engine::Camera& camera, Base::Vector2 viewportCoords);
/// How far away the look meets the mesh, if it does.
std::optional<float> DistanceTo(const Engine::MeshRenderer& body, const Engine::Ray& ray);

template <class T>
struct RaycastHit {
    T* target;
    float distance;
    Base::Vector3 worldPoint;
};

/// Every component of a kind whose body lies there, the nearest first.
template <class T>
std::vector<RaycastHit<T>> TryRaycastAll(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const Engine::Ray ray = ViewportRay(camera, viewportCoords);
    std::vector<RaycastHit<T>> hits;
    for (const Engine::MeshRenderer* body : Engine::App().scenes.FindAll<Engine::MeshRenderer>()) {
        T* const target = body->Object().GetAbove<T>();
        const auto distance = target ? DistanceTo(*body, ray) : std::nullopt;
        if (distance) hits.push_back({target, *distance, ray.At(*distance)});
    }
    std::ranges::stable_sort(hits, {}, &RaycastHit<T>::distance);
    for (auto hit = hits.begin(); hit != hits.end(); ++hit)
        hits.erase(std::remove_if(hit + 1, hits.end(), [&](auto& other) { return other.target == hit->target; }),
                   hits.end());
    return hits;
}

/// The nearest one, or none.
template <class T>
T* TryRaycast(const Engine::Camera& camera, Base::Vector2 viewportCoords) {
    const auto hits = TryRaycastAll<T>(camera, viewportCoords);
    return hits.empty() ? nullptr : hits.front().target;
}

/// The nearest target, also where on it; without an id any will do.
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
