#pragma once

#include "base/Curve.h"
#include "base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "puzzle/movement/Path.h"

namespace Puzzle::Match3 {

/// Idle movement: its object moves around its position along a rose curve, and swings from side to side. Each curve is
/// a little different.
class Wandering final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override { restPosition = Object().LocalPosition(); }
    /// Restores the position, because the object may return to its pool and be reused.
    void Destroyed() override { Object().SetLocalPosition(restPosition); }
    void Update() override;

private:
    // --- fields of the template
    /// The radius of each curve is chosen at random between these, in cells.
    float innerRadius = 0.078f, outerRadius = 0.078f;
    float speed = 0.1f; // rose curves per second
    float petals = 3;
    /// Largest tilt in degrees, and swings per second.
    float angleRotationDelta = 5, angleRotationSpeed = 0.3f;
    Base::Curve angleRotationCurve = Base::Curve::EaseInOut();

    Base::Vector3 restPosition;
    Puzzle::RosePath rose;
    /// Progress of the current rose curve and of the current swing, from 0 to 1. A swing leads from `swingFrom` to
    /// `swingTo`, in degrees.
    float time = 1;
    float swingTime = 1, swingFrom = 0, swingTo = 0.01f;
};

} // namespace Puzzle::Match3
