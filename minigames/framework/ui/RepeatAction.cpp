#include "minigames/framework/ui/RepeatAction.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void RepeatActionButton::Init(std::function<void()> newAction, const Base::Curve& newPauses, bool callOnPressDown) {
    action = std::move(newAction);
    pauses = newPauses;
    isAtOnce = callOnPressDown;
    repeated.Begin();
}

void RepeatActionButton::Update() {
    if (!action) return;
    const bool isPressed = Object().Get<Engine::Button>()->GetState() == Engine::Control::State::Pressed;
    if (!std::exchange(isHeld, isPressed) && isPressed) repeated.Begin(isAtOnce ? 0 : pauses.At(0));
    if (!isPressed || !repeated.IsDue(pauses, Engine::App().clock.Delta())) return;
    const auto act = action; // which may end it
    act();
}

} // namespace QuonMinigames
