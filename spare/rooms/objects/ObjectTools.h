#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

#include <functional>
#include <map>

/// For houses whose objects jump when something calls on them, or are held down. Nothing in this one does.
namespace Dodi {

/// Lets its object jump or grow for a moment.
class BounceAnimator final : public Engine::Component {
public:
    enum BounceType { PositionX = 1, PositionY = 2, ScaleX = 4, ScaleY = 8 };
    friend ENUM_NAMES(BounceType, PositionX, PositionY, ScaleX, ScaleY);

    /// All of these that the designer has settings for, at once: `Animate(PositionY | ScaleY)`.
    void Animate(int bounceTypes);
    void UpdateSourcePosition(Base::Vector3 value) { sourcePosition = value; }

    void Describe(Base::Fields& f) override { FIELDS(f, bounceSettings); }

protected:
    void Started() override;

private:
    struct BounceSettings {
        float shift = 0; // is added to a position; a scale is multiplied by it
        Base::Curve upAnimationCurve, downAnimationCurve;
        float upDuration = 0.1f, downDuration = 0.1f;
        void Describe(Base::Fields& f);
    };

    std::map<BounceType, BounceSettings> bounceSettings;
    Base::Vector3 sourcePosition, startScale;
};

/// A ring that fills while the player holds something down, and then calls.
class RoundFillHolder final : public Engine::Component {
public:
    void Execute(std::function<void()> newCallback);
    void Cancel();
    /// Eight parts of the ring; the first one shows at once.
    void SetFill(float value);

    void Describe(Base::Fields& f) override { FIELDS(f, backImage, fillImage); }

protected:
    void Created() override { Cancel(); }
    void Update() override;

private:
    Engine::Ref<Engine::Image> backImage, fillImage;
    float fill = 0;
    std::function<void()> callback;
};

/// Lets a clip play particles: {"time": 0.4, "action": "InvokeParticleSystem"}.
class AnimationEventParticleSystemInvoker final : public Engine::Component {
public:
    void InvokeParticleSystem() {
        if (particles) particles->Play();
    }
    void Describe(Base::Fields& f) override {
        f("particleSystem", particles)
            .Action<&AnimationEventParticleSystemInvoker::InvokeParticleSystem>("InvokeParticleSystem", this);
    }

private:
    Engine::Ref<Engine::ParticleEffect> particles;
};

/// Plays particles each time it is switched on, wherever those are.
class ParticleSystemInvoker final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { f("particleSystem", particles); }

protected:
    void Enabled() override {
        if (particles) particles->Play();
    }

private:
    Engine::Ref<Engine::ParticleEffect> particles;
};

} // namespace Dodi
