/*
 * Calls an action repeatedly while a button is held; the pause before each repetition is read from
 * a curve, and calls are counted from the press.
 */
#include "minigames/framework/ui/RepeatAction.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void RepeatAction::StartCalling() {
    waited = 0;
    callsSincePress = 0;
    isCalling = true;
}

void RepeatAction::StopCalling(bool withReset) {
    isCalling = false;
    if (withReset) repetitions = callsSincePress = 0;
}

void RepeatAction::CallAction() {
    ++callsSincePress;
    if (const auto copy = action) copy(callsSincePress); // the call may replace `action`
}

void RepeatAction::Update(float seconds) {
    if (!isCalling || !pauses) return;
    waited += seconds;
    // At most one call is made per frame, and time beyond the pause is dropped. `repetitions`
    // leaves out a call made directly on press, so the first repetition waits for At(0) even if
    // its action receives 2.
    if (waited <= pauses.At(float(repetitions))) return;
    waited = 0;
    ++repetitions;
    CallAction();
}

void RepeatActionButton::Init(std::function<void(int)> newAction, const Base::Curve& newPauses, bool callOnPressDown) {
    repetition = {std::move(newAction), newPauses};
    callsOnPress = callOnPressDown;
}

void RepeatActionButton::OnPointerDown(Engine::PointerEvent&) {
    if (!Object().Get<Engine::Button>()->CanBeUsed()) return;
    repetition.StartCalling();
    if (callsOnPress) repetition.CallAction();
}

void RepeatActionButton::Update() { repetition.Update(Engine::App().clock.Delta()); }

} // namespace QuonMinigames
