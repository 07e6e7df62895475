#include "minigames/framework/ui/UIBackgroundListener.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

Base::Vector2 MainPanelEvent::TouchViewportPoint() const {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return {TouchPoint.x / screen.x, TouchPoint.y / screen.y};
}

Base::Vector2 MainPanelEvent::TouchViewportDelta() const { return TouchDelta / Engine::App().screen.Size().y; }

void UIBackgroundListener::Tell(Type type, Base::Vector2 delta) {
    OnTouch.Raise({.EventType = type, .TouchPoint = lastPoint, .TouchDelta = delta});
}

void UIBackgroundListener::OnPointerDown(Engine::PointerEvent&) {
    if (isPressed) return;
    isPressed = true;
    lastPoint = Engine::App().input.PointerPosition();
    Tell(Type::TouchDown);
}

void UIBackgroundListener::OnPointerUp(Engine::PointerEvent&) { Release(); }

void UIBackgroundListener::Release() {
    if (!std::exchange(isPressed, false)) return;
    lastPoint = Engine::App().input.PointerPosition();
    Tell(Type::TouchUp);
    if (std::exchange(wasMoved, false)) Tell(Type::TouchMoveEnd);
}

void UIBackgroundListener::Update() {
    if (!isPressed) return;
    const Base::Vector2 delta = Engine::App().input.PointerPosition() - lastPoint;
    lastPoint += delta;
    Tell(Type::TouchActive);
    constexpr float still = 0.0001f;
    if (Base::Dot(delta, delta) > still) {
        Tell(Type::TouchMove, delta);
        if (!std::exchange(wasMoved, true)) Tell(Type::TouchMoveBegin, delta);
    } else if (std::exchange(wasMoved, false)) {
        Tell(Type::TouchMoveEnd);
    }
}

} // namespace QuonMinigames
