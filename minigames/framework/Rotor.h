#pragma once

#include "base/Curve.h"
#include "base/Fields.h"

#include <optional>
#include <string>

namespace QuonMinigames {

/// How something turns. Speeds are degrees a step.
struct RotorConfig {
    float UserControllingCatchingSpeed = 0.05f, UserControllingLoosingSpeed = 0.01f;
    float DefaultSpeed = 0.3f;
    /// 0: the finger has no power over it.
    float Sensitivity = 0.002f;
    float Acceleration = 1.2f, RotationSpeedLimit = 10, ControllingInertia = 0.5f;

    void Describe(Base::Fields& f);
};

/// What a step wants to see of the thing that turns.
struct RotationSettings {
    /// It is turned to this angle first, the short way, and may then only be turned so far from there.
    bool FixAngle = false;
    float FixedAngle = 0;
    bool RestrictAngle = false;
    float AngleRestrictionsDelta = 30;
    /// Meanwhile it turns by itself at this speed, not at its usual one.
    bool NeedCustomRotationSpeed = false;
    float CustomRotationSpeed = 0;
    /// Or everything about it is different.
    bool UseCustomRotorConfig = false;
    RotorConfig customRotorConfig;

    void Describe(Base::Fields& f);
};

/// Turns something the way a potter's wheel feels under a finger: it spins by itself, a drag takes it over, and when
/// the finger leaves, it goes on in that direction. It runs in small steps of real time, whatever the frame rate.
class Rotor {
public:
    using Config = RotorConfig;

    Rotor() = default;
    explicit Rotor(const Config& config);

    /// The new settings take over little by little.
    void SetConfig(const Config& config, float switchDuration = 0);
    const Config& CurrentConfig() const { return config; }

    /// How it gets to a fixed angle, half a turn away: the share of the way, by seconds. Shorter ways take less time.
    Base::Curve turningCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});
    /// How new settings take over: their share, by that of the time. None: evenly.
    Base::Curve changeCurve;
    void Apply(const RotationSettings& wanted);
    /// The first who asks has it until he frees it; whoever asks meanwhile is ignored. What he has set stays.
    bool Set(const std::string& user, const RotationSettings& wanted);
    void Free(const std::string& user);
    /// Runs down until it stands still.
    void Stop(float seconds);

    /// Once a frame.
    void UpdateSelf(float unscaledSeconds);
    void OnUserTouchMove(Base::Vector2 delta, float seconds);
    void OnUserTouchUp() { userTryControlling = false; }

    /// In degrees; it may grow beyond a full turn.
    float Angle() const { return currentAngle; }
    float GetCurrentRotationSpeed() const {
        return currentAngle > prevAngle ? currentAngle - prevAngle : prevAngle - currentAngle;
    }
    void SetAngle(float degrees);

    /// It may only turn so far from where it is now.
    void SetAngleRestrictions(float deltaFromCurrent);
    void ResetAngleRestrictions();
    bool IsAngleRestricted() const { return isAngleRestricted; }

    /// To an angle that was asked for.
    bool IsTurning() const { return isTurning; }

private:
    float Setting(float Config::*setting) const;
    void Turn(float seconds);
    void UpdatePhysics();

    Config config, prevConfig;
    std::optional<Config> usual; // while a step has one of its own
    float configsSwitchingTime = 0, configsSwitchingDuration = 0;
    bool userTryControlling = false, isAngleRestricted = false;
    float userControllingPercent = 0, userTouchDelta = 0, userTouchEnergy = 0;
    float currentAngle = 0, prevAngle = 0, currentRotationSpeed = 0, appliedSpeed = 0;
    float rotationDirection = 1, accumulatedTime = 0;
    float angleMin = 0, angleMax = 0;
    std::string currentUser;
    // On the way to a fixed angle.
    RotationSettings settings;
    bool isTurning = false;
    float turnedFor = 0, turnFrom = 0, turnTo = 0;
};

/// A figure that follows its target like something heavy in honey, and ignores small differences.
class PhysicalValue {
public:
    PhysicalValue(float defaultValue, float mass, float viscosity, float threshold, float initialSpeed = 0)
        : Mass(mass), Viscosity(viscosity), Threshold(threshold), value(defaultValue), target(defaultValue),
          speed(initialSpeed) {}

    float Mass, Viscosity, Threshold;

    float CurrentValue() const { return value; }
    /// There at once.
    void SetValue(float newValue);
    void MoveTo(float newTarget) { target = newTarget; }
    /// Stops where it is.
    void ResetPhysics() { SetValue(value); }
    void UpdateSelf();

private:
    float value, target, speed;
};

/// A point that a finger draws after itself on a short leash, so that it does not tremble with it.
class InputDragNoiseFilter {
public:
    explicit InputDragNoiseFilter(float denoiseDistance, Base::Vector2 initialPoint = {})
        : denoiseDistance(denoiseDistance), point(initialPoint), dragPoint(initialPoint) {}

    /// Answers how far the point comes.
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
