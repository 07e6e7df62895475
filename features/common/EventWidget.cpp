#include "features/common/EventWidget.h"

#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;

void EventWidget::Describe(Base::Fields& f) {
    EventWidgetController::Describe(f);
    bar.Describe(f);
    gain.Describe(f);
    prize.Describe(f);
    FIELDS(f, icon, state, lock, badge, badgeText, normalState, completedState, animationConfig, appearSound, partSound,
           landSound);
}

void EventWidget::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, targetIconMaxScale, targetIconScaleDuration, tagetIconScaleCurve, miniPunch, hitDelay, bounce,
           scoreHitVfx);
    bar.Describe(f);
    gain.Describe(f);
    prize.Describe(f);
}

void EventWidget::OnWidgetClick() {
    if (lock->Object().IsActive() && !shaking.Exists()) shaking = ShakeLock(lock->Object());
    EventWidgetController::OnWidgetClick();
}

void EventWidget::SetIcon(std::shared_ptr<Engine::Sprite> sprite) const { icon->SetSprite(std::move(sprite)); }

Engine::SceneObject& EventWidget::Icon() const { return icon->Object(); }

void EventWidget::PlayIconFx() const {
    Engine::SceneObject& object = icon->Object();
    Engine::ScaleTo(object, Vector3::One * animationConfig.targetIconMaxScale, animationConfig.targetIconScaleDuration)
        .SetEase(animationConfig.tagetIconScaleCurve)
        .TieTo(object);
    PlayHit();
    App().haptics.Play(Engine::Haptic::Medium);
}

void EventWidget::PlayHit() const { PlayEffect(animationConfig.scoreHitVfx, icon->Object()); }

void EventWidget::SetLocked(bool isLocked) const {
    lock->Enable(isLocked);
    if (!animator) return;
    const std::string state = isLocked ? "Locked" : "Idle";
    animator->keepsState = true; // even while the button is inactive
    if (animator->Current().name != state) animator->Play(state);
}

void EventWidget::SetBadge(int count) const {
    badge->SetActive(count != 0);
    badgeText->SetText(count < 0 ? "!" : std::to_string(count));
}

void EventWidget::SetCalling(bool isCallingNow) {
    isCalling = isCallingNow;
    if (normalState) normalState->SetActive(!isCalling);
    if (completedState) completedState->SetActive(isCalling);
    ShowCalling();
}

void EventWidget::OnPlayDrops() {
    if (animator) animator->SetEnabled(false);
    isReceiving = true;
    ShowCalling();
}

void EventWidget::OnEndDrops() {
    if (animator) animator->SetEnabled(true);
    isReceiving = false;
    ShowCalling();
}

void EventWidget::ShowCalling() {
    const bool isShown = isCalling && !isReceiving;
    if (!fxIdle || fxIdle->IsActive() == isShown) return;
    fxIdle->SetActive(isShown);
    App().tweens.KillAll(*fxIdle);
    if (!isShown) return;
    fxIdle->SetLocalScale(Vector3::One * 0.85f);
    Engine::ScaleTo(*fxIdle, Vector3::One * 1.15f, 0.8f)
        .SetEase(Engine::Ease::InOutSine)
        .SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth)
        .SetTag(*fxIdle)
        .TieTo(*fxIdle);
}

/// Each landing sounds higher than the one before it.
void EventWidget::FeelLanding(std::size_t landedBefore) {
    constexpr float steps[]{0, 2, 3, 5, 7, 9, 10, 12}; // in semitones
    PlayMiniPunch(animationConfig.miniPunch);
    PlayEffect("ui/Sparks", Icon());
    if (const auto sound = Sounds.Play(partSound))
        sound->Source().pitch = std::exp2(steps[std::min(landedBefore, std::size(steps) - 1)] / 12);
    App().haptics.Play(Engine::Haptic::Medium);
}

/// If there is no picture at all, nothing flies and both callbacks are called at once.
Engine::Tween EventWidget::Receive(std::shared_ptr<Engine::Sprite> what, int amount, bool isDoubled,
                                   std::function<void()> showNews, std::function<void()> hasLanded) {
    Engine::Sequence way = Engine::NewSequence();
    if (!what) what = gain.Picture();
    if (!what) {
        for (auto& tell : {showNews, hasLanded})
            if (tell) tell();
        return way;
    }
    const AnimationConfig& look = animationConfig;
    isDoubled &= amount > 1; // an amount of 1 has no half to start with
    const auto feel = [own = Engine::Ref(this), landed = std::size_t{0}](int) mutable {
        if (own && own->IsLive()) own->FeelLanding(landed++);
    };
    const auto isReceived = [this] {
        if (IsLive()) Sounds.Play(landSound);
    };
    way.Append([this] {
        OnPlayDrops();
        Sounds.Play(appearSound);
    });
    way.Join(gain.Send({.what = std::move(what), .to = &icon->Object(), .amount = amount, .landed = feel}, isDoubled,
                       look.gain));
    const bool isCounted = amount > 1 || (amount == 1 && look.gain.countsOne);
    const bool isHeardTwice = !isCounted && landSound == partSound; // at the landing and at the bounce
    if (isCounted)
        gain.Count(amount, isDoubled, look.gain).Also(Engine::TweenEvent::Complete, isReceived);
    else if (!isHeardTwice)
        way.Append(isReceived);
    if (hasLanded) way.Append(std::move(hasLanded));
    way.AppendPause(look.hitDelay);
    if (isHeardTwice) way.Append(isReceived);
    way.Append([this, tell = std::move(showNews)] {
        if (tell) tell();
        PlayHit();
    });
    way.Append(look.bounce.Scale(button->Object()));
    way.OnComplete([this] { OnEndDrops(); }); // also called when the player skips the animation
    return way.SetTag(FlightTag).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

} // namespace Dodi
