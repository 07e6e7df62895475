#pragma once

#include "base/Curve.h"
#include "base/Fields.h"

namespace QuonMinigames::Pendulum {

/// Movement of a rope's end. Positions and speeds on the ground are (x, z), relative to the resting position.
class PendulumMotion {
public:
    float height = 150; // the length of the rope, in units
    /// Fraction of the rope that is above a knee in it; 0 = no knee. With a knee the rope stays where it is put, and
    /// never swings.
    float midpointLevel = 0;
    /// Limits for the strength of a push, and for the speed of the bucket: each curve gives the allowed value for the
    /// one that there would be. Empty = no limit.
    Base::Curve additionalSpeedLimiter, totalSpeedLimiter;
    /// Effect of a push: fraction of it that is left after each step, speed that a push of 1 adds per step, and how
    /// soon it has its full effect (1 = at once).
    float additionalSpeedInertia = 0.95f, additionalSpeedScale = 1.66e-5f, deltaVelocityToAddSmoothing = 1;

    /// Returns the end of the rope, relative to its fixed point.
    Base::Vector3 EndPoint() const;
    Base::Vector2 Position() const { return {float(x), float(z)}; }
    /// In units per step.
    Base::Vector2 Velocity() const { return midpointLevel > 0 ? Base::Vector2() : Speed(); }
    float CurrentSpeed() const { return Speed().Length(); }

    void PlaceAt(Base::Vector2 point);
    void SetSpeed(Base::Vector2 speed);
    void AddVelocity(Base::Vector2 push) { deltaVelocityToAdd += push; }
    /// Calculates one step. `inertia` is the fraction of the speed that is left after it. `gravity` pulls the end back
    /// to the middle, four times as hard at twice the distance.
    void EvaluateAndApply(double inertia, double gravity);

    void Describe(Base::Fields& f);

private:
    Base::Vector2 Speed() const { return {float(dx), float(dz)}; }

    double x = 0, z = 0, dx = 0, dz = 0;
    Base::Vector2 deltaVelocityToAdd, deltaVelocityToAddSmoothed;
};

} // namespace QuonMinigames::Pendulum
