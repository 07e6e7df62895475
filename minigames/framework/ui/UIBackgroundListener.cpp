#include "minigames/framework/ui/UIBackgroundListener.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

#include <cmath>

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

Base::Vector2 MainPanelEvent::TouchViewportPoint() const {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return {TouchPoint.x / screen.x, TouchPoint.y / screen.y};
}

Base::Vector2 MainPanelEvent::TouchViewportDelta() const {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return {TouchDelta.x / (isPatient ? screen.x : screen.y), TouchDelta.y / screen.y};
}

void UIBackgroundListener::RaiseEvent(Type type, Base::Vector2 delta) {
    OnTouch.Raise({.EventType = type, .TouchPoint = currentPoint, .TouchDelta = delta, .isPatient = isPatient});
}

/// Whether two points are further apart than `threshold`, a fraction of the screen.
static bool IsOverThreshold(Base::Vector2 a, Base::Vector2 b, float threshold) {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return std::hypot((a.x - b.x) / screen.x, (a.y - b.y) / screen.y) > threshold;
}

bool UIBackgroundListener::Tap::IsFollowedBy(const Tap& next) const {
    constexpr float maxDistance = 0.05f;
    constexpr double maxSeconds = 0.3;
    return time >= 0 && next.time - time <= maxSeconds && !IsOverThreshold(point, next.point, maxDistance);
}

void UIBackgroundListener::OnPointerDown(Engine::PointerEvent&) {
    if (isPressed) return;
    isPressed = true;
    hasMovedFar = false;
    currentPoint = lastMovePoint = Engine::App().input.PointerPosition();
    const Tap previous = std::exchange(lastDown, {currentPoint, Engine::App().clock.UnscaledNow()});
    const bool isDouble = previous.IsFollowedBy(lastDown);
    if (!isDouble || !isPatient) RaiseEvent(Type::TouchDown);
    if (isDouble) RaiseEvent(Type::TouchDoubleDown);
}

void UIBackgroundListener::OnPointerUp(Engine::PointerEvent&) {
    constexpr double maxFastSeconds = 0.2;
    if (isPressed && !hasMovedFar) {
        currentPoint = Engine::App().input.PointerPosition();
        const Tap click{currentPoint, Engine::App().clock.UnscaledNow()};
        if (click.time - lastDown.time > maxFastSeconds)
            RaiseEvent(Type::TouchClick);
        else
            RaiseEvent(std::exchange(lastFastClick, click).IsFollowedBy(click) ? Type::TouchDoubleClick
                                                                               : Type::TouchFastClick);
    }
    Release();
}

void UIBackgroundListener::Release() {
    if (!std::exchange(isPressed, false)) return;
    currentPoint = Engine::App().input.PointerPosition();
    RaiseEvent(Type::TouchUp);
    if (std::exchange(wasMoved, false)) RaiseEvent(Type::TouchMoveEnd);
}

void UIBackgroundListener::Update() {
    if (!isPressed) return;
    const Base::Vector2 point = Engine::App().input.PointerPosition(), delta = point - lastMovePoint;
    currentPoint = point;
    constexpr float maxClickDistance = 0.06f;
    hasMovedFar = hasMovedFar || IsOverThreshold(point, lastDown.point, maxClickDistance);
    RaiseEvent(Type::TouchActive);
    constexpr float minSquaredMove = 0.0001f;
    if (isPatient ? hasMovedFar : Base::Dot(delta, delta) > minSquaredMove) {
        lastMovePoint = point;
        RaiseEvent(Type::TouchMove, delta);
        if (!std::exchange(wasMoved, true)) RaiseEvent(Type::TouchMoveBegin, delta);
    } else if (std::exchange(wasMoved, false)) {
        RaiseEvent(Type::TouchMoveEnd);
    }
}

} // namespace QuonMinigames
