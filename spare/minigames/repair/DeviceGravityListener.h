#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"

#include <string_view>

/// For crafts in which the player shakes his device.
namespace Minigames::Screws {

class DeviceGravityListenerConfig final : public Engine::Config {
public:
    enum class DeviceSystem : std::uint8_t { Android = 1, iOS = 2 };
    friend ENUM_NAMES(DeviceSystem, Android, iOS);

    struct Settings {
        /// Where in the game the axes of the device point.
        Base::Vector3 axisX{1, 0, 0}, axisY{0, 0, 1}, axisZ{0, 1, 0};
        /// How strong a jolt feels: in a straight line from one corner to the other, and no less and no more beyond.
        Base::Vector2 minShakeCurveCorner, maxShakeCurveCorner{1, 1};
        /// How much of a jolt is still felt a frame later, so that its tail does not count as another one.
        float damper = 0.45f;
        void Describe(Base::Fields& f);
    };
    DeviceSystem DefaultVariantSystem = DeviceSystem::Android;
    Settings AndroidVariant, iOSVariant;

    static DeviceSystem GetDeviceSystem() { return DeviceSystem::Android; }
    const Settings& GetDeviceSettings() const { return AndroidVariant; }
    void Describe(Base::Fields& f) override { FIELDS(f, DefaultVariantSystem, AndroidVariant, iOSVariant); }
};

/// Notices when the player shakes his device.
class DeviceGravityListener {
public:
    using Settings = DeviceGravityListenerConfig::Settings;
    /// It may be changed at any time.
    Settings settings;

    explicit DeviceGravityListener(const Settings& settings) : settings(settings) {}

    struct Shake {
        bool hasShake = false;
        Base::Vector3 shakeVector, acceleration; // the second is what pulls at things in the game meanwhile
    };
    /// Once a frame.
    Shake UpdateSelf();
    float RecalculateMagnitude(float magnitude) const;

private:
    bool firstUpdate = true;
    Base::Vector3 lastAcceleration;
    float damping = 0;
};

/// The numbers of a listener for a developer's panel: "AxisX_Y", "Damper", "ShakesMinX" and their kin, in percent but
/// for the strengths "ShakesMinY" and "ShakesMaxY".
class DeviceGravityListenerDebugOptions {
public:
    explicit DeviceGravityListenerDebugOptions(DeviceGravityListener& tuned) : deviceGravityListener(tuned) {}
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
