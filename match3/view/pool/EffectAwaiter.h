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

/// Tells whether effects are still to be seen.
class IFxHandler {
public:
    virtual bool IsAlive() = 0;

protected:
    ~IFxHandler() = default;
};

/// Watches the particles and trails on and below objects.
class VFXAwaiter final : public IFxHandler {
public:
    void Add(const Engine::SceneObject& root);
    void Clear();

    bool IsAlive() override;
    /// All its particles come again and again.
    bool IsEndless() const { return isEndless; }

private:
    std::vector<Engine::Ref<Engine::ParticleEffect>> particles;
    std::vector<Engine::Ref<Engine::Trail>> trails;
    bool isEndless = false;
};

/// Keeps effects from letting out anything new, and lets those go on that did. What flies already flies on.
class HushedEffects {
public:
    void Hush(Engine::ParticleEffect& effect);
    void GoOn();

private:
    std::vector<Engine::Ref<Engine::ParticleEffect>> effects;
};

/// Says itself when the effect on its object is over.
class FxHandler final : public Engine::Component, public IFxHandler {
public:
    /// Bits: the time has run out, the particles are gone. Where both count, both must be so.
    enum class Mode : std::int32_t { OnlyTimer = 1, OnlyPs = 2, PsOrTimer = 3, PsAfterTimer = 11 };
    friend ENUM_NAMES(Mode, OnlyTimer, OnlyPs, PsOrTimer, PsAfterTimer);

    /// Goes by itself when it is over, else it only becomes inactive.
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

/// Holds effects until they are over, and then gives them back to their pool.
class EffectAwaiter final : public Engine::Component {
public:
    /// With a limit it goes after so many seconds at the latest, and one that would never end at once.
    void PutFx(Engine::SceneObject& effect, float mostSeconds = Unlimited);
    /// The same for one that would never end: nothing new comes out of it from now on.
    void LetRunOut(Engine::SceneObject& effect);
    /// Gives all back now.
    void Clean();

protected:
    void Update() override;

private:
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();

    struct AwaitedEffect {
        Engine::Ref<Engine::SceneObject> object;
        Engine::Ref<FxHandler> own;
        VFXAwaiter watching; // where the effect has no handler of its own
        float secondsLeft;
    };
    std::vector<AwaitedEffect> effects;
};

} // namespace Puzzle::Match3
