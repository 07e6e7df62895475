#include "match3/screen/windows/PanelMotion.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"

namespace Puzzle::Match3 {

void PanelSlide::Describe(Base::Fields& f) { FIELDS(f, hiddenOffset, movement); }

void PanelSlide::SlideTo(Engine::SceneObject& panel, Base::Vector2 offset) {
    Engine::RectTransform& rectangle = *panel.Rectangle();
    if (!place) place = rectangle.AnchoredPosition();
    movement.Run(Engine::MoveAnchoredTo(rectangle, *place + offset, movement.duration)).SetTag(panel);
}

void PanelSlide::Reset(Engine::SceneObject& panel) const {
    Engine::App().tweens.CompleteAll(panel);
    if (place) panel.Rectangle()->SetAnchoredPosition(*place);
}

namespace {

constexpr float FallTime = 0.4f; // seconds

/// Returns the offset that moves a panel just out of the screen, with parts that stick out of it by up to half its
/// height.
Base::Vector2 WayOut(const Engine::SceneObject& panel, bool isUp) {
    const Engine::RectTransform& rectangle = *panel.Rectangle();
    const Base::Rect own = rectangle.OwnRect(), screen = rectangle.ParentRectangle()->OwnRect();
    const float place = panel.LocalPosition().y, more = own.height / 2;
    return {0, isUp ? screen.Max().y - place - own.y + more : screen.y - place - own.Max().y - more};
}

} // namespace

Engine::Tween FallIn(Engine::SceneObject& panel) {
    const Base::Vector2 place = panel.Rectangle()->AnchoredPosition();
    panel.Rectangle()->SetAnchoredPosition(place + WayOut(panel, true));
    return Engine::MoveAnchoredTo(*panel.Rectangle(), place, FallTime).SetEase(Engine::Ease::OutBack);
}

Engine::Tween FallOut(Engine::SceneObject& panel) {
    const Base::Vector2 place = panel.Rectangle()->AnchoredPosition();
    return Engine::MoveAnchoredTo(*panel.Rectangle(), place + WayOut(panel, false), FallTime)
        .SetEase(Engine::Ease::InBack);
}

Engine::Sequence DropIn(Engine::SceneObject& panel, float delay) {
    constexpr float seconds = 0.21f, bounce = 40;
    Engine::RectTransform& rectangle = *panel.Rectangle();
    const Base::Vector2 place = rectangle.AnchoredPosition();
    rectangle.SetAnchoredPosition(place + WayOut(panel, true));
    Engine::Sequence way = Engine::NewSequence();
    way.AppendPause(delay);
    way.Append(
        Engine::MoveAnchoredTo(rectangle, place - Base::Vector2(0, bounce), seconds).SetEase(Engine::Ease::InSine));
    way.Append(Engine::MoveAnchoredTo(rectangle, place, seconds).SetEase(Engine::Ease::OutCirc));
    return way;
}

std::optional<int> RisingNumber::Tick(DeltaTime dTime) {
    if (shown == target) {
        isRising = false;
        return std::nullopt;
    }
    isRising = shown && target > *shown;
    if (!isRising) return shown = target;
    untilNext = untilNext - dTime;
    if (untilNext > DeltaTime::Zero) return std::nullopt;
    untilNext = untilNext + DeltaTime(stepMs);
    return ++*shown;
}

} // namespace Puzzle::Match3
