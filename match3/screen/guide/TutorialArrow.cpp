/*
 * Places an arrow beside a target and swings it away and back. Show() keeps the direction and the
 * point where the tip rests, and Update() derives the position from these and the running time in
 * each frame. Area() uses the same two values, so it covers the whole swing and does not change
 * while the arrow moves.
 */
#include "match3/screen/guide/TutorialArrow.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"

#include <cmath>
#include <numbers>

namespace Puzzle::Match3 {

using Base::Vector2;

namespace {

constexpr float Swing = 34; // units of the canvas

struct Heading {
    Vector2 forward;
    float degrees;
};
/// Returns the direction as a vector, and the rotation of the picture, which points up.
Heading HeadingOf(TutorialArrowDirection direction) {
    switch (direction) {
    case TutorialArrowDirection::Down: return {{0, -1}, 180};
    case TutorialArrowDirection::Left: return {{-1, 0}, 90};
    case TutorialArrowDirection::Right: return {{1, 0}, -90};
    default: return {{0, 1}, 0};
    }
}

} // namespace

void TutorialArrow::Show(TutorialArrowDirection newDirection, Base::Rect target) {
    direction = newDirection;
    const Vector2 forward = HeadingOf(direction).forward, gap(12, 12);
    // `forward` is zero on one axis, so only the other one shifts. For a target of 100 x 60 around
    // (0, 0) and Down, the tip is at (0, 42): 12 above the upper edge.
    tip = target.Center() - forward * (target.Size() / 2 + gap);
    Object().SetActive(true);
    Update();
}

void TutorialArrow::Hide() {
    // The next Show() begins with the tip at its resting point.
    time = 0;
    Object().SetActive(false);
}

Base::Rect TutorialArrow::Area() const {
    const Vector2 size = Object().Rectangle()->Size(), forward = HeadingOf(direction).forward;
    const float length = size.y + Swing;
    const Vector2 center = tip - forward * (length / 2);
    // The size is that of the unrotated picture, so its height counts along the direction, also
    // when the arrow lies sideways.
    const Vector2 areaSize = forward.x == 0 ? Vector2(size.x, length) : Vector2(length, size.x);
    return {center.x - areaSize.x / 2, center.y - areaSize.y / 2, areaSize.x, areaSize.y};
}

void TutorialArrow::Update() {
    time += Engine::App().clock.UnscaledDelta();
    const auto [forward, degrees] = HeadingOf(direction);
    constexpr float Pace = 1.3f; // swings per second
    // Runs from 0 to Swing and back, and is never negative, so the tip does not come nearer to the
    // target than `tip`.
    const float offset = (0.5f - 0.5f * std::cos(time * Pace * 2 * std::numbers::pi_v<float>)) * Swing;
    const Vector2 center = tip - forward * (offset + Object().Rectangle()->Size().y / 2);
    Object().SetLocalPosition({center.x, center.y, 0});
    Object().SetLocalEuler({0, 0, degrees});
}

} // namespace Puzzle::Match3
