#pragma once

#include "features/common/WidgetBar.h"
#include "features/common/WidgetGain.h"
#include "features/common/WidgetPrize.h"
#include "meta/screens/EventWidgets.h"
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

/// The button of an event over the room: how far the player is, and how long it lasts.
class EventWidget final : public EventWidgetController {
public:
    LiveText& State() const { return *state; }
    WidgetBar& Bar() { return bar; }
    WidgetPrize& Prize() { return prize; }

    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) const;
    Engine::SceneObject& Icon() const;
    /// What flies in, where its template says so.
    std::shared_ptr<Engine::Sprite> CupSprite() const { return gain.Picture(); }
    /// Some of what it counts has arrived.
    void PlayIconFx() const;
    void PlayHit() const;
    /// The lock breaks when it is opened.
    void SetLocked(bool isLocked) const;
    /// That many things wait for the player; 0 for none, and less for something that has no number.
    void SetBadge(int count) const;
    /// There is something to take: a light behind the button breathes.
    void SetCalling(bool isCalling);
    void OnPlayDrops() override;
    void OnEndDrops() override;

    /// What a level has brought flies in, and the button bounces. With that it may show what is new; who waits only for
    /// the last of it to land goes on a little earlier.
    Engine::Tween Receive(std::shared_ptr<Engine::Sprite> what, int amount, bool isDoubled = false,
                          std::function<void()> showNews = {}, std::function<void()> hasLanded = {});

    void Describe(Base::Fields& f) override;

protected:
    void OnWidgetClick() override;

private:
    void ShowCalling();
    void FeelLanding(std::size_t landedBefore);

    struct AnimationConfig {
        std::string scoreHitVfx = "ui/Sparks";
        // Of the icon, when something arrives. It stays as large as the curve ends.
        float targetIconMaxScale = 1.2f, targetIconScaleDuration = 0.6f;
        Base::Curve tagetIconScaleCurve = Base::Curve::Linear();
        WidgetBar::Look bar; // the fields of these three stand among the others
        WidgetGain::Look gain;
        WidgetPrize::Look prize;
        float miniPunch = 0.07f; // seconds, for each thing that lands
        float hitDelay = 0.12f;  // after the last one, before the button bounces
        PunchConfig bounce{{0.2f, 0.2f, 0.2f}, 0.2f, 2};
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Image> icon;
    Engine::Ref<LiveText> state;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::SceneObject> normalState, completedState; // there in turn; a template may have neither
    Engine::Ref<Engine::SceneObject> badge;
    Engine::Ref<Engine::Text> badgeText;
    WidgetGain gain;
    AnimationConfig animationConfig;
    WidgetBar bar{animationConfig.bar, [this] { PlayHit(); }};
    WidgetPrize prize{bar, animationConfig.prize};
    // What is heard when something has come, when one of it lands here, and when all have.
    std::string appearSound = "CommonGiftAppear", partSound = "fly_to_widget", landSound = "CommonGiftReceived";
    bool isCalling = false, isResting = false;
    Engine::Tween shaking; // the lock: further touches wait until it rests
};

} // namespace Dodi
