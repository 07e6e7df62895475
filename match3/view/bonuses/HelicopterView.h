#pragma once

#include "base/Curve.h"
#include "match3/view/animation/FlightShadow.h"
#include "match3/view/animation/PathFlight.h"
#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

#include <optional>

namespace Engine {
class SortingGroup;
} // namespace Engine

namespace Puzzle::Match3 {

class IHelicopter;

/// Size and tilt of a helicopter without cargo: it rises at the start, leans into its direction, and descends at the
/// end.
class HelicopterFlyTransformAnimation {
public:
    void Begin();
    /// `remaining` is the time until the arrival.
    void Update(DeltaTime dTime, DeltaTime remaining, Base::Vector2 position);

    float Size() const { return liftCurve.At(lift); }
    float Angle() const { return angle; }

    void Describe(Base::Fields& f);

private:
    void UpdateLift(DeltaTime dTime, DeltaTime remaining);
    void UpdateAngle(float seconds, Base::Vector2 position);

    int liftUpMilliseconds = 1000, liftDownMilliseconds = 1000;
    Base::Curve liftCurve = Base::Curve::EaseInOut({0, 1}, {1, 1.5f}); // size by height
    float angleSpeed = 30, maxAngle = 30;                              // degrees per second; degrees
    float maxSpeed = 1; // horizontal speed for the maximum tilt, in cells per second
    Base::Curve angleCurve = Base::Curve::EaseInOut();

    float lift = 0, maxLift = 0, angle = 0, targetAngle = 0;
    std::optional<Base::Vector2> lastPosition;
};

/// Movement of a helicopter with cargo: both circle around each other. The circle grows at the start, and shrinks just
/// before the arrival.
class CargoRotateAnimationController {
public:
    CargoRotateAnimationController();

    /// Returns the pose of the cargo or of the helicopter.
    TransformPose PoseOf(bool isCargo) const;
    bool IsCargoInFront() const { return isCargoInFront; }

    void Begin(bool isCargoOnTop);
    /// `remaining` is the time until the arrival.
    void Update(DeltaTime dTime, DeltaTime remaining);

    void Describe(Base::Fields& f);

private:
    void Expand();
    bool PassesQuarter(float step) const;

    int cycleMilliseconds = 1000;
    float xAmplitude = 1, yAmplitude = 0.25f; // cells
    float amplitudeMinimum = 0.2f;            // at the arrival
    float layerSwitchThreshold = 0.9f;        // with a smaller amplitude the two don't change their order
    // All curves are given over one turn, except `amplitudeScale`, which is given over the amplitude.
    Base::Curve progressEasing, xTranslate, yTranslate, xScale, yScale, amplitudeScale, rotate;

    enum class State { Expand, Shrink, Max };
    State state = State::Expand;
    float progress = 0, amplitude = 0, target = 1, secondsPerUnit = 0.25f;
    bool isCargoInFront = false;
};

/// View of the helicopter that a seeker sends to its target, with or without cargo.
class HelicopterView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnChangedCell() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    const IHelicopter& Flight() const;
    void SetUpCargo();
    void SetOff();
    void Fly(DeltaTime dTime);
    void Swing(DeltaTime dTime);
    void Arrive();

    // --- fields of the template
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SceneObject> craft, cargo; // helicopter and cargo
    Engine::Ref<Engine::SceneObject> bomb, rocket; // possible cargo
    Engine::Ref<Engine::SceneObject> hit, cross;   // effects: at the target; of the cargo at the start
    FlightShadow flightShadow;
    HelicopterFlyTransformAnimation flying;
    CargoRotateAnimationController swing;

    PathFlight path;
    DeltaTime duration, remaining; // without the time for the clip "explosion"
    Base::Vector3 position;
};

} // namespace Puzzle::Match3
