#include "match3/screen/windows/PanelMotion.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"

namespace Puzzle::Match3 {

void PanelSlide::Describe(Base::Fields& f) { FIELDS(f, hiddenOffset, slideTime); }

void PanelSlide::SlideTo(Engine::SceneObject& panel, Base::Vector2 offset) {
    Engine::RectTransform& rectangle = *panel.Rectangle();
    if (!place) place = rectangle.AnchoredPosition();
    Engine::MoveAnchoredTo(rectangle, *place + offset, slideTime).SetTag(panel);
}

void PanelSlide::Reset(Engine::SceneObject& panel) const {
    Engine::App().tweens.CompleteAll(panel);
    if (place) panel.Rectangle()->SetAnchoredPosition(*place);
}

namespace {

constexpr float FallTime = 0.4f; // seconds

/// Where the panel is just out of sight, as seen from its place.
Base::Vector2 WayOut(const Engine::SceneObject& panel) {
    const Engine::RectTransform& rectangle = *panel.Rectangle();
    return {0, rectangle.ParentRectangle()->OwnRect().height / 2 + rectangle.OwnRect().height};
}

} // namespace

Engine::Tween FallIn(Engine::SceneObject& panel) {
    const Base::Vector2 place = panel.Rectangle()->AnchoredPosition();
    panel.Rectangle()->SetAnchoredPosition(place + WayOut(panel));
    return Engine::MoveAnchoredTo(*panel.Rectangle(), place, FallTime).SetEase(Engine::Ease::OutBack);
}

Engine::Tween FallOut(Engine::SceneObject& panel) {
    const Base::Vector2 place = panel.Rectangle()->AnchoredPosition();
    return Engine::MoveAnchoredTo(*panel.Rectangle(), place - WayOut(panel), FallTime).SetEase(Engine::Ease::InBack);
}

void SlideInFromLeft(Engine::SceneObject& counter, float delay, float seconds) {
    Engine::App().tweens.CompleteAll(counter); // it is in its place then
    Engine::RectTransform& rectangle = *counter.Rectangle();
    const Base::Vector2 place = rectangle.AnchoredPosition();
    rectangle.SetAnchoredPosition(place - Base::Vector2(2 * rectangle.OwnRect().width, 0));
    Engine::MoveAnchoredTo(rectangle, place, seconds)
        .SetEase(Engine::Ease::OutBack)
        .SetDelay(delay)
        .TieTo(counter, Engine::WhenGone::CompleteWhenNotLive)
        .SetTag(counter);
}

std::optional<int> RisingNumber::Tick(DeltaTime dTime) {
    if (shown == target) {
        isRising = false;
        return std::nullopt;
    }
    isRising = shown && target > *shown;
    if (!isRising) {
        untilNext = DeltaTime::Zero;
        return shown = target;
    }
    untilNext = untilNext - dTime;
    if (untilNext > DeltaTime::Zero) return std::nullopt;
    untilNext = untilNext + DeltaTime(stepMs);
    return ++*shown;
}

} // namespace Puzzle::Match3
