#pragma once

#include "engine/motion/Animator.h"

namespace Dodi {

/// A chest that moves: it waits, opens and goes. One that takes many touches trembles with each.
class SkeletalChestRewardItemControl final : public Engine::Component {
public:
    void PlayIdleAnimation() { animator->Play(idleAnimationName); }
    /// Answers whether it has one.
    bool PlayTapAnimation() { return animator->Play(tapAnimationName); }
    void PlayOpenAnimation() { animator->Play(openAnimationName); }
    void PlayDisappearAnimation() { animator->Play(disappearAnimationName); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, animator, idleAnimationName, openAnimationName, disappearAnimationName, tapAnimationName);
    }

private:
    Engine::Ref<Engine::Animator> animator;
    std::string idleAnimationName = "idle", openAnimationName = "chest_open", disappearAnimationName = "disappear",
                tapAnimationName = "tap";
};

} // namespace Dodi
