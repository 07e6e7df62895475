/*
 * Spreads rings over the canvases, gives each the colour of one brush, and tells where paint is
 * still wanted. Show builds the list of rings anew, and the later calls and the animation work on
 * that list. Filling a place shortens it without changing the order, which decides the ring that
 * is found first.
 */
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

namespace {

/// From the middle of a canvas. The whole ring lies on it, and the next one is far away.
Base::Vector2 PlaceOn(const PaintingMinigames::Canvas& canvas, std::size_t index, int count) {
    constexpr float ring = 4.8f; // from its middle, with a little room
    // Clamped, so on a small canvas the ring sits in the middle: a side of 20 leaves 10 - 4.8 =
    // 5.2, a side of 8 leaves 0.
    const Base::Vector2 room(std::max(canvas.BoundsSize.x / 2 - ring, 0.0f),
                             std::max(canvas.BoundsSize.z / 2 - ring, 0.0f));
    constexpr std::array<Base::Vector2, 6> places = {
        {{-0.15f, 0.13f}, {0.71f, -0.76f}, {-0.79f, 0.79f}, {-0.79f, -0.53f}, {0.85f, 0.5f}, {0.15f, -1}}};
    // With a count of 5 the angles are 72, 144, 216 degrees and so on. The table for the other
    // canvases repeats after six places.
    const float angle = 2 * Base::Pi * (float(index) / float(count) + 0.2f), wreath = 0.75f;
    const Base::Vector2 share =
        canvas.isRound ? Base::Vector2(std::cos(angle), std::sin(angle)) * wreath : places[index % places.size()];
    return {share.x * room.x, share.y * room.y};
}

} // namespace

void EmptyPlaces::Show(const std::vector<Engine::Ref<PaintingMinigames::Canvas>>& canvases, int count,
                       const std::vector<BlotBrush>& brushes) {
    Hide();
    time = 0;
    const auto ring = Engine::App().content.Load<Engine::SceneObject>("minigames/painting/EmptyPlace");
    for (std::size_t i = 0; ring && i < std::size_t(count); ++i) {
        const auto& canvas = *canvases[i % canvases.size()];
        // With two canvases, rings 0 to 3 get the places 0, 1, 1, 2, so the two don't begin with
        // the same one.
        const Base::Vector2 spot = PlaceOn(canvas, i / canvases.size() + i % canvases.size(), count);
        Engine::SceneObject& place = Engine::Copy(*ring, &Object());
        place.SetPosition(canvas.Object().LocalToWorld({spot.x, canvas.UpperPlaneY(), spot.y}));
        // The divisor is at least 1, so without brushes the index is 0 and the ring keeps its own
        // colour.
        const std::size_t brush = i % std::max<std::size_t>(brushes.size(), 1);
        if (!brushes.empty()) place.Get<Engine::SpriteRenderer>()->color = brushes[brush].blotBallColor;
        rings.push_back({&place, static_cast<int>(brush)});
    }
}

void EmptyPlaces::Hide() {
    for (auto& ring : rings) ring.object->Destroy();
    rings.clear();
}

bool EmptyPlaces::Ring::Holds(Vector3 place) const {
    constexpr float reach = 6.5f; // a little more than a ring
    // Height is ignored: 5 and 4 away along x and z gives 6.4, which is inside; 5 and 5 gives
    // 7.07, which is not.
    const Vector3 way = object->Position() - place;
    return std::hypot(way.x, way.z) < reach;
}

void EmptyPlaces::Fill(Vector3 place) {
    std::erase_if(rings, [place](Ring& ring) {
        const bool isFilled = ring.Holds(place);
        if (isFilled) ring.object->Destroy();
        return isFilled;
    });
}

std::optional<int> EmptyPlaces::BrushAt(Vector3 place) const {
    const auto found = std::ranges::find_if(rings, [place](const Ring& ring) { return ring.Holds(place); });
    return found == rings.end() ? std::nullopt : std::optional(found->brush);
}

std::optional<Vector3> EmptyPlaces::Next() const {
    return rings.empty() ? std::nullopt : std::optional(rings.front().object->Position());
}

/// They breathe, one after the other.
void EmptyPlaces::Update() {
    time += Engine::App().clock.Delta();
    for (std::size_t i = 0; i < rings.size(); ++i) {
        // Full size is reached after a quarter of a second. The index shifts the phase of the
        // breathing by one radian per ring.
        const float breath = std::sin(time * 4 - float(i)), coming = std::min(time * 4, 1.0f);
        rings[i].object->SetLocalScale(Vector3::One * (coming * (1 + 0.06f * breath)));
    }
}

} // namespace QuonMinigames::Pendulum
