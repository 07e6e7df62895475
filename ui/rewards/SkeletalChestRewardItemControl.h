#pragma once

#include "engine/motion/Animator.h"

namespace Dodi {

/// A chest that moves: it waits, opens and goes. One that takes many touches trembles with each.
class SkeletalChestRewardItemControl final : public Engine::Component {
public:
    void PlayIdleAnimation() { animator->Play(idleAnimationName); }
    // It only stands there.
    void SetClosed() { Hold(idleAnimationName); }
    void SetOpened() { Hold(openedStaticAnimationName); }
    /// Answers whether it has one.
    bool PlayTapAnimation() { return animator->Play(tapAnimationName); }
    void PlayJumpAnimation(const std::string& name) { animator->Play(name); }
    void PlayOpenAnimation() {
        animator->speed = 1;
        animator->Play(openAnimationName);
    }
    void PlayDisappearAnimation() { animator->Play("disappear"); }

    // What bursts out of it, and where: at a touch, and when it breaks. What is missing is said by the window.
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
