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

/// What designers can hang on effects in templates of the board.
namespace Puzzle::Match3 {

/// Effects that always take one course with each other, but another one in each copy.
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

/// Lights the particles of its effect by this picture. Their material needs the shader "Matcap".
class ParticleMatcap final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Started() override;

private:
    std::shared_ptr<Engine::Sprite> matcap;
};

/// Stays where another object is, after all others have moved. When that is gone, it waits a while at the finish, and
/// goes as well.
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

/// Its object goes when its animator leaves this state.
class DisableOnExit final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, state); }

protected:
    void Enabled() override { wasThere = false; }
    void LateUpdate() override;

private:
    std::string state;
    bool wasThere = false;
};

} // namespace Puzzle::Match3
