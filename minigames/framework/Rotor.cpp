#include "minigames/framework/Rotor.h"

#include "base/Numbers.h"

#include <algorithm>

namespace QuonMinigames {

namespace {
constexpr float StepSeconds = 0.01f;
constexpr float CatchThreshold = 0.005f; // pixels
constexpr float HeldDecay = 0.5f, FreeDecay = 0.995f;
constexpr float LeastDamping = 0.3f;
constexpr float PullAtEdge = 0.05f;
} // namespace

void RotorConfig::Describe(Base::Fields& f) {
    FIELDS(f, UserControllingCatchingSpeed, UserControllingLoosingSpeed, DefaultSpeed, Sensitivity, Acceleration,
           RotationSpeedLimit, ControllingInertia);
}

void RotationSettings::Describe(Base::Fields& f) {
    FIELDS(f, FixAngle, FixedAngle, RestrictAngle, AngleRestrictionsDelta, NeedCustomRotationSpeed, CustomRotationSpeed,
           UseCustomRotorConfig, customRotorConfig);
}

Rotor::Rotor(const Config& config) : config(config), prevConfig(config) {
    rotationDirection = config.DefaultSpeed > 0 ? 1 : -1;
}

void Rotor::SetConfig(const Config& newConfig, float switchDuration) {
    usual.reset();
    settings.NeedCustomRotationSpeed = false; // it belonged to the previous settings
    prevConfig = config;
    config = newConfig;
    configsSwitchingDuration = switchDuration;
    configsSwitchingTime = 0;
}

void Rotor::Stop(float seconds) {
    Config still = config;
    still.DefaultSpeed = 0;
    SetConfig(still, seconds);
}

float Rotor::Setting(float Config::*setting) const {
    if (configsSwitchingTime >= configsSwitchingDuration) return config.*setting;
    const float share = configsSwitchingTime / configsSwitchingDuration;
    return Base::Mix(prevConfig.*setting, config.*setting, changeCurve ? Base::Clamp01(changeCurve.At(share)) : share);
}

void Rotor::SetAngle(float degrees) {
    currentAngle = prevAngle = degrees;
    userTouchDelta = 0;
}

void Rotor::SetAngleRestrictions(float deltaFromCurrent) {
    isAngleRestricted = true;
    angleMin = currentAngle - deltaFromCurrent;
    angleMax = currentAngle + deltaFromCurrent;
}

void Rotor::ResetAngleRestrictions() {
    isAngleRestricted = false;
    userTouchDelta = 0;
}

void Rotor::Apply(const RotationSettings& wanted) {
    if (wanted.UseCustomRotorConfig) {
        const Config before = usual.value_or(config);
        SetConfig(wanted.customRotorConfig);
        usual = before;
    } else if (usual) {
        SetConfig(*std::exchange(usual, {}));
    }
    settings = wanted;
    ResetAngleRestrictions();
    isTurning = wanted.FixAngle;
    turnedFor = 0;
    turnFrom = currentAngle;
    turnTo = currentAngle + std::remainder(wanted.FixedAngle - currentAngle, 360.0f);
}

bool Rotor::Set(const std::string& user, const RotationSettings& wanted) {
    if (!currentUser.empty()) return false;
    currentUser = user;
    Apply(wanted);
    return true;
}

void Rotor::Free(const std::string& user) {
    if (currentUser == user) currentUser.clear();
}

void Rotor::Turn(float seconds) {
    constexpr float shortest = 15; // degrees; shorter ways take as long as this one
    turnedFor += seconds * 180 / std::max(std::abs(turnTo - turnFrom), shortest);
    SetAngle(Base::Mix(turnFrom, turnTo, turningCurve.At(turnedFor)));
    if (turnedFor < turningCurve.Duration()) return;
    SetAngle(turnTo);
    isTurning = false;
    currentRotationSpeed = appliedSpeed = 0;
    if (settings.RestrictAngle) SetAngleRestrictions(settings.AngleRestrictionsDelta);
}

void Rotor::UpdateSelf(float unscaledSeconds) {
    if (isTurning) return Turn(unscaledSeconds);
    accumulatedTime += unscaledSeconds;
    configsSwitchingTime += unscaledSeconds;
    for (; accumulatedTime > StepSeconds; accumulatedTime -= StepSeconds) UpdatePhysics();
}

void Rotor::UpdatePhysics() {
    userControllingPercent += userTryControlling ? (userTouchEnergy * userTouchEnergy * 100 + 1) *
                                                       Setting(&Config::UserControllingCatchingSpeed)
                                                 : -Setting(&Config::UserControllingLoosingSpeed);
    userControllingPercent = Base::Clamp01(userControllingPercent);

    const float ownSpeed =
        settings.NeedCustomRotationSpeed ? settings.CustomRotationSpeed : Setting(&Config::DefaultSpeed);
    const float wanted = Base::Mix(ownSpeed * rotationDirection, userTouchDelta, userControllingPercent);
    currentRotationSpeed += (wanted - currentRotationSpeed) * Base::Mix(LeastDamping, 1.0f, userTouchEnergy);
    appliedSpeed = Base::Mix(currentRotationSpeed, appliedSpeed, Setting(&Config::ControllingInertia));

    const float next = currentAngle + appliedSpeed;
    if (isAngleRestricted && (next < angleMin || next > angleMax)) {
        if (userTryControlling) {
            appliedSpeed *= PullAtEdge;
        } else {
            appliedSpeed = (std::clamp(next, angleMin, angleMax) - next) * PullAtEdge;
            userTouchDelta = 0;
        }
    }
    prevAngle = currentAngle;
    currentAngle += appliedSpeed;

    userTouchDelta *= userTryControlling ? HeldDecay : FreeDecay;
    if (userTryControlling && std::abs(userTouchDelta) > 0.01f) rotationDirection = userTouchDelta < 0 ? -1 : 1;
}

void Rotor::OnUserTouchMove(Base::Vector2 delta, float seconds) {
    const float sensitivity = Setting(&Config::Sensitivity), limit = Setting(&Config::RotationSpeedLimit);
    if (std::abs(delta.x) > CatchThreshold && sensitivity != 0) userTryControlling = true;
    userTouchDelta = userTryControlling && seconds > 0 ? -delta.x * sensitivity / seconds : 0;
    userTouchDelta = std::clamp(userTouchDelta, -limit, limit);
    userTouchEnergy = limit > 0 ? std::abs(userTouchDelta / limit) : 0;
    userTouchDelta *= Setting(&Config::Acceleration) * userTouchEnergy + 1;
    userTouchDelta = std::clamp(userTouchDelta, -limit, limit);
}

void PhysicalValue::SetValue(float newValue) {
    value = target = newValue;
    speed = 0;
}

void PhysicalValue::UpdateSelf() {
    const float way = target - value;
    const float felt = std::abs(way) < Threshold ? 0 : way - std::copysign(Threshold, way);
    speed = (speed + felt / (Mass + 1)) / (Viscosity + 1);
    value += speed;
}

} // namespace QuonMinigames
