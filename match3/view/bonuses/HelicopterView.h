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

/// How what flies rises, leans into its way, and comes down in the end.
class HelicopterFlyTransformAnimation {
public:
    void Begin();
    void Update(DeltaTime dTime, DeltaTime left, Base::Vector2 position);

    float Size() const { return liftCurve.At(lift); }
    float Angle() const { return angle; }

    void Describe(Base::Fields& f);

private:
    void UpdateLift(DeltaTime dTime, DeltaTime left);
    void UpdateAngle(float seconds, Base::Vector2 position);

    int liftUpMilliseconds = 1000, liftDownMilliseconds = 1000;
    Base::Curve liftCurve = Base::Curve::EaseInOut({0, 1}, {1, 1.5f}); // how large it is
    float angleSpeed = 30, maxAngle = 30;                              // degrees a second, and degrees
    float maxSpeed = 1; // cells a second to the side, at which it leans as far as it can
    Base::Curve angleCurve = Base::Curve::EaseInOut();

    float lift = 0, highest = 0, angle = 0, wanted = 0;
    std::optional<Base::Vector2> last;
};

/// A helicopter and its load swing around each other, half a turn apart, and pass each other in turns. The swing grows
/// when they set off, and dies down just before they arrive.
class CargoRotateAnimationController {
public:
    CargoRotateAnimationController();

    /// One of the two.
    TransformPose PoseOf(bool isCargo) const;
    bool IsCargoInFront() const { return isCargoInFront; }

    void Begin(bool isCargoOnTop);
    void Update(DeltaTime dTime, DeltaTime left);

    void Describe(Base::Fields& f);

private:
    void Expand();
    bool PassesQuarter(float step) const;

    int cycleMilliseconds = 1000;
    float xAmplitude = 1, yAmplitude = 0.25f; // cells
    float amplitudeMinimum = 0.2f;            // in the end
    float layerSwitchThreshold = 0.9f;        // smaller swings leave in front who is there
    // Over a turn, and the last but one over the swing:
    Base::Curve progressEasing, xTranslate, yTranslate, xScale, yScale, amplitudeScale, rotate;

    enum class State { Expand, Shrink, Max };
    State state = State::Expand;
    float progress = 0, amplitude = 0, target = 1, secondsPerUnit = 0.25f;
    bool isCargoInFront = false;
};

/// What a seeker sends out flies its way, and may carry something.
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
    void Load();
    void SetOff();
    void Fly(DeltaTime dTime);
    void Swing(DeltaTime dTime);
    void Arrive();

    // --- what the designer sets
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SceneObject> craft, cargo; // they swing around each other
    Engine::Ref<Engine::SceneObject> bomb, rocket; // what the load can be
    Engine::Ref<Engine::SceneObject> hit, cross;   // effects: where it strikes, and of the load when it sets off
    FlightShadow flightShadow;
    HelicopterFlyTransformAnimation flying;
    CargoRotateAnimationController swing;

    PathFlight path;
    DeltaTime duration, left; // without the time that its arrival takes
    Base::Vector3 place;
};

} // namespace Puzzle::Match3
