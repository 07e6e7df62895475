#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

#include <optional>

// Small components for objects in scenes of crafts.
namespace QuonMinigames {

/// Copies position, rotation and scale of another object in each frame. An offset is added to the position.
class CopycatTransform final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> source;
    Base::Vector3 offsetPosition;
    /// Copies position and rotation relative to the parents instead of those in the world.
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

/// Keeps the rotation of its object when its parent rotates.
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
    std::optional<Base::Quaternion> rotationValue; // empty = not frozen
};

/// Keeps the size of its object in the world when its parents are scaled.
class IgnoreParentScaling final : public Engine::Component {
public:
    Base::Vector3 scale = Base::Vector3::One;
    void Describe(Base::Fields& f) override { FIELDS(f, scale); }

protected:
    void LateUpdate() override {
        const Base::Vector3 parentScale = Object().Parent() ? Object().Parent()->Scale() : Base::Vector3::One;
        if (parentScale.x * parentScale.y * parentScale.z != 0)
            Object().SetLocalScale({scale.x / parentScale.x, scale.y / parentScale.y, scale.z / parentScale.z});
    }
};

/// Controls all particle effects on its object and below.
class ParticleSystemController final : public Engine::Component {
public:
    /// Turns the emission of particles on or off. Effects that had none in the beginning stay off.
    void SetEmissionActivity(bool activityValue) {
        for (auto& [effect, rate, bursts] : particles) {
            if (!effect) continue;
            effect->rate = activityValue ? rate : 0;
            effect->bursts = activityValue ? bursts : decltype(bursts)();
        }
    }
    void SetSimulationSpeed(float speed) {
        for (auto& system : particles)
            if (system.effect) system.effect->playSpeed = speed;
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
