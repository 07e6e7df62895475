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
    const bool isNew = !std::exchange(isHeld, isPressed);
    if (!isPressed) return repeated.Begin(); // whoever was told of the click has asked already
    if (isNew) repeated.Begin(isAtOnce ? 0 : pauses.At(0));
    if (!repeated.IsDue(pauses, Engine::App().clock.Delta())) return;
    const auto act = action; // which may end it
    act();
}

} // namespace QuonMinigames
