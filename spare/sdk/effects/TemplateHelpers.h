#pragma once

#include "engine/input/Collider2D.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

/// Small components for those who make templates; those of the game do without.
namespace Dodi {

/// Hands on what clips say to who is no component: {"time": 0.4, "action": "CallEvent", "text": "opened"}.
class AnimationEventListener final : public Engine::Component {
public:
    std::function<void(const std::string& value)> onAnimationEvent;

    void CallEvent(std::string value) {
        if (onAnimationEvent) onAnimationEvent(value);
    }
    void Describe(Base::Fields& f) override { f.Action<&AnimationEventListener::CallEvent>("CallEvent", this); }
};

/// Lets the player feel what a clip says: {"time": 0.4, "action": "CallEvent", "text": "HeavyImpact"}.
class AnimatorTapticEventListener final : public Engine::Component {
public:
    void CallEvent(std::string tapticType) const;
    void Describe(Base::Fields& f) override { f.Action<&AnimatorTapticEventListener::CallEvent>("CallEvent", this); }
};

/// Says when the particles of its object have gone.
class ParticleCallbackListener final : public Engine::Component {
public:
    Base::Signal<> OnParticleStopped;

protected:
    void Created() override;
};

/// Some animations of a skeleton run at their own speed; all others as before.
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
    Engine::Ref<Engine::Skeleton> skeletonAnimation; // else that of its own object
    float originalTimeScale = 1;
    std::string currentAnimationName;
};

/// All below its object have the same local scale as this one, however deep they stand.
class ScaleChildsByParent final : public Engine::Component {
protected:
    void LateUpdate() override;

private:
    std::optional<Base::Matrix> known; // none until the first frame
};

/// A touchable area of the world that follows a rectangle of the UI, with a margin inside of it.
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
    Engine::Ref<Engine::RectTransform> transform; // these two are else those of its own object
    Engine::Ref<Engine::BoxCollider2D> collider;
};

} // namespace Dodi
