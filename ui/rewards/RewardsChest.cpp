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

void RewardsChest::PutAway() {
    for (auto* part : {chestRoot.Get(), openGlow.Get(), tutorialHand.Get(), breakButtonFx.Get()})
        if (part) part->SetActive(false);
    if (breakButton) breakButton->Object().SetActive(false);
    untouched = -1;
    if (!place) place = chestRoot->LocalPosition();
    chestRoot->SetLocalPosition(*place);
}

Engine::SceneObject& RewardsChest::Show(const std::string& view, const RewardViewConfig* ownViews) {
    chestRoot->SetActive(true);
    untouched = tutorialDelay;
    if (moving) moving->Object().DestroyNow();
    moving = ownViews ? ownViews->BringChest(view, *chestRoot) : nullptr;
    chest->Object().SetActive(!moving);
    moving ? moving->PlayIdleAnimation() : chest->SetSprite(App().content.Load<Engine::Sprite>(view));
    if (idleInterval > 0) Hop();
    return *chestRoot;
}

/// The first hop is only felt, and the others are heard, too.
void RewardsChest::Hop() {
    const auto feel = [] { App().haptics.Play(Engine::Haptic::Selection); };
    feel();
    hops = Engine::NewSequence()
               .AppendPause(idleInterval)
               .Append([this, feel] {
                   PlaySound(idleSound);
                   feel();
               })
               .SetLoops(Engine::Tween::Endless)
               .TieTo(*chestRoot, Engine::WhenGone::KillWhenNotLive);
}

void RewardsChest::Shine() const {
    if (openGlow) openGlow->SetActive(true);
}

void RewardsChest::Land() const {
    if (moving && !jumpAnimation.empty()) moving->PlayJumpAnimation(jumpAnimation);
    if (landing.value != Base::Vector3()) landing.Scale(*chestRoot).TieTo(*chestRoot);
}

// --- breaking the chest

void RewardsChest::BeginToWait() const { ShowBreakButton(true); }

Engine::Routine RewardsChest::WaitForHits(const int& touches) {
    isBroken = false;
    if (breakButton) breakButton->Object().Get<Engine::CanvasGroup>()->SetInteractable(true);
    for (int hits = 0; hits < clickToOpen && !isBroken;) {
        co_await Engine::Until([this, &touches, hits] { return touches > hits || isBroken; });
        hits = touches;
        untouched = 0;
        if (tutorialHand) tutorialHand->SetActive(false);
        if (hits >= clickToOpen || isBroken) break;
        PlaySound(tapSound);
        Burst(moving ? moving->TapVfx : "", tapEffect, *chestRoot);
        App().haptics.Play(Engine::Haptic::Light);
        if (moving && moving->PlayTapAnimation()) continue;
        App().tweens.CompleteAll("hit");
        Engine::PunchRotation(*chestRoot, {0, 0, 14}, 0.4f).SetTag("hit");
    }
    PlaySound(breakSound);
    untouched = -1;
    hops.Kill();
    ShowBreakButton(false);
}

Base::Connection RewardsChest::ListenToButton() {
    return breakButton ? breakButton->Clicked.Subscribe([this] { isBroken = true; }) : Base::Connection();
}

void RewardsChest::HelpWhoHesitates(float seconds) {
    if (!tutorialHand || untouched < 0) return;
    untouched += seconds;
    if (untouched >= tutorialDelay) tutorialHand->SetActive(true);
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
    App().tweens.KillAll(group);
    object.SetActive(true);
    group.SetInteractable(false); // until touches count
    if (isShown) group.SetAlpha(0);
    Engine::FadeTo(group, isShown ? 1 : 0, seconds)
        .SetTag(group)
        .OnComplete([this, shine, isShown] { isShown ? shine(true) : breakButton->Object().SetActive(false); })
        .TieTo(object);
}

/// Plays the effect of the animated chest, or else that of the window.
void RewardsChest::Burst(const std::string& own, const std::string& usual, Engine::SceneObject& over) const {
    PlayEffect(own.empty() ? usual : own, moving && moving->PinataPoint ? *moving->PinataPoint : over);
}

// --- opening the chest

Engine::Routine RewardsChest::Open(const std::string& view, Engine::SceneObject& over, const Timings& timings) {
    Engine::SceneObject& object = *chestRoot;
    const auto opened = App().content.Load<Engine::Sprite>(view + "Open");
    PlaySound(openSound);
    if (openHaptic) App().haptics.Play(*openHaptic);
    App().tweens.CompleteAll("hit");
    if (moving) {
        moving->PlayOpenAnimation();
        Engine::CallAfter(moving->OpenDuration() * openSparklesTimeK, *moving,
                          [this, &over] { Burst(moving->BreakVfx, openEffect, over); });
        Engine::CallAfter(moving->OpenDuration() * openGlowTimeK, *moving, [this] { Shine(); });
        co_await Engine::Seconds(timings.delayAfterOpenChest);
    } else {
        co_await Engine::PunchRotation(object, {0, 0, 9}, timings.delayAfterOpenChest, 12);
    }
    if (!openHaptic) App().haptics.Play(Engine::Haptic::Medium);
    if (!moving) PlayEffect(openEffect, over);
    object.SetActive(opened || moving);
    Engine::MoveLocalBy(object, {0, -timings.openChestSinks, 0}, 0.4f).SetEase(Engine::Ease::OutBack).TieTo(object);
    if (openGlow && !moving) openGlow->SetActive(object.IsActive());
    if (!opened || moving) co_return;
    chest->SetSprite(opened);
    Engine::PunchScale(object, {0.2f, -0.15f, 0}, 0.5f, 5);
}

void RewardsChest::Leave() const {
    if (openGlow) openGlow->SetActive(false);
    if (moving)
        moving->PlayDisappearAnimation();
    else if (chestRoot->IsActive())
        Engine::ScaleTo(*chestRoot, Base::Vector3::Zero, 0.25f).SetEase(Engine::Ease::InBack);
}

} // namespace Dodi
