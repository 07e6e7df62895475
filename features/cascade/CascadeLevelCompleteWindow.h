#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class PrizeView;
struct FeatureRewardPackConfig;

/// Shows for a moment in the middle of the screen what a level has brought for the event, or the next reward. Both then
/// fly to the event's button.
class CascadeLevelCompleteWindow final : public BaseFrame {
public:
    /// Shows the collected pieces, and flies them to `target`. `amount` is already multiplied: with a multiplier
    /// above 1, the window first shows the number without it.
    Engine::Tween Play(int amount, const std::shared_ptr<Engine::Sprite>& icon, Engine::SceneObject& target,
                       int multiplier);
    Engine::Tween PlayAppearReward(const FeatureRewardPackConfig& pack, Engine::SceneObject& target);

    /// The back button is left to the frames below.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    /// Durations in seconds, and easings.
    struct TrajectoryConfig {
        float appearBounceDuration = 0.5f, holdTimeBeforeFly = 0.15f;
        Base::Curve appearBounceXCurve = EaseCurve("OutBack"), appearBounceYCurve = EaseCurve("OutBack");
        float fadeInDuration = 0.2f, fadeOutDuration = 0.8f;
        // The number of pieces.
        float texLabelSpawnDelay = 0.2f, texLabelFadeInDuration = 0.1f, texLabelFadeOutDuration = 0.8f;
        Base::Curve texLabelFadeOutCurve = EaseCurve("InCubic");
        // The multiplier: appears turned by x2Rotate degrees, and then flies into the number.
        float x2Rotate = 10, x2StartBounceDuration = 0.4f, x2FlyDuration = 0.4f;
        Base::Curve x2ScaleBounceCurve = EaseCurve("OutBack"), X2RotateCurve = EaseCurve("OutBack");
        Base::Curve x2FlyX = EaseCurve("InBack"), x2FlyY = EaseCurve("InBack"), x2ScaleFlyCurve = EaseCurve("InQuad");
        void Describe(Base::Fields& f);
    };
    /// Appends the animation in which the multiplier flies into the number and turns it into `amount`.
    void AppendMultiplier(Engine::Sequence& sequence, int amount);
    Engine::Sequence Begin(Engine::SceneObject& visibleObject);

    Engine::Ref<Engine::CanvasGroup> fade, shine;
    /// flowParticles are visible while the pieces fly.
    Engine::Ref<Engine::SceneObject> gain, multiplierTransform, flowParticles;
    Engine::Ref<Engine::Image> iconImage, iconShadowImage;
    Engine::Ref<Engine::Text> countText;
    Engine::Ref<PrizeView> reward;
    TrajectoryConfig config;
};

} // namespace Dodi
