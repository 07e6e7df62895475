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

struct Way {
    Vector2 way;
    float degrees;
};
/// Returns the direction as a vector, and the rotation of the picture, which points up.
Way WayOf(TutorialArrowDirection direction) {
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
    const Vector2 way = WayOf(direction).way, gap(12, 12);
    tip = target.Center() - way * (target.Size() / 2 + gap);
    Object().SetActive(true);
    Update();
}

void TutorialArrow::Hide() {
    time = 0;
    Object().SetActive(false);
}

Base::Rect TutorialArrow::Area() const {
    const Vector2 size = Object().Rectangle()->Size(), way = WayOf(direction).way;
    const float length = size.y + Swing;
    const Vector2 middle = tip - way * (length / 2);
    const Vector2 room = way.x == 0 ? Vector2(size.x, length) : Vector2(length, size.x);
    return {middle.x - room.x / 2, middle.y - room.y / 2, room.x, room.y};
}

void TutorialArrow::Update() {
    time += Engine::App().clock.UnscaledDelta();
    const auto [way, degrees] = WayOf(direction);
    constexpr float Pace = 1.3f; // swings per second
    const float back = (0.5f - 0.5f * std::cos(time * Pace * 2 * std::numbers::pi_v<float>)) * Swing;
    const Vector2 middle = tip - way * (back + Object().Rectangle()->Size().y / 2);
    Object().SetLocalPosition({middle.x, middle.y, 0});
    Object().SetLocalEuler({0, 0, degrees});
}

} // namespace Puzzle::Match3
