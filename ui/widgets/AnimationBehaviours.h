#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class ComponentClasses;
class Skeleton;
} // namespace Engine

namespace Dodi {

/// A movement that a designer has set up, for code to play.
class AnimationBehaviourBase : public Engine::Component {
public:
    /// The callback is told once, at the end.
    void Play(std::function<void()> onComplete = {});
    /// Stays where it is; the callback is dropped.
    void Stop();
    /// Back to how it was at first. The callback may still be told.
    void Rewind(bool callOnComplete = false);

protected:
    virtual void PlayInternal() = 0;
    virtual void StopInternal() = 0;
    virtual void RewindInternal(bool callOnComplete) = 0;
    void CallOnComplete();

private:
    std::function<void()> onComplete;
};

/// Plays several, each after its own delay. It is complete when all of them are.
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
    void StopWaiting();

    std::vector<Element> elements;
    std::vector<Engine::Tween> waiting;
    std::size_t completedCount = 0;
};

/// Moves things as a designer has said: when its object comes, while it is there, and when it is to go.
class UI_TweenController final : public Engine::Component {
public:
    /// Once each. With the last of the others the object may go, too.
    void PlayShowTweens();
    void PlayHideTweens();

    void Describe(Base::Fields& f) override {
        FIELDS(f, showOnCreation, ShowTweens, globalDelayFromStart, IdleTweens, HideTweens,
               destroyObjectOnEndAnimations);
        f.Action<&UI_TweenController::PlayHideTweens>("PlayHideTweens", this); // for buttons and clips
    }

protected:
    void Started() override {
        if (showOnCreation) PlayShowTweens();
    }

private:
    struct UI_TweenElement {
        std::string Name = "name"; // for designers
        Engine::Ref<AnimationBehaviourBase> tween;
        float delay = 0; // seconds
        void Describe(Base::Fields& f) { FIELDS(f, Name, tween, delay); }
    };
    void Play(const std::vector<UI_TweenElement>& tweens, float delay = 0, const std::function<void()>& ended = {});

    bool showOnCreation = true, destroyObjectOnEndAnimations = false;
    std::vector<UI_TweenElement> ShowTweens, IdleTweens, HideTweens;
    float globalDelayFromStart = 0; // of the idle ones
    bool isShowTweenLaunched = false, isHideTweenLaunched = false;
};

/// What moves goes back to its first pose when it is put away, so that it doesn't come back in the middle of something.
class AnimatedSkeletonReseter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override;

private:
    Engine::Ref<Engine::Skeleton> Graphic;
};

/// Makes the kinds known that lead one value to another one: TweenerFadeAnimationBehaviour for the alpha of a group,
/// TweenerGraphicColorAnimationBehaviour, TweenerMoveAnimationBehaviour and TweenerScaleAnimationBehaviour.
void AddTweenerAnimationBehaviours(Engine::ComponentClasses& classes);

} // namespace Dodi
