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

/// Chest that may contain rewards. The player opens it with one touch, or breaks it with several. Afterwards it stays
/// there open, or is gone.
class RewardsChest {
public:
    struct Timings {
        float delayAfterOpenChest = 0.5f; // seconds until the rewards come out
        float openChestSinks = 150;       // how far it moves down, to make room for them
        void Describe(Base::Fields& f) { FIELDS(f, delayAfterOpenChest, openChestSinks); }
    };

    void Describe(Base::Fields& f);

    /// Hides all parts of the chest.
    void Hide();
    /// Shows the chest: its own template, or only a picture. Returns the object that holds it.
    Engine::SceneObject& Show(const std::string& view, const RewardViewConfig* ownViews);
    Engine::SceneObject& Place() const { return *chestRoot; }
    /// Lights the chest, even while it is closed.
    void ShowGlow() const;
    /// Called when the chest has arrived after its flight.
    void PlayLanding() const;

    /// Fades in the button that breaks the chest at once. It can be used from WaitForHits() on.
    void FadeInBreakButton() const;
    /// Waits until the chest breaks. It trembles whenever `touches` has grown.
    Engine::Routine WaitForHits(const int& touches);
    /// Subscribes to the button that breaks the chest at once. There may be none.
    [[nodiscard]] Base::Connection SubscribeToBreakButton();
    /// Shows a hand at the chest, and after a touch again if the player hesitates. Must be called each frame, with the
    /// length of the frame.
    void UpdateHint(float seconds);

    /// Opens the chest. Its effects are played above all children of `parent`.
    Engine::Routine Open(const std::string& view, Engine::SceneObject& parent, const Timings& timings);
    void Disappear() const;

private:
    void Hop();
    void ShowBreakButton(bool isShown) const;
    void Burst(const std::string& chestEffect, const std::string& windowEffect, Engine::SceneObject& parent) const;

    Engine::Ref<Engine::SceneObject> chestRoot, openGlow; // openGlow: light out of an open chest
    Engine::Ref<Engine::Image> chest;
    int clickToOpen = 1;                            // number of touches that open it
    Engine::Ref<Engine::Button> breakButton;        // may be missing
    Engine::Ref<Engine::SceneObject> breakButtonFx; // effect behind the button; may be missing
    Engine::Ref<Engine::SceneObject> tutorialHand;  // shows how to open the chest; may be missing
    float tutorialDelay = 4; // seconds from a touch until the hand appears again; at first it appears at once
    std::string tapSound, breakSound, openSound = "GiftOpen"; // breakSound: for the last touch
    std::string tapEffect = "ui/Sparks", openEffect = "ui/Confetti";
    std::optional<Engine::Haptic> openHaptic; // when the chest starts to open; nullopt: another one when it is open
    PunchConfig landing{{}, 0.2f, 1};         // of the chest, after its flight
    float idleInterval = 0; // seconds between two hops of the closed chest, each heard and felt; 0 = none
    std::string idleSound;
    std::string jumpAnimation; // of an animated chest, after its flight; may be empty
    // For an animated chest: fractions of its opening animation after which effects are played and the light appears.
    float openSparklesTimeK = 0, openGlowTimeK = 0;

    Engine::Ref<SkeletalChestRewardItemControl> animatedChest; // in place of the picture; may be null
    std::optional<Base::Vector3> initialPosition;              // of chestRoot, which sinks when the chest opens
    Engine::Tween hopping;
    bool isBreakButtonPressed = false;
    float timeSinceTouch = -1; // seconds since the last touch; negative = the hand must not appear
};

} // namespace Dodi
