#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

#include <functional>
#include <map>

// Components for room objects that jump, or that the player can hold down. The game has no such objects.
namespace Dodi {

/// Moves or scales its object for a moment, and back.
class BounceAnimator final : public Engine::Component {
public:
    enum BounceType { PositionX = 1, PositionY = 2, ScaleX = 4, ScaleY = 8 };
    friend ENUM_NAMES(BounceType, PositionX, PositionY, ScaleX, ScaleY);

    /// Plays all given movements at once, if there are settings for them: `Animate(PositionY | ScaleY)`. Must not
    /// be called before the first frame of the object, whose position and scale are those to which it returns.
    void Animate(int bounceTypes);
    /// Must be called when the object has been moved, or it returns to its old position.
    void UpdateSourcePosition(Base::Vector3 value) { sourcePosition = value; }

    void Describe(Base::Fields& f) override { FIELDS(f, bounceSettings); }

protected:
    void Started() override;

private:
    struct BounceSettings {
        float shift = 0; // added to the position, or factor of the scale
        Base::Curve upAnimationCurve, downAnimationCurve;
        float upDuration = 0.1f, downDuration = 0.1f; // seconds
        void Describe(Base::Fields& f);
    };

    std::map<BounceType, BounceSettings> bounceSettings;
    Base::Vector3 sourcePosition, startScale;
};

/// Ring that fills while the player holds something down. Calls back when it is full.
class RoundFillHolder final : public Engine::Component {
public:
    /// Shows the ring and starts filling it. Calls `newCallback` when it is full, unless Cancel() was called before.
    void Execute(std::function<void()> newCallback);
    /// Hides the ring.
    void Cancel();
    /// Shows `value` in steps of one eighth. The first part is always filled.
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

/// Plays particles when an animation clip says so: {"time": 0.4, "action": "InvokeParticleSystem"}.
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

/// Plays particles each time it is enabled. They can be on another object.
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
