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

/// Returns true for buttons that have the usual sound without a component for it.
static bool Clicks(const Engine::SceneObject& button) {
    return button.GetAbove<BaseFrame>() || button.GetAbove<Puzzle::Match3::UIWindowControlBase>();
}

std::string ButtonPlaySound::SoundOf(const Engine::Control& control) {
    const UiManager* ui = UiManager::Instance();
    if (!ui || !dynamic_cast<const Engine::Button*>(&control)) return {};
    const auto* own = control.Object().Get<ButtonPlaySound>();
    if (!own) return Clicks(control.Object()) ? ui->Config->GetButtonSound(ButtonSoundTypes::Default) : "";
    if (!own->IsEnabled()) return {};
    return own->SoundType == ButtonSoundTypes::Custom ? own->CustomSoundName
                                                      : ui->Config->GetButtonSound(own->SoundType);
}

// --- PressButtonAnimation

namespace {
constexpr float DistanceThreshold = 10; // pixels that turn a press into a drag
} // namespace

void PressButtonAnimation::Created() {
    if (!selectable) selectable = Object().Get<Engine::Control>();
    const auto* const picture = selectable ? selectable->Target() : nullptr;
    if (!animatableTransform) animatableTransform = picture ? &picture->Object() : &Object();
    initScale = animatableTransform->LocalScale();
    if (auto* button = Button()) button->rest = std::max(button->rest, interactableDelay);
}

Engine::Button* PressButtonAnimation::Button() const { return dynamic_cast<Engine::Button*>(selectable.Get()); }

bool PressButtonAnimation::Answers() const {
    return selectable && selectable->CanBeUsed() && !(Button() && Button()->IsResting());
}

void PressButtonAnimation::OnPointerDown(Engine::PointerEvent& event) {
    state = State::Testing;
    downPosition = event.position;
    untilPressed = testingTime;
}

void PressButtonAnimation::Update() {
    auto* const button = Button();
    // Its click has been handled by now.
    if (std::exchange(isReleased, false) && button && !button->IsResting()) button->Rest();
    if (state != State::Testing) return;
    untilPressed -= App().clock.Delta();
    if (untilPressed > 0) return;
    const bool hasMoved = (App().input.PointerPosition() - downPosition).Length() > DistanceThreshold;
    state = hasMoved || !Answers() ? State::Normal : State::Pressed;
    if (state == State::Pressed) ScaleTo(initScale * downScale, animationSpeed, Engine::Ease::InSine);
}

void PressButtonAnimation::OnPointerUp(Engine::PointerEvent& event) {
    isReleased = true;
    const State before = std::exchange(state, State::Normal);
    const bool isTap = before == State::Testing && (event.position - downPosition).Length() < DistanceThreshold;
    const bool answers = Answers();
    animation.Complete();
    if (isTap && answers) {
        animatableTransform->SetLocalScale(initScale * downScale);
        ScaleTo(initScale, animationSpeed * 5, Engine::Ease::OutSine);
    } else if (before == State::Pressed) {
        ScaleTo(initScale, animationSpeed, Engine::Ease::InSine);
    } else {
        return;
    }
    if (answers && shouldUseHaptic) App().haptics.Play(Engine::Haptic::Selection);
}

/// If the click has scaled the object to 0, it stays so.
void PressButtonAnimation::ScaleTo(Vector3 scale, float seconds, Engine::Ease ease) {
    animation.Complete();
    const auto write = [](Engine::SceneObject& object, Vector3 now) {
        if (object.LocalScale() != Vector3::Zero) object.SetLocalScale(now);
    };
    animation =
        Engine::Animate(*animatableTransform, &Engine::SceneObject::LocalScale, write, scale, seconds).SetEase(ease);
}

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
    if (isBreaking) return;
    if (isLocked) return Object().SetActive(true);
    if (!Object().IsLive()) return;
    isBreaking = true;
    if (auto* sounds = UiServicesProvider::Instance().SoundManagerUI) sounds->Play(breakSound);
    animator->SetEnabled(true);
    if (onUnlockAnimationStarted) onUnlockAnimationStarted();
}

void UnlockIcon::OnAnimationFinished() {
    isBreaking = false;
    Object().SetActive(false);
    animator->Rebind(); // shows the whole lock the next time
    animator->SetEnabled(false);
}

void UnlockIcon::Describe(Base::Fields& f) {
    f("animator", animator, {.child = ".", .clips = "Unlock 0.5 OnAnimationFinished"});
    FIELDS(f, breakSound);
    f.Action<&UnlockIcon::OnAnimationFinished>("OnAnimationFinished", this);
}

} // namespace Dodi
