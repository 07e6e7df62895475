#pragma once

#include "base/Curve.h"
#include "base/Fields.h"

#include <optional>
#include <string>

namespace QuonMinigames {

/// How a Rotor turns. Speeds are in degrees per step of 0.01 seconds.
struct RotorConfig {
    /// How much control the finger gains in each step while it drags, and loses after that. 1 is full control.
    float UserControllingCatchingSpeed = 0.05f, UserControllingLoosingSpeed = 0.01f;
    float DefaultSpeed = 0.3f;
    /// How much a drag turns the object; 0 = the player can't turn it.
    float Sensitivity = 0.002f;
    float Acceleration = 1.2f, RotationSpeedLimit = 10, ControllingInertia = 0.5f;

    void Describe(Base::Fields& f);
};

/// How a step of a craft wants the object to turn.
struct RotationSettings {
    /// With FixAngle, the object turns to FixedAngle on the shorter way. With RestrictAngle, too, it can then only be
    /// turned by AngleRestrictionsDelta to each side. In degrees.
    bool FixAngle = false;
    float FixedAngle = 0;
    bool RestrictAngle = false;
    float AngleRestrictionsDelta = 30;
    /// The object turns by itself at this speed instead of its usual one.
    bool NeedCustomRotationSpeed = false;
    float CustomRotationSpeed = 0;
    /// Replaces the whole config, until other settings are applied.
    bool UseCustomRotorConfig = false;
    RotorConfig customRotorConfig;

    void Describe(Base::Fields& f);
};

/// Turns an object like a potter's wheel: the object spins by itself, the player can drag it, and it keeps the
/// direction of the drag. Calculated in small steps of real time, whatever the frame rate is.
class Rotor {
public:
    using Config = RotorConfig;

    Rotor() = default;
    explicit Rotor(const Config& config);

    /// Changes to other settings within `switchDuration` seconds.
    void SetConfig(const Config& config, float switchDuration = 0);
    const Config& CurrentConfig() const { return config; }

    /// Progress of a turn to a fixed angle, from 0 to 1, over the seconds for half a turn. Smaller turns take less
    /// time.
    Base::Curve turningCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});
    /// Progress of a change to other settings, over the fraction of `switchDuration` that has passed; empty = linear.
    Base::Curve changeCurve;
    void Apply(const RotationSettings& newSettings);
    /// Applies settings and reserves the rotor for `user` until Free(). Returns false, and changes nothing, if it is
    /// reserved already. Free() leaves the settings as they are.
    bool Set(const std::string& user, const RotationSettings& newSettings);
    void Free(const std::string& user);
    /// Reduces the speed at which the object turns by itself to 0, within `seconds`.
    void Stop(float seconds);

    /// Must be called once a frame.
    void UpdateSelf(float unscaledSeconds);
    /// `delta`: movement of the finger in the last frame, in pixels. `seconds`: duration of that frame.
    void OnUserTouchMove(Base::Vector2 delta, float seconds);
    void OnUserTouchUp() { userTryControlling = false; }

    /// In degrees, not limited to one turn.
    float Angle() const { return currentAngle; }
    /// In degrees per step of 0.01 seconds, without a direction.
    float GetCurrentRotationSpeed() const {
        return currentAngle > prevAngle ? currentAngle - prevAngle : prevAngle - currentAngle;
    }
    void SetAngle(float degrees);

    /// Limits the rotation to so many degrees on both sides of the current angle.
    void SetAngleRestrictions(float deltaFromCurrent);
    void ResetAngleRestrictions();
    bool IsAngleRestricted() const { return isAngleRestricted; }

    /// True while the object turns to a fixed angle.
    bool IsTurning() const { return isTurning; }

private:
    float Setting(float Config::*setting) const;
    void TurnToFixedAngle(float seconds);
    void UpdatePhysics();

    Config config, prevConfig;
    std::optional<Config> configToRestore; // after a custom one
    float configsSwitchingTime = 0, configsSwitchingDuration = 0;
    bool userTryControlling = false, isAngleRestricted = false;
    float userControllingPercent = 0, userTouchDelta = 0, userTouchEnergy = 0;
    float currentAngle = 0, prevAngle = 0, currentRotationSpeed = 0, appliedSpeed = 0;
    float rotationDirection = 1, accumulatedTime = 0;
    float angleMin = 0, angleMax = 0;
    std::string currentUser;
    // For the turn to a fixed angle.
    RotationSettings settings;
    bool isTurning = false;
    float turnTime = 0, turnFrom = 0, turnTo = 0;
};

/// Value that follows a target with inertia, like something heavy in honey. Ignores differences up to `Threshold`.
class PhysicalValue {
public:
    PhysicalValue(float defaultValue, float mass, float viscosity, float threshold, float initialSpeed = 0)
        : Mass(mass), Viscosity(viscosity), Threshold(threshold), value(defaultValue), target(defaultValue),
          speed(initialSpeed) {}

    float Mass, Viscosity, Threshold;

    /// Changes by one step with each call of UpdateSelf(), however much time has passed.
    float CurrentValue() const { return value; }
    /// Sets value and target, and stops the movement.
    void SetValue(float newValue);
    void MoveTo(float newTarget) { target = newTarget; }
    /// Stops at the current value.
    void ResetPhysics() { SetValue(value); }
    void UpdateSelf();

private:
    float value, target, speed;
};

/// Removes the trembling of a finger: a point follows the finger, but only when the finger is further away than
/// `denoiseDistance`.
class InputDragNoiseFilter {
public:
    explicit InputDragNoiseFilter(float denoiseDistance, Base::Vector2 initialPoint = {})
        : denoiseDistance(denoiseDistance), point(initialPoint), dragPoint(initialPoint) {}

    /// Moves the finger by `delta`. Returns how far the point follows.
    Base::Vector2 OnDrag(Base::Vector2 delta) {
        dragPoint += delta;
        const Base::Vector2 leash = dragPoint - point;
        const float length = leash.Length();
        if (length <= denoiseDistance) return {};
        const Base::Vector2 move = leash * ((length - denoiseDistance) / length);
        point += move;
        return move;
    }

private:
    const float denoiseDistance;
    Base::Vector2 point, dragPoint;
};

} // namespace QuonMinigames
