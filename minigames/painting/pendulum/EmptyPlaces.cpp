#include "minigames/painting/pendulum/EmptyPlaces.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace QuonMinigames::Pendulum {

using Base::Vector3;

void EmptyPlaces::Show(const std::vector<Engine::Ref<PaintingMinigames::Canvas>>& canvases, int count,
                       const std::vector<BlotBrush>& brushes) {
    // In shares of a canvas. The next one is far away.
    constexpr std::array<Base::Vector2, 6> places = {
        {{-0.05f, 0.05f}, {0.24f, -0.29f}, {-0.27f, 0.3f}, {-0.27f, -0.2f}, {0.29f, 0.19f}, {0.05f, -0.38f}}};
    Hide();
    time = 0;
    const auto ring = Engine::App().content.Load<Engine::SceneObject>("minigames/painting/EmptyPlace");
    for (std::size_t i = 0; ring && i < std::size_t(count); ++i) {
        const auto& canvas = *canvases[i % canvases.size()];
        const Base::Vector2 share = places[(i / canvases.size() + i % canvases.size()) % places.size()];
        Engine::SceneObject& place = Engine::Copy(*ring, &Object());
        place.SetPosition(canvas.Object().LocalToWorld(
            {share.x * canvas.BoundsSize.x, canvas.UpperPlaneY(), share.y * canvas.BoundsSize.z}));
        if (!brushes.empty()) place.Get<Engine::SpriteRenderer>()->color = brushes[i % brushes.size()].blotBallColor;
        rings.emplace_back(&place);
    }
}

void EmptyPlaces::Hide() {
    for (auto& ring : rings) ring->Destroy();
    rings.clear();
}

void EmptyPlaces::Fill(Vector3 place) {
    constexpr float reach = 6.5f; // a little more than a ring
    std::erase_if(rings, [place](auto& ring) {
        const Vector3 way = ring->Position() - place;
        const bool isFilled = std::hypot(way.x, way.z) < reach;
        if (isFilled) ring->Destroy();
        return isFilled;
    });
}

std::optional<Vector3> EmptyPlaces::Next() const {
    return rings.empty() ? std::nullopt : std::optional(rings.front()->Position());
}

/// They breathe, one after the other.
void EmptyPlaces::Update() {
    time += Engine::App().clock.Delta();
    for (std::size_t i = 0; i < rings.size(); ++i) {
        const float breath = std::sin(time * 4 - float(i)), coming = std::min(time * 4, 1.0f);
        rings[i]->SetLocalScale(Vector3::One * (coming * (1 + 0.06f * breath)));
    }
}

} // namespace QuonMinigames::Pendulum
