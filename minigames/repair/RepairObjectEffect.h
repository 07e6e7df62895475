#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// Goes along with a repair.
class IRepairObjectEffect {
public:
    virtual ~IRepairObjectEffect() = default;

    /// From 0, nobody works, to 1.
    virtual void SetWork(float value) = 0;
    /// The next part has come, and the tool sets off.
    virtual void OnFlyStarted() = 0;
    virtual void OnFinished() = 0;
};

/// Particles that fly about where somebody works. They leave the place as soon as he rests.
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
    /// Some vanish at once, others run out.
    Effects effectsToDisable, effectsToStopLooping;
    /// Where it waits, and where it belongs.
    Engine::Ref<Engine::SceneObject> stoppedTransform, instrumentTransform;
    Engine::Ref<Engine::ParticleEffect> trail;
    Base::Vector3 startPos;
    Base::Quaternion startRot;
    bool isPlaying = false;
};

/// Two such places take turns from part to part: the first, the second, the first.
class LoftStairsRepairObjectEffect final : public Engine::Component, public IRepairObjectEffect {
public:
    void SetWork(float value) override;
    void OnFlyStarted() override;
    void OnFinished() override { Leave(); }

    void Describe(Base::Fields& f) override { FIELDS(f, firstPointEffect, secondPointEffect); }

private:
    void Leave();

    Engine::Ref<LoftStairsEffectContainer> firstPointEffect, secondPointEffect, currentEffect;
    int count = 0;
};

} // namespace Minigames::Screws
