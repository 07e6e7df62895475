#pragma once

#include "features/common/WidgetBar.h"
#include "features/common/WidgetGain.h"
#include "features/common/WidgetPrize.h"
#include "meta/screens/EventWidgets.h"
#include "ui/tutorials/Tips.h"
#include "widgets/TweenConfig.h"

#include <functional>

namespace Engine {
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class UnlockIcon;

/// Widget of an event's button on the home screen: icon, progress bar, next prize, remaining time, lock and badge.
class EventWidget final : public EventWidgetController {
public:
    LiveText& State() const { return *state; }
    WidgetBar& Bar() { return bar; }
    WidgetPrize& Prize() { return prize; }

    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) const;
    Engine::SceneObject& Icon() const;
    /// Default picture of what flies to the button; null if the template has none.
    std::shared_ptr<Engine::Sprite> CupSprite() const { return gain.DefaultSprite(); }
    /// Enlarges the icon with an effect, when something has arrived.
    void PlayIconFx() const;
    void PlayHit() const;
    /// Shows the lock, or lets it break.
    void SetLocked(bool isLocked) const;
    /// Shows how many things wait for the player. 0 = no badge, below 0 = "!".
    void SetBadge(int count) const;
    /// Shows or hides the pulsing light behind the button, which says that a reward can be claimed.
    void SetGlowing(bool isGlowing);
    void OnPlayDrops() override;
    void OnEndDrops() override;

    /// Lets `amount` copies of `sprite` fly to the button, which bounces at the end. `onLanded` is called when the last
    /// one has landed, `showNews` shortly after that, right before the button bounces. If `sprite` is null, the default
    /// one is used. Without that, nothing flies, and both callbacks are called at once.
    Engine::Tween Receive(std::shared_ptr<Engine::Sprite> sprite, int amount, bool isDoubled = false,
                          std::function<void()> showNews = {}, std::function<void()> onLanded = {});

    void Describe(Base::Fields& f) override;

protected:
    void OnWidgetClick() override;

private:
    void UpdateGlow();
    void PlayLandingFeedback(std::size_t landedBefore);

    struct AnimationConfig {
        std::string scoreHitVfx = "ui/Sparks";
        // Animation of the icon when something arrives. The icon keeps the size at the end of the curve.
        float targetIconMaxScale = 1.2f, targetIconScaleDuration = 0.6f;
        Base::Curve tagetIconScaleCurve = Base::Curve::Linear();
        WidgetBar::AnimationConfig bar; // the fields of these three are not nested in the config
        WidgetGain::AnimationConfig gain;
        WidgetPrize::AnimationConfig prize;
        float miniPunch = 0.07f; // seconds; for each picture that lands
        float hitDelay = 0.12f;  // seconds between the last landing and the bounce
        PunchConfig bounce{{0.2f, 0.2f, 0.2f}, 0.2f, 2};
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Image> icon;
    Engine::Ref<LiveText> state;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::SceneObject> normalState, completedState; // one of them is shown; both may be missing
    Engine::Ref<Engine::SceneObject> badge;
    Engine::Ref<Engine::Text> badgeText;
    WidgetGain gain;
    AnimationConfig animationConfig;
    WidgetBar bar{animationConfig.bar, [this] { PlayHit(); }};
    WidgetPrize prize{bar, animationConfig.prize};
    // Sounds: the pictures appear, one lands, all have landed.
    std::string appearSound = "CommonGiftAppear", partSound = "fly_to_widget", landSound = "CommonGiftReceived";
    bool isGlowing = false, isReceiving = false;
    Engine::Tween shaking; // of the lock; a new touch is ignored until it ends
};

/// Returns the bright areas for a tip about the button of an event: the button, and the plate that stands out below it.
std::vector<Spot> SpotsOfEventButton(const Engine::SceneObject& button);

} // namespace Dodi
