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

Engine::Sequence CascadeLevelCompleteWindow::Begin(Engine::SceneObject& shown) {
    for (auto* one : {gain.Get(), &reward->Object()}) one->SetActive(one == &shown);
    multiplierTransform->SetActive(false);
    flowParticles->SetActive(false);
    shown.SetLocalPosition({});
    fade->SetAlpha(0);
    shine->SetAlpha(0);
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, BounceIn(shown, config.appearBounceDuration, config.appearBounceXCurve, config.appearBounceYCurve));
    way.Insert(0, Engine::FadeTo(*shine, 1, config.appearBounceDuration));
    return way;
}

Engine::Tween CascadeLevelCompleteWindow::Play(int amount, const std::shared_ptr<Engine::Sprite>& icon,
                                               Engine::SceneObject& target, int multiplier) {
    PlaySound("ui_meta_cascade_appear");
    PlaySound("CascadeEventRewardFly");
    for (const auto& image : {iconShadowImage, iconImage}) image->SetSprite(icon);
    countText->SetText(std::to_string(amount / std::max(multiplier, 1)));
    countText->SetAlpha(0);
    Engine::Sequence way = Begin(*gain);
    way.Insert(0, [] { PlaySound("ui_meta_cascade_progress_fly_in"); });
    way.Insert(0, Engine::FadeTo(*fade, 1, config.fadeInDuration));
    way.Insert(config.texLabelSpawnDelay, Engine::FadeTo(*countText, 1, config.texLabelFadeInDuration));
    if (multiplier > 1) Stamp(way, amount);
    way.AppendPause(config.holdTimeBeforeFly);
    const float leaves = static_cast<float>(way.Duration());
    way.Insert(leaves, Engine::FadeTo(*fade, 0, config.fadeOutDuration));
    way.Insert(leaves, Engine::FadeTo(*shine, 0, config.fadeInDuration));
    way.Insert(leaves,
               Engine::FadeTo(*countText, 0, config.texLabelFadeOutDuration).SetEase(config.texLabelFadeOutCurve));
    way.Insert(leaves, [this] { flowParticles->SetActive(true); });
    way.Insert(leaves, FlyTo(*gain, target, "flights/CascadeGain"));
    return way.TieTo(Object());
}

void CascadeLevelCompleteWindow::Stamp(Engine::Sequence& way, int amount) {
    Engine::SceneObject& badge = *multiplierTransform;
    const Vector3 place = badge.LocalPosition(), number = countText->Object().LocalPosition();
    badge.SetLocalScale(Vector3::Zero);
    badge.SetLocalEuler({0, 0, config.x2Rotate});
    way.Append([&badge] { badge.SetActive(true); });
    way.Append(Engine::ScaleTo(badge, Vector3::One, config.x2StartBounceDuration).SetEase(config.x2ScaleBounceCurve));
    way.Join(Engine::TurnLocalTo(badge, {}, config.x2StartBounceDuration).SetEase(config.X2RotateCurve));
    way.Append(Engine::MoveLocalAxisTo(badge, 0, number.x, config.x2FlyDuration).SetEase(config.x2FlyX));
    way.Join(Engine::MoveLocalAxisTo(badge, 1, number.y, config.x2FlyDuration).SetEase(config.x2FlyY));
    way.Join(Engine::ScaleTo(badge, Vector3::Zero, config.x2FlyDuration).SetEase(config.x2ScaleFlyCurve));
    way.Append([this, &badge, place, amount] {
        badge.SetActive(false);
        badge.SetLocalPosition(place);
        countText->SetText(std::to_string(amount));
        Engine::Pulse(countText->Object());
        PlayEffect("ui/Sparks", countText->Object());
    });
    way.AppendPause(0.1f);
}

Engine::Tween CascadeLevelCompleteWindow::PlayAppearReward(const FeatureRewardPackConfig& pack,
                                                           Engine::SceneObject& target) {
    reward->Show(pack, nullptr);
    PlaySound("ui_meta_cascade_appear_second");
    PlayEffect("ui/Sparks", reward->Object());
    Engine::Sequence way = Begin(reward->Object());
    const float leaves = static_cast<float>(way.Duration());
    way.Insert(leaves, Engine::FadeTo(*shine, 0, config.fadeInDuration));
    way.Insert(leaves, FlyTo(reward->Object(), target, "flights/CascadeReward"));
    return way.TieTo(Object());
}

} // namespace Dodi
