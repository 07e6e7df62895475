#pragma once

#include "base/Curve.h"
#include "base/Fields.h"

namespace QuonMinigames::Pendulum {

/// How a rope hangs and swings. Points and ways on the ground are (x, z), seen from where it hangs at rest.
class PendulumMotion {
public:
    float height = 150; // the length of the rope, in units
    /// The share of the rope above a knee in it; 0: it has none. With a knee it hangs where it is put, and never
    /// swings.
    float midpointLevel = 0;
    /// What becomes of pushes: how fast they may make the bucket, how long they last, and how strong they are.
    Base::Curve additionalSpeedLimiter, totalSpeedLimiter;
    float additionalSpeedInertia = 0.95f, additionalSpeedScale = 1.66e-5f, deltaVelocityToAddSmoothing = 1;

    /// From where the rope is held to its end.
    Base::Vector3 EndPoint() const;
    Base::Vector2 Position() const { return {float(x), float(z)}; }
    /// Units for each step.
    Base::Vector2 Velocity() const { return midpointLevel > 0 ? Base::Vector2() : Speed(); }
    float CurrentSpeed() const { return Speed().Length(); }

    void PlaceAt(Base::Vector2 point);
    void SetSpeed(Base::Vector2 speed);
    void AddVelocity(Base::Vector2 push) { deltaVelocityToAdd += push; }
    /// One step. The rope pulls the harder the further out its end is.
    void EvaluateAndApply(double inertia, double gravity);

    void Describe(Base::Fields& f);

private:
    Base::Vector2 Speed() const { return {float(dx), float(dz)}; }

    double x = 0, z = 0, dx = 0, dz = 0;
    Base::Vector2 deltaVelocityToAdd, deltaVelocityToAddSmoothed;
};

} // namespace QuonMinigames::Pendulum
