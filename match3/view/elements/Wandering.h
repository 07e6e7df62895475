#pragma once

#include "base/Curve.h"
#include "base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "puzzle/movement/Path.h"

namespace Puzzle::Match3 {

/// Lets its object wander around its place in the petals of a rose, and swing from side to side. No two roses are
/// alike.
class Wandering final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override { home = Object().LocalPosition(); }
    void Destroyed() override { Object().SetLocalPosition(home); } // it may only go back to the pool
    void Update() override;

private:
    // --- what the designer sets
    float innerRadius = 0.078f, outerRadius = 0.078f;
    float speed = 0.1f; // roses a second
    float petals = 3;
    float angleRotationDelta = 5, angleRotationSpeed = 0.3f;
    Base::Curve angleRotationCurve = Base::Curve::EaseInOut();

    Base::Vector3 home;
    Puzzle::RosePath rose;
    float time = 1;                                      // on it
    float swingTime = 1, swingFrom = 0, swingTo = 0.01f; // degrees
};

} // namespace Puzzle::Match3
