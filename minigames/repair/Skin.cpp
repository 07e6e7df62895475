/*
 * Presses a short dent into a mesh. Dent() chooses the settings and the place, and Update() moves
 * the vertices from their rest positions each frame until the time is over, then applies
 * `defaultSettings` once and stops.
 */
#include "minigames/repair/Skin.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <utility>

namespace Minigames::Screws {

void Skin::Dent(const Engine::SceneObject& point) {
    const bool isFinal = finalPoint.Get() == &point;
    const auto isPoint = [&point](const auto& object) { return object.Get() == &point; };
    if (!isFinal && std::ranges::none_of(directionsPoints, isPoint)) return;
    current = isFinal ? &finalSettings : &regularSettings;
    // The first dent stores the rest positions and gives this object its own mesh. Later dents
    // reuse both.
    if (atRest.empty()) {
        auto& mesh = Object().Get<Engine::MeshRenderer>()->mesh;
        atRest = mesh->Vertices();
        const auto sharedMesh = std::exchange(mesh, std::make_shared<Engine::Mesh>()); // other objects share the mesh
        mesh->ChangeVertices() = atRest;
        mesh->ChangeTriangles() = sharedMesh->Triangles();
    }
    dentCenter = Object().WorldToLocal(point.Position());
    // Vertices are in local space, so the direction is converted like the centre.
    dentDirection = Object().WorldToLocalDirection(point.LocalToWorldDirection(-Base::Vector3::Up));
    elapsed = 0;
}

void Skin::Update() {
    if (!current) return;
    const bool isOver = elapsed >= current->time;
    if (isOver)
        current = &defaultSettings;
    else
        elapsed += Engine::App().clock.Delta();
    const float strength = current->depth * current->curve.At(elapsed / current->time);
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeVertices();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // With a range of 0.25, a vertex 0.125 away gets a closeness of 0.5, and from 0.25 on it
        // gets 0.
        const float closeness = Base::Clamp01(1 - (atRest[i].position - dentCenter).Length() / current->range);
        // Starts from `atRest`, so offsets don't add up over frames, and a new dent replaces a
        // running one.
        corners[i].position = atRest[i].position + dentDirection * (strength * Base::SmoothStep(closeness));
    }
    if (isOver) current = nullptr;
}

} // namespace Minigames::Screws
