#include "minigames/framework/ui/RepeatAction.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void RepeatAction::StartCalling() {
    waited = 0;
    number = 0;
    isCalling = true;
}

void RepeatAction::StopCalling(bool withReset) {
    isCalling = false;
    if (withReset) calls = number = 0;
}

void RepeatAction::CallAction() {
    ++number;
    if (const auto act = action) act(number); // which may end it
}

void RepeatAction::Update(float seconds) {
    if (!isCalling || !pauses) return;
    waited += seconds;
    if (waited <= pauses.At(float(calls))) return;
    waited = 0;
    ++calls;
    CallAction();
}

void RepeatActionButton::Init(std::function<void(int)> newAction, const Base::Curve& newPauses, bool callOnPressDown) {
    repeated = {std::move(newAction), newPauses};
    isAtOnce = callOnPressDown;
}

void RepeatActionButton::OnPointerDown(Engine::PointerEvent&) {
    if (!Object().Get<Engine::Button>()->CanBeUsed()) return;
    repeated.StartCalling();
    if (isAtOnce) repeated.CallAction();
}

void RepeatActionButton::Update() { repeated.Update(Engine::App().clock.Delta()); }

} // namespace QuonMinigames
