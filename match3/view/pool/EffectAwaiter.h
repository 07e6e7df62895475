#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <limits>
#include <vector>

namespace Engine {
class ParticleEffect;
class Trail;
} // namespace Engine

namespace Puzzle::Match3 {

/// Knows whether an effect is still visible.
class IFxHandler {
public:
    virtual bool IsAlive() = 0;

protected:
    ~IFxHandler() = default;
};

/// Watches the particles and trails of objects and their children.
class VFXAwaiter final : public IFxHandler {
public:
    void Add(const Engine::SceneObject& root);
    void Clear();

    bool IsAlive() override;
    /// True if all particle effects loop, so that they never end by themselves.
    bool IsEndless() const { return isEndless; }

private:
    std::vector<Engine::Ref<Engine::ParticleEffect>> particles;
    std::vector<Engine::Ref<Engine::Trail>> trails;
    bool isEndless = false;
};

/// Pauses the emission of particle effects, and resumes looping ones. Particles that exist already stay visible.
class PausedEffects {
public:
    void Pause(Engine::ParticleEffect& effect);
    void Resume();

private:
    std::vector<Engine::Ref<Engine::ParticleEffect>> effects;
};

/// Ends the effect on its object after a time, when its particles have gone, or both.
class FxHandler final : public Engine::Component, public IFxHandler {
public:
    /// Bit 1: the time must be over; bit 2: the particles must have gone. With both bits, both conditions must hold, so
    /// PsOrTimer does the same as PsAfterTimer.
    enum class Mode : std::int32_t { OnlyTimer = 1, OnlyPs = 2, PsOrTimer = 3, PsAfterTimer = 11 };
    friend ENUM_NAMES(Mode, OnlyTimer, OnlyPs, PsOrTimer, PsAfterTimer);

    /// Returns the object to its pool at the end. If false, only deactivates it.
    bool AutoDestroy = true;

    bool IsAlive() override { return !isOver; }
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Update() override;

private:
    Mode mode = Mode::OnlyTimer;
    float destroyTime = 0.2f, timer = 0;
    std::vector<Engine::Ref<Engine::ParticleEffect>> particleSystems;
    bool isOver = false;
};

/// Keeps effects until they are over, and then returns them to their pool.
class EffectAwaiter final : public Engine::Component {
public:
    /// Returns the effect to its pool when it is over, or after `maxSeconds`. With a limit, an effect that would never
    /// end returns in the next frame.
    void PutFx(Engine::SceneObject& effect, float maxSeconds = Unlimited);
    /// Stops the emission of an effect, and returns it to its pool when its last particles have gone.
    void LetRunOut(Engine::SceneObject& effect);
    /// Returns all effects to their pools now.
    void Clean();

protected:
    void Update() override;

private:
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();

    struct AwaitedEffect {
        Engine::Ref<Engine::SceneObject> object;
        Engine::Ref<FxHandler> handler;
        VFXAwaiter watcher; // used if the effect has no FxHandler
        float secondsLeft;
    };
    std::vector<AwaitedEffect> effects;
};

} // namespace Puzzle::Match3
