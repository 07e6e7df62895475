#pragma once

#include "engine/motion/Animator.h"

namespace Dodi {

/// Animated chest, which waits, opens and disappears. If it takes several touches, it trembles with each.
class SkeletalChestRewardItemControl final : public Engine::Component {
public:
    void PlayIdleAnimation() { animator->Play(idleAnimationName); }
    // Both show the chest without any movement.
    void SetClosed() { Hold(idleAnimationName); }
    void SetOpened() { Hold(openedStaticAnimationName); }
    /// Returns false if there is no such animation.
    bool PlayTapAnimation() { return animator->Play(tapAnimationName); }
    void PlayJumpAnimation(const std::string& name) { animator->Play(name); }
    void PlayOpenAnimation() {
        animator->speed = 1;
        animator->Play(openAnimationName);
    }
    void PlayDisappearAnimation() { animator->Play("disappear"); }

    // Place and effects of a touch and of the breaking. If they are missing, the window has its own.
    Engine::Ref<Engine::SceneObject> PinataPoint;
    std::string TapVfx, BreakVfx; // templates

    void Describe(Base::Fields& f) override {
        FIELDS(f, PinataPoint, TapVfx, BreakVfx, animator, idleAnimationName, openAnimationName,
               openedStaticAnimationName, tapAnimationName, openDuration);
    }

    float OpenDuration() const { return openDuration; } // seconds

private:
    void Hold(const std::string& pose) {
        animator->speed = 0;
        animator->Play(pose);
    }

    Engine::Ref<Engine::Animator> animator;
    std::string idleAnimationName = "idle", openAnimationName = "chest_open", openedStaticAnimationName = "open",
                tapAnimationName = "tap";
    float openDuration = 0.75f;
};

} // namespace Dodi
