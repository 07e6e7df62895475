#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"

#include <string_view>

// For crafts in which the player shakes the device.
namespace Minigames::Screws {

class DeviceGravityListenerConfig final : public Engine::Config {
public:
    enum class DeviceSystem : std::uint8_t { Android = 1, iOS = 2 };
    friend ENUM_NAMES(DeviceSystem, Android, iOS);

    struct Settings {
        /// Directions of the device's axes in the game.
        Base::Vector3 axisX{1, 0, 0}, axisY{0, 0, 1}, axisZ{0, 1, 0};
        /// Strength of a shake (y) by the measured jolt (x): a straight line between the two corners, and constant
        /// beyond them.
        Base::Vector2 minShakeCurveCorner, maxShakeCurveCorner{1, 1};
        /// Fraction of a jolt that is subtracted in the next frame, so that its end does not count as another jolt.
        float damper = 0.45f;
        void Describe(Base::Fields& f);
    };
    DeviceSystem DefaultVariantSystem = DeviceSystem::Android;
    Settings AndroidVariant, iOSVariant;

    // Both functions always answer for Android. The fields for iOS and the default are only stored.
    static DeviceSystem GetDeviceSystem() { return DeviceSystem::Android; }
    const Settings& GetDeviceSettings() const { return AndroidVariant; }
    void Describe(Base::Fields& f) override { FIELDS(f, DefaultVariantSystem, AndroidVariant, iOSVariant); }
};

/// Notices when the player shakes the device.
class DeviceGravityListener {
public:
    using Settings = DeviceGravityListenerConfig::Settings;
    /// May be changed at any time.
    Settings settings;

    explicit DeviceGravityListener(const Settings& settings) : settings(settings) {}

    struct Shake {
        bool hasShake = false;
        Base::Vector3 shakeVector, acceleration; // acceleration is the force on objects in the game
    };
    /// Must be called once a frame.
    Shake UpdateSelf();
    /// Returns the strength of a shake for the size of a jolt.
    float RecalculateMagnitude(float magnitude) const;

private:
    bool firstUpdate = true;
    Base::Vector3 lastAcceleration;
    float damping = 0;
};

/// Gives a developer's panel access to the settings of a listener by name: "AxisX_Y", "Damper", "ShakesMinX" and so on.
/// Values are in percent, except for the strengths "ShakesMinY" and "ShakesMaxY".
class DeviceGravityListenerDebugOptions {
public:
    explicit DeviceGravityListenerDebugOptions(DeviceGravityListener& listener) : deviceGravityListener(listener) {}
    float Get(std::string_view option) const;
    void Set(std::string_view option, float value);

private:
    struct Option {
        float& value;
        float scale;
    };
    Option Find(std::string_view option) const;

    DeviceGravityListener& deviceGravityListener;
};

} // namespace Minigames::Screws
