#pragma once

#include "ui/widgets/AnimationBehaviours.h"

namespace Dodi {

/// Plays several animations as one, each after its own delay. The group is complete when all of them are.
class AnimationBehaviourGroup final : public AnimationBehaviourBase {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, elements); }

protected:
    void PlayInternal() override;
    void StopInternal() override;
    void RewindInternal(bool callOnComplete) override;

private:
    struct Element {
        float delay = 0; // seconds
        Engine::Ref<AnimationBehaviourBase> animationBehaviour;
        void Describe(Base::Fields& f) { FIELDS(f, delay, animationBehaviour); }
    };
    void CancelDelayedStarts();

    std::vector<Element> elements;
    std::vector<Engine::Tween> delayedStarts;
    std::size_t completedCount = 0;
};

} // namespace Dodi
