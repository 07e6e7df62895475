/*
 * Gives buttons their sound, their movement under the finger and their locks. PressButtonAnimation
 * is a small state machine: OnPointerDown() starts a test, Update() turns it into a press or drops
 * it, and OnPointerUp() springs back and leaves the start of the button's pause to the next
 * Update(). UnlockIcon runs from Enable() to OnAnimationFinished(), and ignores calls to Enable()
 * in between.
 */
#include "ui/widgets/Buttons.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "ui/frames/UiServicesProvider.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;

// --- ButtonPlaySound

/// Returns true for buttons and tabs that have the usual sound without a component for it.
static bool HasUsualSound(const Engine::SceneObject& control) {
    return control.GetAbove<BaseFrame>() || control.GetAbove<Puzzle::Match3::UIWindowControlBase>();
}

std::string ButtonPlaySound::SoundOf(const Engine::Control& control) {
    const UiManager* ui = UiManager::Instance();
    if (!ui) return {};
    const auto* sound = control.Object().Get<ButtonPlaySound>();
    if (!sound) return HasUsualSound(control.Object()) ? ui->Config->GetButtonSound(ButtonSoundTypes::Default) : "";
    // A disabled component silences the control, whereas a missing one leaves it the usual sound.
    if (!sound->IsEnabled()) return {};
    return sound->SoundType == ButtonSoundTypes::Custom ? sound->CustomSoundName
                                                        : ui->Config->GetButtonSound(sound->SoundType);
}

// --- PressButtonAnimation

namespace {
constexpr float DistanceThreshold = 10; // pixels that turn a press into a drag
} // namespace

void PressButtonAnimation::Created() {
    // The control has to be found first, as its picture is the default object to shrink. Without a
    // picture, the component's own object shrinks.
    if (!selectable) selectable = Object().Get<Engine::Control>();
    const auto* const graphic = selectable ? selectable->Target() : nullptr;
    if (!animatableTransform) animatableTransform = graphic ? &graphic->Object() : &Object();
    // Every later scale is derived from this one, so changes that other code makes to the scale
    // afterwards are not kept.
    initScale = animatableTransform->LocalScale();
    // Only lengthens the pause: with a delay of 0.3, a button with a rest of 0.1 gets 0.3, and one
    // with 0.5 keeps it.
    if (auto* button = Button()) button->rest = std::max(button->rest, interactableDelay);
}

// Null if there is no control or if it isn't a button, so callers must check the result.
Engine::Button* PressButtonAnimation::Button() const { return dynamic_cast<Engine::Button*>(selectable.Get()); }

bool PressButtonAnimation::CanBePressed() const {
    return selectable && selectable->CanBeUsed() && !(Button() && Button()->IsResting());
}

void PressButtonAnimation::OnPointerDown(Engine::PointerEvent& event) {
    if (state == State::Pressed) return; // by another finger or the mouse
    state = State::Testing;
    downPosition = event.position;
    untilPressed = testingTime;
}

void PressButtonAnimation::Update() {
    auto* const button = Button();
    // Not in OnPointerUp(), which comes before the click: a resting button would ignore it.
    if (std::exchange(isReleased, false) && button && !button->IsResting()) button->Rest();
    if (state != State::Testing) return;
    untilPressed -= App().clock.Delta();
    if (untilPressed > 0) return;
    // Decided once, when the testing time has run out. With 0.064 seconds and frames of 0.0167,
    // that is in the fourth update. A finger more than 10 pixels away by then is dragging, and the
    // object doesn't shrink.
    const bool hasMoved = (App().input.PointerPosition() - downPosition).Length() > DistanceThreshold;
    state = hasMoved || !CanBePressed() ? State::Normal : State::Pressed;
    if (state == State::Pressed) ScaleTo(initScale * downScale, animationSpeed, Engine::Ease::InSine);
}

void PressButtonAnimation::OnPointerUp(Engine::PointerEvent& event) {
    isReleased = true;
    const State previousState = std::exchange(state, State::Normal);
    // A quick tap ends while the test is still running, so the object hasn't shrunk yet. It is set
    // to the small scale at once below, and grows back in 0.07 * 5 = 0.35 seconds, slowly enough
    // to be seen.
    const bool isTap = previousState == State::Testing && (event.position - downPosition).Length() < DistanceThreshold;
    const bool canBePressed = CanBePressed();
    animation.Complete();
    if (isTap && canBePressed) {
        animatableTransform->SetLocalScale(initScale * downScale);
        ScaleTo(initScale, animationSpeed * 5, Engine::Ease::OutSine);
    } else if (previousState == State::Pressed) {
        // Springs back even if the button can no longer be used, as it would stay small otherwise.
        // Only the vibration depends on `canBePressed`.
        ScaleTo(initScale, animationSpeed, Engine::Ease::InSine);
    } else {
        return;
    }
    if (canBePressed && shouldUseHaptic) App().haptics.Play(Engine::Haptic::Selection);
}

/// If the click has scaled the object to 0, it stays so.
void PressButtonAnimation::ScaleTo(Vector3 scale, float seconds, Engine::Ease ease) {
    // Brings the previous animation to its end, so that two of them never write the scale at the
    // same time.
    animation.Complete();
    const auto write = [](Engine::SceneObject& object, Vector3 newScale) {
        if (object.LocalScale() != Vector3::Zero) object.SetLocalScale(newScale);
    };
    animation =
        Engine::Animate(*animatableTransform, &Engine::SceneObject::LocalScale, write, scale, seconds).SetEase(ease);
}

// Restores the resting state, as an object disabled in the middle of a press would otherwise come
// back small, or with an old release still pending.
void PressButtonAnimation::Disabled() {
    state = State::Normal;
    isReleased = false;
    animation.Kill();
    animatableTransform->SetLocalScale(initScale);
}

void PressButtonAnimation::Describe(Base::Fields& f) {
    FIELDS(f, selectable);
    FIELDS(f, animationSpeed, downScale, interactableDelay, testingTime, shouldUseHaptic, animatableTransform);
}

// --- PressArea

void PressArea::OnPointerDown(Engine::PointerEvent& event) {
    if (auto* button = Object().GetAbove<Engine::Button>(); button && event.button == 0) button->Press();
}

// --- UnlockIcon

void UnlockIcon::Enable(bool isLocked, const std::function<void()>& onUnlockAnimationStarted) {
    // Also holds for a call that would lock again: it is dropped, not remembered for later.
    if (isBreaking) return;
    if (isLocked) return Object().SetActive(true);
    // A lock that isn't live has nothing to break, so there is neither a sound nor a call of
    // `onUnlockAnimationStarted`.
    if (!Object().IsLive()) return;
    isBreaking = true;
    if (auto* sounds = UiServicesProvider::Instance().SoundManagerUI) sounds->Play(breakSound);
    animator->SetEnabled(true);
    if (onUnlockAnimationStarted) onUnlockAnimationStarted();
}

void UnlockIcon::OnAnimationFinished() {
    // Cleared here and nowhere else, so Enable() does nothing until the animation has called this
    // method.
    isBreaking = false;
    Object().SetActive(false);
    animator->Rebind(); // shows the whole lock the next time
    animator->SetEnabled(false);
}

void UnlockIcon::Describe(Base::Fields& f) {
    f("animator", animator, {.child = ".", .clips = "Unlock 0.5 OnAnimationFinished"});
    FIELDS(f, breakSound);
    // The `.clips` text above uses the same name, so the two must be changed together.
    f.Action<&UnlockIcon::OnAnimationFinished>("OnAnimationFinished", this);
}

} // namespace Dodi
