#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "online/configs/FeatureConfig.h"

#include <vector>

namespace Dodi {

/// Says which devices are weak. They show fewer effects.
class DeviceSpecificationConfig final : public ZephOnline::RemoteConfigWithInstance<DeviceSpecificationConfig> {
public:
    struct PlatformSpecificationSetting {
        bool isWeakDeviceDetectionActive = false;
        std::int32_t weakRAMDeviceMB = 0; // devices with more memory are not weak
        void Describe(Base::Fields& f) { FIELDS(f, isWeakDeviceDetectionActive, weakRAMDeviceMB); }
    } AndroidSetting, EditorSetting; // AndroidSetting is used on all platforms
    /// Not used: settings for another platform, in the same record that servers send to all.
    struct iOSSpecificationSetting {
        bool isWeakDeviceDetectionActive = false;
        std::vector<std::int32_t> weakDevicesList; // numbers of device models
        void Describe(Base::Fields& f) { FIELDS(f, isWeakDeviceDetectionActive, weakDevicesList); }
    } IosSetting;

    void Describe(Base::Fields& f) override;
};

/// Returns false on a weak device.
bool IsHighQualityDevice();

/// Largest amount of memory for the game, on devices with more than `minRAMDeviceMB` and at most `maxRAMDeviceMB`.
struct MemoryUsageLimit {
    std::int32_t minRAMDeviceMB = 0, maxRAMDeviceMB = 0, memoryLimitMB = 0;
    void Describe(Base::Fields& f) { FIELDS(f, minRAMDeviceMB, maxRAMDeviceMB, memoryLimitMB); }
};

class MemoryUsageConfig final : public ZephOnline::RemoteConfigWithInstance<MemoryUsageConfig> {
public:
    struct MemoryUsagePlatformSetting {
        bool isEnabled = false;
        std::vector<MemoryUsageLimit> memoryUsageLimits;
        void Describe(Base::Fields& f) { FIELDS(f, isEnabled, memoryUsageLimits); }
    } iosSetting, androidSetting, editorSetting; // editorSetting: for desktops
    const MemoryUsagePlatformSetting& Setting() const;

    bool IsDeviceMemoryLimitReached(std::int64_t deviceMemoryMB, std::int64_t allocatedMemoryMB) const;
    void Describe(Base::Fields& f) override;
};

/// Unloads unused assets when the game takes too much memory, or when the system warns that memory is low. This takes a
/// moment, so it happens between two parts of the game.
class MemoryUsageManager {
public:
    /// `isInLevel`: while it returns true, a warning of the system unloads nothing at once.
    explicit MemoryUsageManager(std::function<bool()> isInLevel = [] { return false; });

    /// Raised by CleanUp() before it unloads assets. Subscribers can free what they are able to create again.
    Base::Signal<> Cleaning;
    bool IsNeedToCleanupResources = false; // the next CleanUp() unloads assets

    /// Checks whether assets have to be unloaded. A warning of the system counts even if the game is below all limits.
    void CheckMemoryUsage(bool isCausedByLowMemoryCallback);
    /// Unloads assets if necessary. Called between two parts of the game.
    void CleanUp();

private:
    const std::function<bool()> isInLevel;
    Base::Connection warned;
};

} // namespace Dodi
