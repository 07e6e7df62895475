#pragma once

#include "base/Signal.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Routine.h"
#include "widgets/TweenConfig.h"

#include <optional>
#include <string>

namespace Engine {
class Button;
class Image;
} // namespace Engine

namespace Dodi {

class RewardViewConfig;
class SkeletalChestRewardItemControl;

/// What rewards may come in. The player opens it by one touch or breaks it by many, and it stays there with its lid
/// open or goes to pieces.
class RewardsChest {
public:
    struct Timings {
        float delayAfterOpenChest = 0.5f; // until what was in it comes out,
        float openChestSinks = 150;       // for which it makes room
        void Describe(Base::Fields& f) { FIELDS(f, delayAfterOpenChest, openChestSinks); }
    };

    void Describe(Base::Fields& f);

    /// Nothing of it can be seen.
    void PutAway();
    /// By a view of its own, or only a picture. Answers where it stands.
    Engine::SceneObject& Show(const std::string& view, const RewardViewConfig* ownViews);
    Engine::SceneObject& Place() const { return *chestRoot; }
    /// Also while it is closed.
    void Shine() const;
    /// It has flown there.
    void Land() const;

    void BeginToWait() const;
    /// Until it breaks. It trembles whenever `touches` has grown.
    Engine::Routine WaitForHits(const int& touches);
    /// There may be a button that breaks it at once.
    [[nodiscard]] Base::Connection ListenToButton();
    void HelpWhoHesitates(float seconds);

    /// What bursts out of it is seen over all that is in `over`.
    Engine::Routine Open(const std::string& view, Engine::SceneObject& over, const Timings& timings);
    void Leave() const;

private:
    void Hop();
    void ShowBreakButton(bool isShown) const;
    void Burst(const std::string& own, const std::string& usual, Engine::SceneObject& over) const;

    Engine::Ref<Engine::SceneObject> chestRoot, openGlow; // the second one shines out of an open chest
    Engine::Ref<Engine::Image> chest;
    int clickToOpen = 1;                                      // so many touches open it
    Engine::Ref<Engine::Button> breakButton;                  // may be missing,
    Engine::Ref<Engine::SceneObject> breakButtonFx;           // as what shines behind it
    Engine::Ref<Engine::SceneObject> tutorialHand;            // shows how to open it; may be missing
    float tutorialDelay = 4;                                  // without a touch, until the hand is back
    std::string tapSound, breakSound, openSound = "GiftOpen"; // the second one is that of the last touch
    std::string tapEffect = "ui/Sparks", openEffect = "ui/Confetti";
    std::optional<Engine::Haptic> openHaptic; // with the last touch; else another one when it is open
    PunchConfig landing{{}, 0.2f, 1};         // when it has flown there
    float idleInterval = 0;                   // between two hops until it is opened: heard, and felt
    std::string idleSound;
    std::string jumpAnimation; // when it has landed; may be missing
    // From when it begins to open, until it sparkles and until light comes out of it: shares of the time for that.
    float openSparklesTimeK = 0, openGlowTimeK = 0;

    Engine::Ref<SkeletalChestRewardItemControl> moving; // in place of the picture
    std::optional<Base::Vector3> place;
    Engine::Tween hops;
    bool isBroken = false; // by the button
    float untouched = -1;  // seconds, while the hand may come; below 0 it may not
};

} // namespace Dodi
