#pragma once

#include "base/Curve.h"
#include "minigames/repair/Dynamics.h"

// Moves and rotates objects by curves that designers draw.
namespace Minigames::Screws {

/// Rotates another object towards the rotation of this one. lerpCurve gives the fraction of the remaining angle that
/// the object turns in each step, by that angle in degrees.
class CurvedRotor final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, rotatedTransform, lerpCurve); }

protected:
    void Update() override;

private:
    Engine::Ref<Engine::SceneObject> rotatedTransform;
    Base::Curve lerpCurve = Base::Curve::Constant(0.1f);
    AdaptiveDynamicsUpdater adaptiveDynamicsUpdater;
};

/// Moves an object from one pose to another and back, with separate curves for each axis.
class CurvedInterpolator {
public:
    /// Curves by Step(), from 0 to 1. Their values are the progress between the two poses, also from 0 to 1. Those of
    /// the offsets are added to the result.
    struct Config {
        Base::Curve xMovement = Base::Curve::Linear(), yMovement = xMovement, zMovement = xMovement;
        Base::Curve xOffset, yOffset, zOffset;
        Base::Curve xScale = Base::Curve::Linear(), yScale = xScale, zScale = xScale;
        Base::Curve xScaleOffset, yScaleOffset, zScaleOffset;
        Base::Curve rotation = Base::Curve::Linear();
        float durationForward = 1, durationBackward = 1; // seconds
        /// Fraction of the difference by which StepSmoothed() approaches Step() in a frame.
        float lerpFactor = 0.2f;
        void Describe(Base::Fields& f);
    };

    /// If `from` is null, the movement begins at the pose that the object has when it starts to move forward.
    CurvedInterpolator(Config config, Engine::SceneObject& object, const Engine::SceneObject& to,
                       const Engine::SceneObject* from = nullptr);

    void ChangeDiraction(bool isForward);
    /// Returns to the start. Restores the scale at once; position and rotation change at the next Refresh().
    void Reset();
    void Refresh(float deltaTime);

    float Step() const { return step; }
    float StepSmoothed() const { return stepSmoothed; }
    bool IsDone() const { return step == (isForward ? 1 : 0); }

private:
    struct Pose {
        Base::Vector3 position, scale;
        Base::Quaternion rotation;
    };
    static Pose PoseOf(const Engine::SceneObject& object) {
        return {object.Position(), object.LocalScale(), object.Rotation()};
    }

    Config config;
    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<const Engine::SceneObject> to, from;
    Pose start;
    bool isForward = true;
    float step = 0, stepSmoothed = 0;
};

} // namespace Minigames::Screws
