#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// Effect that accompanies a repair.
class IRepairObjectEffect {
public:
    virtual ~IRepairObjectEffect() = default;

    /// From 0 (the player doesn't work) to 1.
    virtual void SetWork(float value) = 0;
    /// Called while the next part arrives, as soon as the tool can follow.
    virtual void OnFlyStarted() = 0;
    virtual void OnFinished() = 0;
};

/// Particles that follow the tool while the player works. When the player stops, they stay behind.
class LoftStairsEffectContainer final : public Engine::Component {
public:
    void Play();
    void Stop();
    void SetTrailSpeed(float speed) { trail->playSpeed = speed; }

    void Describe(Base::Fields& f) override {
        FIELDS(f, effectsToDisable, effectsToStopLooping, stoppedTransform, trail);
    }

protected:
    void Created() override;

private:
    using Effects = std::vector<Engine::Ref<Engine::ParticleEffect>>;
    /// Effects that disappear at once, and effects that run out.
    Effects effectsToDisable, effectsToStopLooping;
    /// Parents of this object: while the player rests, and while they work.
    Engine::Ref<Engine::SceneObject> stoppedTransform, instrumentTransform;
    Engine::Ref<Engine::ParticleEffect> trail;
    Base::Vector3 startPos;
    Base::Quaternion startRot;
    bool isPlaying = false;
};

/// Uses two containers in turn for the parts of a repair: the first, the second, the first.
class LoftStairsRepairObjectEffect final : public Engine::Component, public IRepairObjectEffect {
public:
    void SetWork(float value) override;
    void OnFlyStarted() override;
    void OnFinished() override { ReleaseCurrentEffect(); }

    void Describe(Base::Fields& f) override { FIELDS(f, firstPointEffect, secondPointEffect); }

private:
    void ReleaseCurrentEffect();

    Engine::Ref<LoftStairsEffectContainer> firstPointEffect, secondPointEffect, currentEffect;
    int partCount = 0;
};

} // namespace Minigames::Screws
