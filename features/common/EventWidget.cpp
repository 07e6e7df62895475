#include "features/common/EventWidget.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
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
    FIELDS(f, icon, bar, barText, lockText, state, prize, tooltip, lock, badge, badgeText, flyer, flyerIcon, flyerText,
           flyerDouble, normalState, completedState, animationConfig, rewardsPaddingProgressBarSettings, appearSound,
           partSound, landSound);
}

void EventWidget::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, slider, callbackEnding, countsWithBar, prizeComplete, prizeLanded, prizeFx, itemHide, itemShow,
           prizeNewTask, targetIconMaxScale, targetIconScaleDuration, tagetIconScaleCurve, calling, callingScale,
           startDistance, miniPunch, doubleAppear, doubleFlight, counterAppear, counterDelay, counterRise,
           counterDistance, counterColor, flight, fliesAsOne, growTime, hitDelay, bounce, scoreHitVfx);
}

float RewardsPaddingProgressBarSettings::GetPadding(const std::string& type, const std::string& subtype) const {
    for (const Usual& one : rewardsSettings)
        if (one.Type == type && one.Subtype == subtype) return one.Padding;
    return defaultPadding;
}

float RewardsPaddingProgressBarSettings::GetPadding(const std::string& specialView) const {
    const auto found = Base::FindBy(specialRewardsSettings, specialView, &Special::SpecialView);
    return found ? found->Padding : defaultPadding;
}

void EventWidget::OnWidgetClick() {
    if (lock->Object().IsActive() && !shaking.Exists()) shaking = ShakeLock(lock->Object());
    EventWidgetController::OnWidgetClick();
}

void EventWidget::SetPrize(const FeatureRewardPackConfig& pack) const {
    prize->Show(pack, tooltip.Get());
    if (pack.RewardInfos.empty()) return;
    const RewardInfo& first = pack.RewardInfos.front();
    const auto& paddings = rewardsPaddingProgressBarSettings;
    bar->SetRightPadding(pack.PackRewardViewId.empty() ? paddings.GetPadding(first.Type, first.Subtype)
                                                       : paddings.GetPadding(pack.PackRewardViewId));
}

void EventWidget::SetIcon(std::shared_ptr<Engine::Sprite> sprite) const { icon->SetSprite(std::move(sprite)); }

Engine::SceneObject& EventWidget::Icon() const { return icon->Object(); }

std::shared_ptr<Engine::Sprite> EventWidget::CupSprite() const { return flyerIcon->GetSprite(); }

void EventWidget::SetProgress(int value, int target) {
    shownValue = static_cast<float>(value);
    ShowProgress(*bar, *barText, value, target);
}

Engine::Routine EventWidget::FillTo(int value, int target) {
    const auto show = [this, value, target](float now) {
        const int counted = animationConfig.countsWithBar ? static_cast<int>(std::lround(now)) : value;
        ShowProgress(*bar, *barText, counted, target);
        bar->SetValue(target > 0 ? now / static_cast<float>(target) : 0); // not in steps
        shownValue = now;
    };
    const TweenConfig& slider = animationConfig.slider;
    filling.Kill(); // who doesn't wait for its very end has more to fill
    filling =
        slider.Run(Engine::Animate([this] { return shownValue; }, show, static_cast<float>(value), slider.duration))
            .OnComplete([this, isFull = value >= target] {
                if (isFull) PlayHit();
            })
            .TieTo(Object());
    co_await Engine::Seconds(filling.Duration() - animationConfig.callbackEnding);
}

void EventWidget::PlayPrizeParticles() {
    prizeScale = prize->Object().LocalScale().x;
    PlayEffect(animationConfig.prizeFx, prize->Object());
    App().haptics.Play(Engine::Haptic::Success);
}

Engine::Tween EventWidget::CompleteTask() {
    return animationConfig.prizeComplete.Scale(prize->Object()).TieTo(Object());
}

Engine::Tween EventWidget::HidePrize() {
    switching.CompleteAll();
    PlayPrizeParticles();
    switching = Engine::NewSequence();
    switching.Append(animationConfig.itemHide.Scale(prize->Object(), 0)).Append([this] {
        prize->Hide();
        prize->Object().SetLocalScale(Vector3::One * prizeScale);
    });
    return switching.TieTo(Object());
}

void EventWidget::SwitchPrize(const FeatureRewardPackConfig& next) {
    switching.CompleteAll();
    PlayPrizeParticles();
    switching = Engine::NewSequence();
    switching.Append(animationConfig.itemHide.Scale(prize->Object(), 0)).Append([this, next] { SetPrize(next); });
    switching.Append(animationConfig.itemShow.Scale(prize->Object(), prizeScale)).TieTo(Object());
}

Engine::Tween EventWidget::LandPrize() {
    prize->Object().SetLocalScale(Vector3::One * prizeScale);
    PlayEffect(animationConfig.prizeFx, prize->Object());
    return animationConfig.prizeLanded.Scale(prize->Object()).TieTo(Object());
}

Engine::Tween EventWidget::NewTask() {
    return animationConfig.prizeNewTask.PopIn(prize->Object(), prizeScale).TieTo(Object());
}

void EventWidget::PlayIconFx() const {
    Engine::SceneObject& object = icon->Object();
    Engine::ScaleTo(object, Vector3::One * animationConfig.targetIconMaxScale, animationConfig.targetIconScaleDuration)
        .SetEase(animationConfig.tagetIconScaleCurve)
        .TieTo(object);
    PlayHit();
    App().haptics.Play(Engine::Haptic::Medium);
}

void EventWidget::PlayHit() const { PlayEffect(animationConfig.scoreHitVfx, icon->Object()); }

