/*
 * Shows the gate and takes the player through it. A press raises PlayPressed with a callback, and
 * nothing moves until the listener calls it, which starts Open. That routine plays the animations,
 * hides the window and then raises GateOpened. OnShow undoes what an earlier opening changed and
 * enlarges the home screens, which OnHide brings back to normal size.
 */
#include "features/cups/EndContentStartWindow.h"

#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/motion/Skeleton.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void EndContentStartWindowGate::Describe(Base::Fields& f) { FIELDS(f, endContentGateAnimation, endContentPigAnimator); }

// Clears triggers the animator has not used yet, so that a leftover one can't fire when the object
// is enabled again.
void EndContentStartWindowGate::Disabled() {
    if (!endContentPigAnimator) return;
    for (const char* trigger : {"Collect", "Glow"}) endContentPigAnimator->ResetTrigger(trigger);
    endContentPigAnimator->Play("pre_pig_anim");
}

void EndContentStartWindowGate::PlayTrigger(const char* trigger) const {
    if (!endContentPigAnimator) return;
    // Rebinding first restarts the animator, so the trigger doesn't depend on how far an earlier
    // animation has got.
    endContentPigAnimator->Rebind();
    endContentPigAnimator->SetTrigger(trigger);
}

void EndContentStartWindowGate::SetAnimation(const std::string& name) const {
    if (endContentGateAnimation && endContentGateAnimation->Has(name)) endContentGateAnimation->Play(name);
}

void EndContentStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playButton, view, gate, pig, content, animationTime, delayToScale, glowStartTimeEffect);
}

void EndContentStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        if (isOpening || !Ui().TryToLockChannel()) return;
        PlayPressed.Raise([this] {
            // A listener may call `open` late or repeatedly; the exchange lets only the first call
            // start the routine.
            if (!std::exchange(isOpening, true)) StartRoutine(Open());
        });
    });
}

void EndContentStartWindow::OnShow() {
    isOpening = false;
    content->SetAlpha(1);
    content->Object().SetLocalPosition({});
    content->Object().Parent()->SetLocalScale(Vector3::One);
    gate->SetLocalScale(Vector3::One);
    pig->SetLocalScale(Vector3::One * 0.5f);
    view->Close();
    ChangeHomeScreens([](auto& screen) { screen.SetLocalScale(Vector3::One * 5); }); // hidden behind the gate
}

/// Scales the home screen back to its normal size.
void EndContentStartWindow::OnHide() {
    ChangeHomeScreens([](auto& screen) {
        // Tied to the screen, not to this window, which is going away. With a duration of 0 the
        // size changes in one jump after the delay.
        Engine::ScaleTo(screen, Vector3::One, 0).SetDelay(0.1f).TieTo(screen, Engine::WhenGone::CompleteWhenNotLive);
    });
}

void EndContentStartWindow::ChangeHomeScreens(const std::function<void(Engine::SceneObject&)>& change) const {
    for (const char* name : {"MetaScreen", "MetaHudScreen"})
        if (const BaseFrame* frame = Ui().GetFrame(name)) change(frame->Object());
}

/// The gate opens, the golden pig shines, and everything grows as if the player walked in.
Engine::Routine EndContentStartWindow::Open() {
    const auto grow = [this](Engine::SceneObject& object, float size) {
        return Engine::ScaleTo(object, Vector3::One * size, 1.5f).SetEase(Ease::InQuart).TieTo(Object());
    };
    Engine::MoveLocalBy(content->Object(), {0, -1000, 0}, 0.5f).SetEase(Ease::InBack).TieTo(Object());
    Engine::FadeTo(*content, 0, 0.5f).SetEase(Ease::InQuad).TieTo(Object());
    view->Open();
    // With the default values the pig shines after 0.7 * 0.5 = 0.35 seconds and the growth starts
    // at 0.45, while the content is still fading.
    co_await Engine::Seconds(animationTime * glowStartTimeEffect);
    view->Glow();
    co_await Engine::Seconds(delayToScale);
    PlaySound("EndContent_Enter");
    grow(*pig, 1);
    grow(*content->Object().Parent(), 2.5f);
    // The three growths last equally long, so waiting for the gate covers the others.
    co_await grow(*gate, 2.5f);
    co_await Engine::ScaleTo(*gate, Vector3::One * 4, 0.3f).SetEase(Ease::Linear).TieTo(Object());
    Ui().HideActiveFrame(*this);
    GateOpened.Raise();
}

} // namespace Dodi
