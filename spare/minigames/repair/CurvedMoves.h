#pragma once

#include "base/Curve.h"
#include "minigames/repair/Dynamics.h"

/// For crafts whose things go and turn as designers have drawn it.
namespace Minigames::Screws {

/// Lets another object turn the same way as this one: how much of the difference goes in a step says a curve, by its
/// degrees.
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

/// Moves an object from one pose to another and back, each axis in its own way.
class CurvedInterpolator {
public:
    /// By the share of the time: how much of the way is behind it, and what is added to that.
    struct Config {
        Base::Curve xMovement = Base::Curve::Linear(), yMovement = xMovement, zMovement = xMovement;
        Base::Curve xOffset, yOffset, zOffset;
        Base::Curve xScale = Base::Curve::Linear(), yScale = xScale, zScale = xScale;
        Base::Curve xScaleOffset, yScaleOffset, zScaleOffset;
        Base::Curve rotation = Base::Curve::Linear();
        float durationForward = 1, durationBackward = 1;
        /// Of the smoothed step, in a frame.
        float lerpFactor = 0.2f;
        void Describe(Base::Fields& f);
    };

    /// Without `from`, it starts where the object is when it sets out.
    CurvedInterpolator(Config config, Engine::SceneObject& object, const Engine::SceneObject& to,
                       const Engine::SceneObject* from = nullptr);

    void ChangeDiraction(bool isForward);
    /// Back at the start, with the size that it had there.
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
