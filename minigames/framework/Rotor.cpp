/*
 * Turns an object in small, equal physics steps, each blending the idle speed with the speed of
 * the player's drag. Touch events only store a wanted speed and its energy; the steps taken in
 * UpdateSelf() turn these into an angle. A turn to a fixed angle replaces the steps until it ends,
 * and a blend between configs waits for it too. One named user at a time can reserve the rotor.
 */
#include "minigames/framework/Rotor.h"

#include "base/Numbers.h"

#include <algorithm>

namespace QuonMinigames {

namespace {
constexpr float StepSeconds = 0.01f;
constexpr float CatchThreshold = 0.005f; // pixels
constexpr float HeldDecay = 0.5f, FreeDecay = 0.995f;
constexpr float MinDamping = 0.3f;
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
    // Apply() sets this again after its call. A config set directly, also by Stop(), thus ends the
    // way back to an earlier one.
    configToRestore.reset();
    settings.NeedCustomRotationSpeed = false; // it belonged to the previous settings
    prevConfig = config;
    config = newConfig;
    configsSwitchingDuration = switchDuration;
    configsSwitchingTime = 0;
}

void Rotor::Stop(float seconds) {
    Config stopped = config;
    stopped.DefaultSpeed = 0;
    SetConfig(stopped, seconds);
}

float Rotor::Setting(float Config::*setting) const {
    if (configsSwitchingTime >= configsSwitchingDuration) return config.*setting;
    const float progress = configsSwitchingTime / configsSwitchingDuration;
    return Base::Mix(prevConfig.*setting, config.*setting,
                     changeCurve ? Base::Clamp01(changeCurve.At(progress)) : progress);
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

void Rotor::Apply(const RotationSettings& newSettings) {
    if (newSettings.UseCustomRotorConfig) {
        // With several custom configs in a row, value_or() keeps the one from before the first. It
        // is stored after SetConfig(), which clears configToRestore.
        const Config original = configToRestore.value_or(config);
        SetConfig(newSettings.customRotorConfig);
        configToRestore = original;
    } else if (configToRestore) {
        // The exchange takes the config out first, since SetConfig() clears configToRestore before
        // it reads its argument.
        SetConfig(*std::exchange(configToRestore, {}));
    }
    settings = newSettings;
    ResetAngleRestrictions();
    isTurning = newSettings.FixAngle;
    turnTime = 0;
    turnFrom = currentAngle;
    // The remainder lies between -180 and 180, which gives the shorter way: from 350 to 10 degrees
    // it is 20, so turnTo becomes 370.
    turnTo = currentAngle + std::remainder(newSettings.FixedAngle - currentAngle, 360.0f);
}

bool Rotor::Set(const std::string& user, const RotationSettings& newSettings) {
    // Refuses even the user who holds the rotor; that one must call Free() before setting anything
    // new.
    if (!currentUser.empty()) return false;
    currentUser = user;
    Apply(newSettings);
    return true;
}

void Rotor::Free(const std::string& user) {
    if (currentUser == user) currentUser.clear();
}

void Rotor::TurnToFixedAngle(float seconds) {
    constexpr float minAngle = 15; // degrees; shorter turns take as long as this one
    // The curve is timed for 180 degrees, so a turn of 90 runs through it twice as fast. The
    // minimum also prevents a division by 0.
    turnTime += seconds * 180 / std::max(std::abs(turnTo - turnFrom), minAngle);
    SetAngle(Base::Mix(turnFrom, turnTo, turningCurve.At(turnTime)));
    if (turnTime < turningCurve.Duration()) return;
    SetAngle(turnTo);
    isTurning = false;
    currentRotationSpeed = appliedSpeed = 0;
    if (settings.RestrictAngle) SetAngleRestrictions(settings.AngleRestrictionsDelta);
}

void Rotor::UpdateSelf(float unscaledSeconds) {
    if (isTurning) return TurnToFixedAngle(unscaledSeconds);
    accumulatedTime += unscaledSeconds;
    configsSwitchingTime += unscaledSeconds;
    // The rest is kept for the next frame: 0.025 seconds give two steps and leave 0.005.
    for (; accumulatedTime > StepSeconds; accumulatedTime -= StepSeconds) UpdatePhysics();
}

void Rotor::UpdatePhysics() {
    // Fast drags take control sooner: with a catching speed of 0.05, energy 0 adds 0.05 per step,
    // and energy 0.5 adds 1.3, which is full control at once.
    userControllingPercent += userTryControlling ? (userTouchEnergy * userTouchEnergy * 100 + 1) *
                                                       Setting(&Config::UserControllingCatchingSpeed)
                                                 : -Setting(&Config::UserControllingLoosingSpeed);
    userControllingPercent = Base::Clamp01(userControllingPercent);

    const float idleSpeed =
        settings.NeedCustomRotationSpeed ? settings.CustomRotationSpeed : Setting(&Config::DefaultSpeed);
    const float wantedSpeed = Base::Mix(idleSpeed * rotationDirection, userTouchDelta, userControllingPercent);
    currentRotationSpeed += (wantedSpeed - currentRotationSpeed) * Base::Mix(MinDamping, 1.0f, userTouchEnergy);
    appliedSpeed = Base::Mix(currentRotationSpeed, appliedSpeed, Setting(&Config::ControllingInertia));

    const float next = currentAngle + appliedSpeed;
    // Past a limit, a drag still moves the object, but at 5% of the speed. After release it creeps
    // back: with a limit of 30 and `next` at 32, the step is -0.1.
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
    // Clamped first to keep the energy within 0 to 1, and again after the acceleration. With a
    // limit of 10 and an acceleration of 1.2, a delta of 5 has energy 0.5 and becomes 8.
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
    const float distance = target - value;
    // The force grows from 0 at the edge of the threshold instead of jumping: with a threshold of
    // 1, a distance of 1.5 gives 0.5.
    const float force = std::abs(distance) < Threshold ? 0 : distance - std::copysign(Threshold, distance);
    speed = (speed + force / (Mass + 1)) / (Viscosity + 1);
    value += speed;
}

} // namespace QuonMinigames
