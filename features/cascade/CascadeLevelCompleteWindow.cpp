/*
 * Builds the timed animations in which collected pieces or a reward bounce in and then fly to a
 * target. Play and PlayAppearReward both start from Begin, which resets the shared objects and
 * returns a sequence that already holds the entrance. Each then lets the flight and the fade-outs
 * start at one common moment. With a multiplier above 1, Play puts the badge animation between
 * entrance and flight. Both use the same shine, and Begin hides one subject to show the other, so
 * one animation should end before the next begins.
 */
#include "features/cascade/CascadeLevelCompleteWindow.h"

#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/common/PrizeView.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;

void CascadeLevelCompleteWindow::TrajectoryConfig::Describe(Base::Fields& f) {
    FIELDS(f, appearBounceDuration, appearBounceXCurve, appearBounceYCurve, holdTimeBeforeFly, fadeInDuration,
           fadeOutDuration, texLabelSpawnDelay, texLabelFadeInDuration, texLabelFadeOutDuration, texLabelFadeOutCurve,
           x2Rotate, x2StartBounceDuration, x2FlyDuration, x2ScaleBounceCurve, X2RotateCurve, x2FlyX, x2FlyY,
           x2ScaleFlyCurve);
}

void CascadeLevelCompleteWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, fade, shine, gain, multiplierTransform, iconImage, iconShadowImage, flowParticles, countText, reward,
           config);
}

// Resets what an earlier run may have changed. On return the sequence lasts appearBounceDuration,
// so callers insert at 0 to run beside the entrance, and append to follow it.
Engine::Sequence CascadeLevelCompleteWindow::Begin(Engine::SceneObject& visibleObject) {
    for (auto* object : {gain.Get(), &reward->Object()}) object->SetActive(object == &visibleObject);
    multiplierTransform->SetActive(false);
    flowParticles->SetActive(false);
    visibleObject.SetLocalPosition({});
    fade->SetAlpha(0);
    shine->SetAlpha(0);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(
        0, BounceIn(visibleObject, config.appearBounceDuration, config.appearBounceXCurve, config.appearBounceYCurve));
    sequence.Insert(0, Engine::FadeTo(*shine, 1, config.appearBounceDuration));
    return sequence;
}

Engine::Tween CascadeLevelCompleteWindow::Play(int amount, const std::shared_ptr<Engine::Sprite>& icon,
                                               Engine::SceneObject& target, int multiplier) {
    PlaySound("ui_meta_cascade_appear");
    PlaySound("CascadeEventRewardFly");
    for (const auto& image : {iconShadowImage, iconImage}) image->SetSprite(icon);
    // The number before multiplication: an amount of 30 with a factor of 2 shows 15 first. The
    // lower bound of 1 prevents a division by zero.
    countText->SetText(std::to_string(amount / std::max(multiplier, 1)));
    countText->SetAlpha(0);
    Engine::Sequence sequence = Begin(*gain);
    sequence.Insert(0, [] { PlaySound("ui_meta_cascade_progress_fly_in"); });
    sequence.Insert(0, Engine::FadeTo(*fade, 1, config.fadeInDuration));
    sequence.Insert(config.texLabelSpawnDelay, Engine::FadeTo(*countText, 1, config.texLabelFadeInDuration));
    if (multiplier > 1) AppendMultiplier(sequence, amount);
    sequence.AppendPause(config.holdTimeBeforeFly);
    // Taken once before the inserts below, since they can lengthen the sequence. With the default
    // durations it is 0.5 + 0.15 = 0.65 s, and a multiplier adds 0.4 + 0.4 + 0.1 = 0.9 s.
    const float departure = static_cast<float>(sequence.Duration());
    sequence.Insert(departure, Engine::FadeTo(*fade, 0, config.fadeOutDuration));
    sequence.Insert(departure, Engine::FadeTo(*shine, 0, config.fadeInDuration));
    sequence.Insert(departure,
                    Engine::FadeTo(*countText, 0, config.texLabelFadeOutDuration).SetEase(config.texLabelFadeOutCurve));
    sequence.Insert(departure, [this] { flowParticles->SetActive(true); });
    sequence.Insert(departure, FlyTo(*gain, target, "flights/CascadeGain"));
    return sequence.TieTo(Object());
}

void CascadeLevelCompleteWindow::AppendMultiplier(Engine::Sequence& sequence, int amount) {
    Engine::SceneObject& badge = *multiplierTransform;
    // Both positions are local, so the badge meets the number only if the two share the same
    // parent space.
    const Vector3 startPosition = badge.LocalPosition(), numberPosition = countText->Object().LocalPosition();
    badge.SetLocalScale(Vector3::Zero);
    badge.SetLocalEuler({0, 0, config.x2Rotate});
    sequence.Append([&badge] { badge.SetActive(true); });
    sequence.Append(
        Engine::ScaleTo(badge, Vector3::One, config.x2StartBounceDuration).SetEase(config.x2ScaleBounceCurve));
    sequence.Join(Engine::TurnLocalTo(badge, {}, config.x2StartBounceDuration).SetEase(config.X2RotateCurve));
    // The axes move in separate tweens so that each can have its own easing, which bends the path
    // when the curves differ.
    sequence.Append(Engine::MoveLocalAxisTo(badge, 0, numberPosition.x, config.x2FlyDuration).SetEase(config.x2FlyX));
    sequence.Join(Engine::MoveLocalAxisTo(badge, 1, numberPosition.y, config.x2FlyDuration).SetEase(config.x2FlyY));
    sequence.Join(Engine::ScaleTo(badge, Vector3::Zero, config.x2FlyDuration).SetEase(config.x2ScaleFlyCurve));
    // Runs when the badge has shrunk to nothing at the number. The badge must go back, because the
    // next run reads its start position from the badge itself. startPosition and amount are
    // captured by value, as the sequence plays after this method has returned.
    sequence.Append([this, &badge, startPosition, amount] {
        badge.SetActive(false);
        badge.SetLocalPosition(startPosition);
        countText->SetText(std::to_string(amount));
        Engine::Pulse(countText->Object());
        PlayEffect("ui/Sparks", countText->Object());
    });
    sequence.AppendPause(0.1f);
}

Engine::Tween CascadeLevelCompleteWindow::PlayAppearReward(const FeatureRewardPackConfig& pack,
                                                           Engine::SceneObject& target) {
    reward->Show(pack, nullptr);
    PlaySound("ui_meta_cascade_appear_second");
    PlayEffect("ui/Sparks", reward->Object());
    Engine::Sequence sequence = Begin(reward->Object());
    // Unlike the pieces, the reward departs as soon as the entrance ends, without a hold.
    const float departure = static_cast<float>(sequence.Duration());
    sequence.Insert(departure, Engine::FadeTo(*shine, 0, config.fadeInDuration));
    sequence.Insert(departure, FlyTo(reward->Object(), target, "flights/CascadeReward"));
    return sequence.TieTo(Object());
}

} // namespace Dodi
