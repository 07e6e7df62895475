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

void UIBackgroundListener::Tell(Type type, Base::Vector2 delta) {
    OnTouch.Raise({.EventType = type, .TouchPoint = lastPoint, .TouchDelta = delta, .isPatient = isPatient});
}

/// Whether two points are further apart than `threshold`, in shares of the screen.
static bool IsOverThreshold(Base::Vector2 a, Base::Vector2 b, float threshold) {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return std::hypot((a.x - b.x) / screen.x, (a.y - b.y) / screen.y) > threshold;
}

bool UIBackgroundListener::Tap::IsFollowedBy(const Tap& next) const {
    constexpr float nearby = 0.05f;
    constexpr double soon = 0.3;
    return time >= 0 && next.time - time <= soon && !IsOverThreshold(point, next.point, nearby);
}

void UIBackgroundListener::OnPointerDown(Engine::PointerEvent&) {
    if (isPressed) return;
    isPressed = true;
    hasLeft = false;
    lastPoint = movedTo = Engine::App().input.PointerPosition();
    const Tap before = std::exchange(lastDown, {lastPoint, Engine::App().clock.UnscaledNow()});
    const bool isDouble = before.IsFollowedBy(lastDown);
    if (!isDouble || !isPatient) Tell(Type::TouchDown);
    if (isDouble) Tell(Type::TouchDoubleDown);
}

void UIBackgroundListener::OnPointerUp(Engine::PointerEvent&) {
    constexpr double fast = 0.2;
    if (isPressed && !hasLeft) {
        lastPoint = Engine::App().input.PointerPosition();
        const Tap click{lastPoint, Engine::App().clock.UnscaledNow()};
        if (click.time - lastDown.time > fast)
            Tell(Type::TouchClick);
        else
            Tell(std::exchange(lastFastClick, click).IsFollowedBy(click) ? Type::TouchDoubleClick
                                                                         : Type::TouchFastClick);
    }
    Release();
}

void UIBackgroundListener::Release() {
    if (!std::exchange(isPressed, false)) return;
    lastPoint = Engine::App().input.PointerPosition();
    Tell(Type::TouchUp);
    if (std::exchange(wasMoved, false)) Tell(Type::TouchMoveEnd);
}

void UIBackgroundListener::Update() {
    if (!isPressed) return;
    const Base::Vector2 now = Engine::App().input.PointerPosition(), delta = now - movedTo;
    lastPoint = now;
    constexpr float far = 0.06f;
    hasLeft = hasLeft || IsOverThreshold(now, lastDown.point, far);
    Tell(Type::TouchActive);
    constexpr float still = 0.0001f;
    if (isPatient ? hasLeft : Base::Dot(delta, delta) > still) {
        movedTo = now;
        Tell(Type::TouchMove, delta);
        if (!std::exchange(wasMoved, true)) Tell(Type::TouchMoveBegin, delta);
    } else if (std::exchange(wasMoved, false)) {
        Tell(Type::TouchMoveEnd);
    }
}

} // namespace QuonMinigames