void EventWidget::SetLocked(bool isLocked) const { lock->Enable(isLocked); }

void EventWidget::SayInBar(const std::string& text) const {
    lockText->SetText(text);
    bar->SetValue(0);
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
    isResting = true;
    ShowCalling();
}

void EventWidget::OnEndDrops() {
    if (animator) animator->SetEnabled(true);
    isResting = false;
    ShowCalling();
}

void EventWidget::ShowCalling() {
    const bool isShown = isCalling && !isResting;
    if (!fxIdle || fxIdle->IsActive() == isShown) return;
    fxIdle->SetActive(isShown);
    App().tweens.KillAll(*fxIdle);
    if (!isShown) return;
    fxIdle->SetLocalScale(Vector3::One * (1 - animationConfig.callingScale));
    animationConfig.calling.Scale(*fxIdle, 1 + animationConfig.callingScale)
        .SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth)
        .SetTag(*fxIdle)
        .TieTo(*fxIdle);
}

/// What counts double says so on the way; a single one never does. Without a picture, which a config may name before it
/// has come, nothing flies.
Engine::Tween EventWidget::Receive(std::shared_ptr<Engine::Sprite> what, int amount, bool isDoubled,
                                   std::function<void()> hasLanded) {
    const AnimationConfig& look = animationConfig;
    isDoubled &= amount > 1;
    if (!what) what = flyerIcon->GetSprite();
    if (!what) {
        if (hasLanded) hasLanded();
        return Engine::NewSequence();
    }
    flyerIcon->SetSprite(what);
    Engine::SceneObject& screen = UiManager::Instance()->Object();
    const Vector3 middle = screen.Position(), target = icon->Object().Position();
    const Vector3 start(middle.x + (target.x - middle.x) * look.startDistance, target.y, target.z);
    flyer->SetActive(true);
    flyer->SetPosition(start);
    flyerDouble->SetActive(isDoubled);
    flyerIcon->Object().SetActive(false); // only those that leave are seen
    Engine::SceneObject& counter = flyerText->Object();
    const Vector3 designedCounter = counter.LocalPosition(), designedDouble = flyerDouble->LocalPosition();
    const Vector3 side(target.x < middle.x ? -1 : 1, 1, 1); // the template is that of a button on the right
    const Vector3 counterPlace = designedCounter * side;
    counter.SetLocalPosition(counterPlace);
    flyerDouble->SetLocalPosition(designedDouble * side);
    const Base::Color counterColor = flyerText->GetColor();
    counter.SetActive(amount > 1);
    flyerText->SetText(Base::Format("+{0}", isDoubled ? amount / 2 : amount));

    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, [this] {
        OnPlayDrops();
        Sounds.Play(appearSound);
        if (animationConfig.growTime > 0) PlayEffect("ui/Sparks", *flyer);
    });
    const float grown = look.growTime,
                rises = grown + (isDoubled ? look.doubleFlight.Time() + 0.2f : look.counterDelay);
    way.Insert(0, Fly(*flyer->Parent(), {.look = look.flight,
                                         .what = std::move(what),
                                         .from = flyerIcon->Object().Position(),
                                         .to = &icon->Object(),
                                         .amount = look.fliesAsOne ? 1 : amount,
                                         .rest = grown > 0 && isDoubled ? rises - grown : 0,
                                         .landed = [own = Engine::Ref(this), landed = std::size_t{0}](int) mutable {
                                             if (!own || !own->IsLive()) return;
                                             own->PlayMiniPunch(own->animationConfig.miniPunch);
                                             PlayEffect("ui/Sparks", own->Icon());
                                             constexpr float steps[]{0, 2, 3, 5, 7, 9, 10, 12}; // semitones, from D on
                                             const float step = steps[std::min(landed++, std::size(steps) - 1)];
                                             if (const auto sound = own->Sounds.Play(own->partSound))
                                                 sound->Source().pitch = std::exp2(step / 12);
                                             App().haptics.Play(Engine::Haptic::Medium);
                                         }}));
    flyer->SetAsLastSibling(); // the number stands over them
    const auto landed = static_cast<float>(way.Duration());
    way.Insert(grown, look.counterAppear.PopIn(counter));
    if (isDoubled) {
        way.Insert(grown, look.doubleAppear.PopIn(*flyerDouble));
        way.Insert(grown, look.doubleFlight.MoveLocal(*flyerDouble, counterPlace));
        way.Insert(grown, look.doubleFlight.Scale(*flyerDouble, 0.1f));
        way.Insert(grown + look.doubleFlight.Time(), [this, amount] {
            flyerDouble->SetActive(false);
            flyerText->SetText(Base::Format("+{0}", amount));
            flyerText->SetColor(animationConfig.counterColor);
            Engine::Pulse(flyerText->Object());
            PlayEffect("ui/Sparks", flyerText->Object());
        });
    }
    way.Insert(rises, look.counterRise.MoveLocal(counter, counterPlace + Vector3{0, look.counterDistance, 0}));
    way.Insert(rises, look.counterRise.Fade(*flyerText, 0));
    way.Insert(landed + look.hitDelay, [this, tell = std::move(hasLanded)] {
        if (tell) tell();
        PlayHit();
    });
    way.Insert(landed + look.hitDelay, look.bounce.Scale(button->Object()));
    way.OnComplete([this, designedCounter, designedDouble, counterColor] { // also when the player cuts it short
        OnEndDrops();
        if (IsLive()) Sounds.Play(landSound);
        flyerDouble->SetLocalPosition(designedDouble);
        flyerText->Object().SetLocalPosition(designedCounter);
        flyerText->SetColor(counterColor);
        flyer->SetActive(false);
    });
    return way.SetTag(FlightTag).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

} // namespace Dodi
