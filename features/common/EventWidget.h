#pragma once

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
    WidgetPrize& Prize() { return prize; }

    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) const;
    Engine::SceneObject& Icon() const;
    /// What flies in, where its template says so.
    std::shared_ptr<Engine::Sprite> CupSprite() const { return gain.Picture(); }
    void SetProgress(int value, int target);
    /// The number alone: the bar follows.
    void SetCount(int value, int target) const;
    Engine::Routine FillTo(int value, int target);
    /// Some of what it counts has arrived.
    void PlayIconFx() const;
    void PlayHit() const;
    /// The lock breaks when it is opened.
    void SetLocked(bool isLocked) const;
    /// Some say in their empty bar which level opens them, and something else below it.
    bool SaysLockInBar() const { return static_cast<bool>(lockText); }
    void SayInBar(const std::string& text) const;
    /// That many things wait for the player; 0 for none, and less for something that has no number.
    void SetBadge(int count) const;
    /// There is something to take: a light behind the button breathes.
    void SetCalling(bool isCalling);
    void OnPlayDrops() override;
    void OnEndDrops() override;

    /// What a level has brought flies in, and the button bounces. With that it may show what is new.
    Engine::Tween Receive(std::shared_ptr<Engine::Sprite> what, int amount, bool isDoubled = false,
                          std::function<void()> hasLanded = {});

    void Describe(Base::Fields& f) override;

protected:
    void OnWidgetClick() override;

private:
    void ShowCalling();
    void FeelLanding(std::size_t landedBefore);

    struct AnimationConfig {
        TweenConfig slider{0.55f, "OutQuad"}; // how the bar fills,
        float callbackEnding = 0;             // so long before it is there what follows begins,
        bool countsWithBar = true;            // and the number with it; else it is there at once
        std::string scoreHitVfx = "ui/Sparks";
        // Of the icon, when something arrives. It stays as large as the curve ends.
        float targetIconMaxScale = 1.2f, targetIconScaleDuration = 0.6f;
        Base::Curve tagetIconScaleCurve = Base::Curve::Linear();
        WidgetGain::Look gain; // the fields of these two stand among the others
        WidgetPrize::Look prize;
        float miniPunch = 0.07f; // seconds, for each thing that lands
        float hitDelay = 0.12f;  // after the last one, before the button bounces
        PunchConfig bounce{{0.2f, 0.2f, 0.2f}, 0.2f, 2};
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Image> icon;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> barText, badgeText;
    Engine::Ref<Engine::Text> lockText; // says which level opens it, if the state does not
    Engine::Ref<LiveText> state;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<Engine::SceneObject> normalState, completedState; // there in turn; a template may have neither
    Engine::Ref<Engine::SceneObject> badge;
    WidgetGain gain;
    AnimationConfig animationConfig;
    WidgetPrize prize{bar, animationConfig.prize};
    // What is heard when something has come, when one of it lands here, and when all have.
    std::string appearSound = "CommonGiftAppear", partSound = "fly_to_widget", landSound = "CommonGiftReceived";
    float shownValue = 0;
    bool isCalling = false, isResting = false;
    Engine::Tween filling; // the bar
    Engine::Tween shaking; // the lock: further touches wait until it rests
};

} // namespace Dodi
