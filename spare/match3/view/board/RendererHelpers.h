#pragma once

#include "engine/scene/Component.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Animator;
class ParticleEffect;
class Sprite;
} // namespace Engine

// Components for effects in templates of the board.
namespace Puzzle::Match3 {

/// Gives several particle effects the same random seed. Each copy of the template gets a new seed.
class ParticleSeed final : public Engine::Component {
public:
    void Refresh(bool newSeed);
    void Describe(Base::Fields& f) override;

protected:
    void Started() override { Refresh(true); }

private:
    std::uint32_t seed = 0;
    std::vector<Engine::Ref<Engine::ParticleEffect>> systems;
};

/// Lights the particles of its effect with a picture. Their material must have the shader "Matcap".
class ParticleMatcap final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Started() override;

private:
    std::shared_ptr<Engine::Sprite> matcap;
};

/// Moves its object with FollowTransform, after all other updates. When FollowTransform is destroyed, moves the object
/// to FinishTransform, and destroys it after DestroyTimer.
class FollowObjectTransform final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> FollowTransform, FinishTransform;
    float DestroyTimer = 0; // seconds

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    bool isFinishing = false;
};

/// Deactivates its object when the animator leaves a state.
class DisableOnExit final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, state); }

protected:
    void Enabled() override { wasInState = false; }
    void LateUpdate() override;

private:
    std::string state;
    bool wasInState = false;
};

} // namespace Puzzle::Match3
