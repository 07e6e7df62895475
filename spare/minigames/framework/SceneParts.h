#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

#include <optional>

/// For designers of crafts: small helpers of objects that stand beside each other.
namespace QuonMinigames {

/// Is where another object is, or a little beside it, as large and turned the same way.
class CopycatTransform final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> source;
    Base::Vector3 offsetPosition;
    /// Each below its own parent.
    bool isLocalSpace = false;

    void Describe(Base::Fields& f) override { FIELDS(f, source, offsetPosition, isLocalSpace); }

protected:
    void Update() override {
        if (!source) return;
        Object().SetLocalScale(source->LocalScale());
        if (isLocalSpace) {
            Object().SetLocalPosition(source->LocalPosition() + offsetPosition);
            Object().SetLocalRotation(source->LocalRotation());
        } else {
            Object().SetPosition(source->Position() + offsetPosition);
            Object().SetRotation(source->Rotation());
        }
    }
};

/// Does not turn with what it stands on.
class RotationFreezer final : public Engine::Component {
public:
    void Freeze() {
        if (!rotationValue) rotationValue = Object().Rotation();
    }
    void UnFreeze() { rotationValue.reset(); }
    void Describe(Base::Fields& f) override { FIELDS(f, freezeAtCreation); }

protected:
    void Created() override {
        if (freezeAtCreation) Freeze();
    }
    void LateUpdate() override {
        if (rotationValue) Object().SetRotation(*rotationValue);
    }

private:
    bool freezeAtCreation = false;
    std::optional<Base::Quaternion> rotationValue; // while it is frozen
};

/// Keeps its size in the world, however what it hangs on is scaled.
class IgnoreParentScaling final : public Engine::Component {
public:
    Base::Vector3 scale = Base::Vector3::One;
    void Describe(Base::Fields& f) override { FIELDS(f, scale); }

protected:
    void LateUpdate() override {
        const Base::Vector3 outer = Object().Parent() ? Object().Parent()->Scale() : Base::Vector3::One;
        if (outer.x * outer.y * outer.z != 0)
            Object().SetLocalScale({scale.x / outer.x, scale.y / outer.y, scale.z / outer.z});
    }
};

/// All effects on its object and below.
class ParticleSystemController final : public Engine::Component {
public:
    /// Whether they give off particles. Those that did not in the beginning never do.
    void SetEmissionActivity(bool activityValue) {
        for (auto& [effect, rate, bursts] : particles) {
            if (!effect) continue;
            effect->rate = activityValue ? rate : 0;
            effect->bursts = activityValue ? bursts : decltype(bursts)();
        }
    }
    void SetSimulationSpeed(float speed) {
        for (auto& each : particles)
            if (each.effect) each.effect->playSpeed = speed;
    }

protected:
    void Created() override {
        for (auto* effect : Object().GetAllBelow<Engine::ParticleEffect>())
            particles.push_back({effect, effect->rate, effect->bursts});
    }

private:
    struct ParticleSystemManager {
        Engine::Ref<Engine::ParticleEffect> effect;
        float rate;
        std::vector<Engine::ParticleEffect::Burst> bursts;
    };
    std::vector<ParticleSystemManager> particles;
};

} // namespace QuonMinigames
