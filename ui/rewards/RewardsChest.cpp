/*
 * Runs the chest from its first appearance to its end: it hops while closed, counts hits until it
 * breaks, opens and goes away. Either an animated chest or a plain picture is on show, and most
 * steps branch on animatedChest. Hide() should come first, as it records the resting position that
 * Open() later moves away from. Then follow Show(), the break button, WaitForHits(), Open() and
 * Disappear(). timeSinceTouch links the touches to the hint, and hopping runs until WaitForHits()
 * ends it.
 */
#include "ui/rewards/RewardsChest.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "ui/rewards/RewardViewConfig.h"
#include "ui/rewards/SkeletalChestRewardItemControl.h"
#include "widgets/Effects.h"

namespace Dodi {

using Engine::App;

void RewardsChest::Describe(Base::Fields& f) {
    FIELDS(f, chestRoot, openGlow, chest, clickToOpen, breakButton, breakButtonFx, tutorialHand, tutorialDelay,
           tapSound, breakSound, openSound, tapEffect, openEffect, openHaptic, landing, idleInterval, idleSound,
           jumpAnimation, openSparklesTimeK, openGlowTimeK);
}

void RewardsChest::Hide() {
    for (auto* part : {chestRoot.Get(), openGlow.Get(), tutorialHand.Get(), breakButtonFx.Get()})
        if (part) part->SetActive(false);
    if (breakButton) breakButton->Object().SetActive(false);
    timeSinceTouch = -1;
    // Recorded once only. Later calls find the chest sunk by Open(), and put it back instead of
    // taking the lower place as the new rest.
    if (!initialPosition) initialPosition = chestRoot->LocalPosition();
    chestRoot->SetLocalPosition(*initialPosition);
}

Engine::SceneObject& RewardsChest::Show(const std::string& view, const RewardViewConfig* ownViews) {
    chestRoot->SetActive(true);
    // Starts at the full delay, so the next UpdateHint() shows the hand at once.
    timeSinceTouch = tutorialDelay;
    // Removes the animated chest of an earlier Show(), which would otherwise stay in chestRoot
    // beside the new one.
    if (animatedChest) animatedChest->Object().DestroyNow();
    animatedChest = ownViews ? ownViews->CreateChest(view, *chestRoot) : nullptr;
    chest->Object().SetActive(!animatedChest);
    if (animatedChest)
        animatedChest->PlayIdleAnimation();
    else
        chest->SetSprite(App().content.Load<Engine::Sprite>(view));
    if (idleInterval > 0) Hop();
    return *chestRoot;
}

/// Lets the closed chest hop again and again. The first hop only vibrates, the others also have a sound.
void RewardsChest::Hop() {
    const auto vibrate = [] { App().haptics.Play(Engine::Haptic::Selection); };
    vibrate();
    // With an interval of 2, the chest vibrates at 0 seconds, then vibrates with sound at 2, 4 and
    // so on. The loop has no end of its own.
    hopping = Engine::NewSequence()
                  .AppendPause(idleInterval)
                  .Append([this, vibrate] {
                      PlaySound(idleSound);
                      vibrate();
                  })
                  .SetLoops(Engine::Tween::Endless)
                  .TieTo(*chestRoot, Engine::WhenGone::KillWhenNotLive);
}

void RewardsChest::ShowGlow() const {
    if (openGlow) openGlow->SetActive(true);
}

void RewardsChest::PlayLanding() const {
    if (animatedChest && !jumpAnimation.empty()) animatedChest->PlayJumpAnimation(jumpAnimation);
    // A zero punch value means that no landing movement is configured.
    if (landing.value != Base::Vector3()) landing.Scale(*chestRoot).TieTo(*chestRoot);
}

// --- breaking the chest

void RewardsChest::FadeInBreakButton() const { ShowBreakButton(true); }

// `touches` is read again after each wait, so the caller's counter must outlive the routine, and
// it must start at 0 for each chest. With clickToOpen = 3, touches 1 and 2 make the chest react
// and the third breaks it.
Engine::Routine RewardsChest::WaitForHits(const int& touches) {
    // Forgets a press from an earlier chest, which would break this one without a touch.
    isBreakButtonPressed = false;
    if (breakButton) breakButton->Object().Get<Engine::CanvasGroup>()->SetInteractable(true);
    for (int hits = 0; hits < clickToOpen && !isBreakButtonPressed;) {
        co_await Engine::Until([this, &touches, hits] { return touches > hits || isBreakButtonPressed; });
        // Takes over the whole count, so several touches between two checks cause one reaction but
        // all count as hits.
        hits = touches;
        timeSinceTouch = 0;
        if (tutorialHand) tutorialHand->SetActive(false);
        if (hits >= clickToOpen || isBreakButtonPressed) break;
        PlaySound(tapSound);
        Burst(animatedChest ? animatedChest->TapVfx : "", tapEffect, *chestRoot);
        App().haptics.Play(Engine::Haptic::Light);
        // If the animated chest plays a tap animation of its own, the turn below is left out.
        if (animatedChest && animatedChest->PlayTapAnimation()) continue;
        // Brings the last turn to its end first; a punch begun halfway would take the tilted angle
        // as its rest.
        App().tweens.CompleteAll("hit");
        Engine::PunchRotation(*chestRoot, {0, 0, 14}, 0.4f).SetTag("hit");
    }
    PlaySound(breakSound);
    // Set after the loop, because each hit resets it to 0, which would let the hand return on a
    // broken chest.
    timeSinceTouch = -1;
    hopping.Kill();
    ShowBreakButton(false);
}

Base::Connection RewardsChest::SubscribeToBreakButton() {
    // A press only sets the flag; WaitForHits() notices it and breaks the chest.
    return breakButton ? breakButton->Clicked.Subscribe([this] { isBreakButtonPressed = true; }) : Base::Connection();
}

void RewardsChest::UpdateHint(float seconds) {
    if (!tutorialHand || timeSinceTouch < 0) return;
    timeSinceTouch += seconds;
    if (timeSinceTouch >= tutorialDelay) tutorialHand->SetActive(true);
}

/// Fades the button in or out, together with the line that asks for a touch. It has an effect while it is shown.
void RewardsChest::ShowBreakButton(bool isShown) const {
    if (!breakButton) return;
    constexpr float seconds = 0.3f;
    Engine::SceneObject& object = breakButton->Object();
    auto& group = object.GetOrAdd<Engine::CanvasGroup>();
    const auto shine = [this](bool isOn) {
        if (breakButtonFx) breakButtonFx->SetActive(isOn);
    };
    shine(false);
    // Stops a fade still under way, so that the end of a fade-out can't switch off a button that
    // is being shown again.
    App().tweens.KillAll(group);
    object.SetActive(true);
    group.SetInteractable(false); // until touches count
    // Only a fade-in sets its start; a fade-out goes on from the current alpha, even if the button
    // was still appearing.
    if (isShown) group.SetAlpha(0);
    Engine::FadeTo(group, isShown ? 1 : 0, seconds)
        .SetTag(group)
        .OnComplete([this, shine, isShown] {
            if (isShown)
                shine(true);
            else
                breakButton->Object().SetActive(false);
        })
        .TieTo(object);
}

/// Plays the effect of the animated chest, or else that of the window.
void RewardsChest::Burst(const std::string& chestEffect, const std::string& windowEffect,
                         Engine::SceneObject& parent) const {
    // An animated chest with a PinataPoint also decides where the effect is played, whichever
    // effect was chosen.
    PlayEffect(chestEffect.empty() ? windowEffect : chestEffect,
               animatedChest && animatedChest->PinataPoint ? *animatedChest->PinataPoint : parent);
}

// --- opening the chest

Engine::Routine RewardsChest::Open(const std::string& view, Engine::SceneObject& parent, const Timings& timings) {
    Engine::SceneObject& object = *chestRoot;
    // The open picture is found by name: "Gift" leads to "GiftOpen". If there is none, a chest
    // without animation vanishes when it opens.
    const auto openSprite = App().content.Load<Engine::Sprite>(view + "Open");
    PlaySound(openSound);
    if (openHaptic) App().haptics.Play(*openHaptic);
    App().tweens.CompleteAll("hit");
    if (animatedChest) {
        animatedChest->PlayOpenAnimation();
        // With an opening of 2 seconds and a fraction of 0.25, the effect comes after 0.5 seconds.
        // This timer runs beside the wait below, and `parent` must still exist when it fires.
        Engine::CallAfter(animatedChest->OpenDuration() * openSparklesTimeK, *animatedChest,
                          [this, &parent] { Burst(animatedChest->BreakVfx, openEffect, parent); });
        Engine::CallAfter(animatedChest->OpenDuration() * openGlowTimeK, *animatedChest, [this] { ShowGlow(); });
        co_await Engine::Seconds(timings.delayAfterOpenChest);
    } else {
        // The shaking itself is the wait, so it lasts exactly delayAfterOpenChest.
        co_await Engine::PunchRotation(object, {0, 0, 9}, timings.delayAfterOpenChest, 12);
    }
    if (!openHaptic) App().haptics.Play(Engine::Haptic::Medium);
    if (!animatedChest) PlayEffect(openEffect, parent);
    object.SetActive(openSprite || animatedChest);
    // Not awaited: the routine can finish, and the rewards can come out, while the chest is still
    // sinking.
    Engine::MoveLocalBy(object, {0, -timings.openChestSinks, 0}, 0.4f).SetEase(Engine::Ease::OutBack).TieTo(object);
    // No light for a chest that has just been hidden. An animated chest gets its light from the
    // timer above.
    if (openGlow && !animatedChest) openGlow->SetActive(object.IsActive());
    if (!openSprite || animatedChest) co_return;
    chest->SetSprite(openSprite);
    Engine::PunchScale(object, {0.2f, -0.15f, 0}, 0.5f, 5);
}

void RewardsChest::Disappear() const {
    if (openGlow) openGlow->SetActive(false);
    if (animatedChest)
        animatedChest->PlayDisappearAnimation();
    else if (chestRoot->IsActive())
        Engine::ScaleTo(*chestRoot, Base::Vector3::Zero, 0.25f).SetEase(Engine::Ease::InBack);
}

} // namespace Dodi
