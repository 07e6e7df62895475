#pragma once

#include "base/Curve.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

namespace Minigames::Screws {

/// Tool of a repair, such as a drill, a hammer or a glue gun. The position of its object is the place where it touches
/// the work.
class Instrument final : public Engine::Component {
public:
    /// Makes the tool a child of another object, and moves it to this position and rotation there. It is lifted on the
    /// way.
    Engine::Routine Fly(Engine::SceneObject& to, Base::Vector3 position, Base::Vector3 rotation, float seconds,
                        Base::Curve curve);
    /// Moves the tool to another position on the same object.
    Engine::Routine OperateAdditionalFly(Base::Vector3 position, float seconds, Base::Curve curve) {
        return Fly(*Object().Parent(), position, {}, seconds, std::move(curve));
    }

    /// 1 = lifted off the work and ready, 0 = at work.
    void Lift(float amount);
    float Lifted() const { return lifted; }
    /// How the visible tool is moved and turned when it is lifted, and how it is turned at work.
    void SetLift(Base::Vector3 newMovement, Base::Vector3 newRotation, Base::Vector3 newWorkRotation = {}) {
        liftMovement = newMovement;
        liftRotation = newRotation;
        workRotation = newWorkRotation;
    }
    /// Turns the part that rotates, such as the bit of a drill.
    void Turn(float turns);
    /// Adds effects to the tip of the tool, from templates: one for the time of work, and one that goes on until the
    /// tool is lifted. Empty = none.
    void CreateEffects(const std::string& work, const std::string& trail);
    void SetWorking(bool value);
    void PlayTrail(bool value);
    /// Shows how much the tool has used up of its supply, such as glue, from 0 to 1.
    void ChangeWorkProgress(float progress);
    /// Returns the visible tool, which also moves when the tool is lifted.
    const Engine::SceneObject& Tip() const { return *instrumentVisualTransform; }

    /// Templates for threads between tool and work: when the tool is lifted, and when the work is done.
    std::vector<std::string> glueTailTemplates{"minigames/repair/Thread"};
    std::vector<std::string> glueFastTailTemplates{"minigames/repair/LastThread"};

    /// Rotation of the tool when it has been made, and when it stands on a fastener.
    Base::Vector3 initialCreationRotation, additionalRotation;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> instrumentVisualTransform, turningPart, trigger, supply;
    Base::Vector3 restPosition, restAngles, turningPartAngles, triggerPosition, supplyPosition; // as in the template
    Engine::Ref<Engine::ParticleEffect> workFx, trailFx;
    Base::Vector3 liftMovement, liftRotation, workRotation;
    float lifted = 0;
    /// How far the supply is inside the tool, at the beginning and at the end of the work.
    float minProgress = 0, maxProgress = 0.19f;
};

} // namespace Minigames::Screws
