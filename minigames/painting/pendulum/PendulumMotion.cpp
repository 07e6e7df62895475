#include "minigames/painting/pendulum/PendulumMotion.h"

namespace QuonMinigames::Pendulum {

using Base::Vector2;
using Base::Vector3;

namespace {

/// Returns the speed that is allowed by the curve. An empty curve allows everything.
Vector2 ApplySpeedLimiter(Vector2 speed, const Base::Curve& curve) {
    const float length = speed.Length();
    return !curve || Base::NearlyEqual(length, 0) ? speed : speed * (curve.At(length) / length);
}

/// Returns how far a piece of rope reaches down, from its length and its horizontal offset.
float VerticalReach(float length, Vector2 offset) {
    return std::sqrt(std::max(length * length - Base::Dot(offset, offset), 0.0f));
}

} // namespace

void PendulumMotion::Describe(Base::Fields& f) {
    FIELDS(f, height, midpointLevel, additionalSpeedLimiter, additionalSpeedInertia, additionalSpeedScale,
           deltaVelocityToAddSmoothing);
}

Vector3 PendulumMotion::EndPoint() const {
    const Vector2 end = Position(), knee = end * midpointLevel;
    return {end.x,
            -VerticalReach(height * midpointLevel, knee) - VerticalReach(height * (1 - midpointLevel), end - knee),
            end.y};
}

void PendulumMotion::PlaceAt(Vector2 point) {
    x = point.x;
    z = point.y;
}

void PendulumMotion::SetSpeed(Vector2 speed) {
    dx = speed.x;
    dz = speed.y;
}

void PendulumMotion::EvaluateAndApply(double inertia, double gravity) {
    if (midpointLevel > 0) return; // a rope with a knee never swings
    deltaVelocityToAdd = ApplySpeedLimiter(deltaVelocityToAdd, additionalSpeedLimiter);
    deltaVelocityToAddSmoothed =
        Base::Mix(deltaVelocityToAddSmoothed, deltaVelocityToAdd, Base::Clamp01(deltaVelocityToAddSmoothing));
    SetSpeed(ApplySpeedLimiter(deltaVelocityToAddSmoothed * additionalSpeedScale + Velocity(), totalSpeedLimiter));
    deltaVelocityToAdd *= additionalSpeedInertia;

    constexpr int kinematicUpdates = 5;
    const double pull = kinematicUpdates * gravity * std::sqrt(x * x + z * z);
    dx -= x * pull;
    dz -= z * pull;
    x += dx;
    z += dz;
    dx *= inertia;
    dz *= inertia;
}

} // namespace QuonMinigames::Pendulum
