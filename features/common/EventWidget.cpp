/*
 * Shows what an event's button has to say: lock, badge, glow, and the pictures that fly to it.
 * Receive() joins the flight, the sounds, the callbacks and the final bounce into one sequence,
 * framed by OnPlayDrops() and OnEndDrops(). These two switch the animator off and on and set
 * isReceiving, which UpdateGlow() weighs against isGlowing, so that the light rests while pictures
 * arrive.
 */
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

// The three parts add their fields directly beside those above, so a new field here must not share
// a name with one of theirs.
void EventWidget::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, targetIconMaxScale, targetIconScaleDuration, tagetIconScaleCurve, miniPunch, hitDelay, bounce,
           scoreHitVfx);
    bar.Describe(f);
    gain.Describe(f);
    prize.Describe(f);
}

// The click goes on to the base class whether or not the button is locked; the shake only comes on
// top.
void EventWidget::OnWidgetClick() {
    if (lock->Object().IsActive() && !shaking.Exists()) shaking = ShakeLock(lock->Object());
    EventWidgetController::OnWidgetClick();
}

void EventWidget::SetIcon(std::shared_ptr<Engine::Sprite> sprite) const { icon->SetSprite(std::move(sprite)); }

Engine::SceneObject& EventWidget::Icon() const { return icon->Object(); }

void EventWidget::PlayIconFx() const {
    Engine::SceneObject& object = icon->Object();
    // The target is an absolute size, by default 1.2, and not a multiple of the current one, so
    // repeated calls do not make the icon grow further.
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
    // A state that is already current is not played again, so callers may repeat the same value at
    // each update.
    if (animator->Current().name != state) animator->Play(state);
}

void EventWidget::SetBadge(int count) const {
    badge->SetActive(count != 0);
    badgeText->SetText(count < 0 ? "!" : std::to_string(count));
}

void EventWidget::SetGlowing(bool isNowGlowing) {
    isGlowing = isNowGlowing;
    if (normalState) normalState->SetActive(!isGlowing);
    if (completedState) completedState->SetActive(isGlowing);
    UpdateGlow();
}

// Needs a matching OnEndDrops(): until then the animator stays off and the glow stays hidden, even
// if SetGlowing(true) is called meanwhile.
void EventWidget::OnPlayDrops() {
    if (animator) animator->SetEnabled(false);
    isReceiving = true;
    UpdateGlow();
}

void EventWidget::OnEndDrops() {
    if (animator) animator->SetEnabled(true);
    isReceiving = false;
    UpdateGlow();
}

void EventWidget::UpdateGlow() {
    const bool isShown = isGlowing && !isReceiving;
    // Leaving early when nothing changes also keeps a running pulse from starting over. The light
    // is optional in the template.
    if (!fxIdle || fxIdle->IsActive() == isShown) return;
    fxIdle->SetActive(isShown);
    // The pulse is endless, so it has to be stopped by its tag before the light is hidden or a new
    // pulse begins.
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
void EventWidget::PlayLandingFeedback(std::size_t landedBefore) {
    constexpr float steps[]{0, 2, 3, 5, 7, 9, 10, 12}; // in semitones
    PlayMiniPunch(animationConfig.miniPunch);
    PlayEffect("ui/Sparks", Icon());
    // A semitone is a factor of 2^(1/12). The third picture has landedBefore = 2, hence 3
    // semitones and a pitch of about 1.19. From the eighth on, the index stays at 7, which is 12
    // semitones or twice the pitch.
    if (const auto sound = Sounds.Play(partSound))
        sound->Source().pitch = std::exp2(steps[std::min(landedBefore, std::size(steps) - 1)] / 12);
}

Engine::Tween EventWidget::Receive(std::shared_ptr<Engine::Sprite> sprite, int amount, bool isDoubled,
                                   std::function<void()> showNews, std::function<void()> onLanded) {
    Engine::Sequence sequence = Engine::NewSequence();
    if (!sprite) sprite = gain.DefaultSprite();
    if (!sprite) {
        for (auto& callback : {showNews, onLanded})
            if (callback) callback();
        return sequence;
    }
    const AnimationConfig& config = animationConfig;
    isDoubled &= amount > 1; // an amount of 1 has no half to start with
    // The count lives in the closure, so each call of Receive() starts at the lowest pitch again.
    // The reference is checked because the widget may be gone when a picture lands.
    const auto onEachLanding = [self = Engine::Ref(this), landed = std::size_t{0}](int) mutable {
        if (self && self->IsLive()) self->PlayLandingFeedback(landed++);
    };
    const auto playLandSound = [this] {
        if (IsLive()) Sounds.Play(landSound);
    };
    sequence.Append([this] {
        OnPlayDrops();
        Sounds.Play(appearSound);
    });
    sequence.Join(
        gain.Send({.sprite = std::move(sprite), .to = &icon->Object(), .amount = amount, .onLanded = onEachLanding},
                  isDoubled, config.gain));
    // Decides when landSound plays. With an amount of 5 it waits for the count to finish. A single
    // picture that is not counted plays it right after the flight, unless partSound is the same
    // sound: then it moves behind the pause, so that the two do not coincide.
    const bool isCounted = amount > 1 || (amount == 1 && config.gain.countsOne);
    const bool isHeardTwice = !isCounted && landSound == partSound; // at the landing and at the bounce
    if (isCounted)
        gain.Count(amount, isDoubled, config.gain).OnComplete(playLandSound);
    else if (!isHeardTwice)
        sequence.Append(playLandSound);
    if (onLanded) sequence.Append(std::move(onLanded));
    sequence.AppendPause(config.hitDelay);
    if (isHeardTwice) sequence.Append(playLandSound);
    sequence.Append([this, callback = std::move(showNews)] {
        if (callback) callback();
        PlayHit();
    });
    sequence.Append(config.bounce.Scale(button->Object()));
    sequence.OnComplete([this] { OnEndDrops(); }); // also called when the player skips the animation
    // Completing the sequence, rather than dropping it, when the widget is no longer live makes
    // OnEndDrops() run, which switches the animator back on.
    return sequence.SetTag(FlightTag).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

std::vector<Spot> SpotsOfEventButton(const Engine::SceneObject& button) {
    std::vector spots{SpotOf(button)};
    // The plate is optional: without a child of that name, the button's own spot is the only one.
    if (const auto* plate = button.FindChild("State")) spots.push_back(SpotOf(*plate));
    return spots;
}

} // namespace Dodi
