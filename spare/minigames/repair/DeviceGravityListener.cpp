/*
 * Turns the readings of the device's accelerometer into shakes. UpdateSelf() maps a reading to the
 * axes of the game, compares it with the one before, subtracts the damping left by earlier jolts
 * and passes the rest through RecalculateMagnitude(). The debug options read and write the same
 * settings in place, so a change counts from the next update.
 */
#include "spare/minigames/repair/DeviceGravityListener.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/input/Input.h"

#include <algorithm>
#include <stdexcept>

namespace Minigames::Screws {

using Base::Vector3;

void DeviceGravityListenerConfig::Settings::Describe(Base::Fields& f) {
    FIELDS(f, axisX, axisY, axisZ, minShakeCurveCorner, maxShakeCurveCorner, damper);
}

float DeviceGravityListener::RecalculateMagnitude(float magnitude) const {
    const auto [low, high] = std::pair(settings.minShakeCurveCorner, settings.maxShakeCurveCorner);
    if (magnitude < low.x) return low.y;
    if (magnitude > high.x) return high.y;
    // Corners with the same x would divide by zero, so the upper strength is used there. Between
    // the corners (1, 2) and (3, 6), a magnitude of 2 gives 4.
    return high.x > low.x ? Base::Mix(low.y, high.y, (magnitude - low.x) / (high.x - low.x)) : high.y;
}

DeviceGravityListener::Shake DeviceGravityListener::UpdateSelf() {
    constexpr float minStrength = 0.00001f;
    const Engine::Application& app = Engine::App();
    const Vector3 deviceAcceleration = app.device.acceleration ? app.device.acceleration() : Vector3();
    Vector3 now = settings.axisX * deviceAcceleration.x + settings.axisY * deviceAcceleration.y +
                  settings.axisZ * deviceAcceleration.z;
    if (app.input.WentDown(Engine::Key::Up)) now = {-4, 0, 0}; // simulates a shake for developers
    // The first reading is compared with itself, so that the constant pull of gravity does not
    // count as a jolt.
    if (std::exchange(firstUpdate, false)) lastAcceleration = now;
    const Vector3 change = now - std::exchange(lastAcceleration, now);
    const float jolt = change.Length(), undampedJolt = jolt - damping;
    // With a damper of 0.45, a jolt of 2 leaves a damping of 0.9. If a jolt of 1 follows, only 0.1
    // of it counts, and the damping becomes 0.45.
    damping = std::max(damping, jolt) * settings.damper;
    // A jolt within the damping returns an empty Shake, in which the acceleration is not filled in
    // either.
    if (undampedJolt < minStrength) return {};
    const float strength = RecalculateMagnitude(undampedJolt);
    return {strength > minStrength, change.Normalized() * strength, now};
}

// The result refers to the field in the listener's settings, so Set() can write through it. The
// scale is the factor from the stored value to the shown one: a damper of 0.45 is shown as 45.
DeviceGravityListenerDebugOptions::Option DeviceGravityListenerDebugOptions::Find(std::string_view option) const {
    constexpr float percent = 100;
    auto& settings = deviceGravityListener.settings;
    if (option == "Damper") return {settings.damper, percent};
    if (option == "ShakesMinX") return {settings.minShakeCurveCorner.x, percent};
    if (option == "ShakesMaxX") return {settings.maxShakeCurveCorner.x, percent};
    if (option == "ShakesMinY") return {settings.minShakeCurveCorner.y, 1};
    if (option == "ShakesMaxY") return {settings.maxShakeCurveCorner.y, 1};
    // The first letter names the axis of the device, the second the component of its direction:
    // "AxisX_Y" is axisX.y.
    for (const auto& [name, axis] :
         {std::pair("AxisX_", &settings.axisX), {"AxisY_", &settings.axisY}, {"AxisZ_", &settings.axisZ}})
        for (const auto& [part, value] : {std::pair('X', &axis->x), {'Y', &axis->y}, {'Z', &axis->z}})
            if (option == std::string(name) + part) return {*value, percent};
    throw std::invalid_argument("There is no such option: " + std::string(option));
}

float DeviceGravityListenerDebugOptions::Get(std::string_view option) const {
    const Option found = Find(option);
    return found.value * found.scale;
}

void DeviceGravityListenerDebugOptions::Set(std::string_view option, float value) {
    const Option found = Find(option);
    found.value = value / found.scale;
}

} // namespace Minigames::Screws
