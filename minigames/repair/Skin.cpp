#include "minigames/repair/Skin.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <utility>

namespace Minigames::Screws {

void Skin::Dent(const Engine::SceneObject& point) {
    const bool isFinal = finalPoint.Get() == &point;
    const auto isIt = [&point](const auto& own) { return own.Get() == &point; };
    if (!isFinal && std::ranges::none_of(directionsPoints, isIt)) return;
    current = isFinal ? &finalSettings : &regularSettings;
    if (atRest.empty()) {
        auto& mesh = Object().Get<Engine::MeshRenderer>()->mesh;
        atRest = mesh->Corners();
        const auto shared = std::exchange(mesh, std::make_shared<Engine::Mesh>()); // other objects share the mesh
        mesh->ChangeCorners() = atRest;
        mesh->ChangeTriangles() = shared->Triangles();
    }
    spot = Object().WorldToLocal(point.Position());
    way = Object().WorldToLocalDirection(point.LocalToWorldDirection(-Base::Vector3::Up));
    passed = 0;
}

void Skin::Update() {
    if (!current) return;
    const bool isOver = passed >= current->time;
    if (isOver)
        current = &defaultSettings;
    else
        passed += Engine::App().clock.Delta();
    const float strength = current->depth * current->curve.At(passed / current->time);
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeCorners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float near = Base::Clamp01(1 - (atRest[i].position - spot).Length() / current->range);
        corners[i].position = atRest[i].position + way * (strength * Base::SmoothStep(near));
    }
    if (isOver) current = nullptr;
}

} // namespace Minigames::Screws
