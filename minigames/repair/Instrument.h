#pragma once

#include "base/Curve.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// A drill, a hammer, a glue gun. Its object is where it touches what it works on.
class Instrument final : public Engine::Component {
public:
    /// To rest on a spot of another object, turned so. It is lifted on the way.
    Engine::Routine Fly(Engine::SceneObject& to, Base::Vector3 position, Base::Vector3 rotation, float seconds,
                        Base::Curve curve);
    /// To wait above another spot of what it works on.
    Engine::Routine OperateAdditionalFly(Base::Vector3 position, float seconds, Base::Curve curve) {
        return Fly(*Object().Parent(), position, {}, seconds, std::move(curve));
    }

    /// Lifted off the work, ready for it: 1; at work: 0.
    void Lift(float share);
    float Lifted() const { return lifted; }
    void SetLift(Base::Vector3 newMovement, Base::Vector3 newRotation, Base::Vector3 newWorkRotation = {}) {
        liftMovement = newMovement;
        liftRotation = newRotation;
        workRotation = newWorkRotation;
    }
    /// The part that turns.
    void Turn(float turns);
    /// Templates of what is seen at its tip at work, and until it is lifted again; empty: nothing.
    void BringEffects(const std::string& work, const std::string& trail);
    void SetWorking(bool value);
    void PlayTrail(bool value);
    /// The share of the whole work that is done: what the tool uses up gets shorter.
    void ChangeWorkProgress(float progress);
    /// What touches the work, also while it is lifted.
    const Engine::SceneObject& Tip() const { return *instrumentVisualTransform; }

    /// What hangs between the tool and the work when it is lifted, and what does so when the work is done: templates.
    std::vector<std::string> glueTailTemplates{"minigames/repair/Thread"};
    std::vector<std::string> glueFastTailTemplates{"minigames/repair/LastThread"};

    /// How it comes into being, before it flies anywhere, and how it stands on a fastener.
    Base::Vector3 initialCreationRotation, additionalRotation;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> instrumentVisualTransform, turningPart, trigger, supply;
    Base::Vector3 restPosition, restAngles, turningPartAngles, triggerPosition, supplyPosition; // as designed
    Engine::Ref<Engine::ParticleEffect> workFx, trailFx;
    Base::Vector3 liftMovement, liftRotation, workRotation;
    float lifted = 0;
    /// How much longer the supply stands out at the beginning than at the end.
    float minProgress = 0, maxProgress = 0.19f;
};

} // namespace Minigames::Screws
