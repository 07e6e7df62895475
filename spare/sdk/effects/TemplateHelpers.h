#pragma once

#include "engine/input/Collider2D.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

// Small components for templates. The game's own templates don't use them.
namespace Dodi {

/// Passes events of animation clips to a callback: {"time": 0.4, "action": "CallEvent", "text": "opened"}.
class AnimationEventListener final : public Engine::Component {
public:
    std::function<void(const std::string& value)> onAnimationEvent;

    void CallEvent(std::string value) {
        if (onAnimationEvent) onAnimationEvent(value);
    }
    void Describe(Base::Fields& f) override { f.Action<&AnimationEventListener::CallEvent>("CallEvent", this); }
};

/// Vibrates when an animation clip says so: {"time": 0.4, "action": "CallEvent", "text": "HeavyImpact"}. The others are
/// "LightImpact" and "MediumImpact".
class AnimatorTapticEventListener final : public Engine::Component {
public:
    void CallEvent(std::string tapticType) const;
    void Describe(Base::Fields& f) override { f.Action<&AnimatorTapticEventListener::CallEvent>("CallEvent", this); }
};

/// Raises a signal when the particle effect of its object has ended.
class ParticleCallbackListener final : public Engine::Component {
public:
    Base::Signal<> OnParticleStopped;

protected:
    void Created() override;
};

/// Sets the playback speed of a skeleton for single animations. All others get the speed that the skeleton had when
/// this component was enabled. Disabling the component does not reset the speed.
class SkeletonAnimationTimeScaleOverride final : public Engine::Component {
public:
    struct TimeScaleEntry {
        std::string AnimationName;
        float TimeScale = 1;
        void Describe(Base::Fields& f) { FIELDS(f, AnimationName, TimeScale); }
    };
    std::vector<TimeScaleEntry> timeScaleEntries;

    void Describe(Base::Fields& f) override { FIELDS(f, skeletonAnimation, timeScaleEntries); }

protected:
    void Enabled() override;
    void LateUpdate() override;

private:
    Engine::Ref<Engine::Skeleton> skeletonAnimation; // null = the skeleton of the same object
    float originalTimeScale = 1;
    std::string currentAnimationName;
};

/// Gives all objects below its own the same local scale as that one, at any depth.
class ScaleChildsByParent final : public Engine::Component {
protected:
    void LateUpdate() override;

private:
    std::optional<Base::Matrix> lastWorldMatrix; // world matrix at the last update; empty before the first
};

/// Keeps a BoxCollider2D as large as a rectangle of the UI, minus a margin on each side.
class BoxCollider2dScaler final : public Engine::Component {
public:
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    void Describe(Base::Fields& f) override {
        FIELDS(f, transform, collider)("left", Left)("top", Top)("right", Right)("bottom", Bottom);
    }

protected:
    void Created() override;
    void LateUpdate() override;

private:
    Engine::Ref<Engine::RectTransform> transform; // this and `collider`: null = that of the same object
    Engine::Ref<Engine::BoxCollider2D> collider;
};

} // namespace Dodi
