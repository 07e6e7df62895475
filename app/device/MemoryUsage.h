#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "online/configs/FeatureConfig.h"

#include <vector>

namespace Dodi {

/// Which devices are too weak for all effects.
class DeviceSpecificationConfig final : public ZephOnline::RemoteConfigWithInstance<DeviceSpecificationConfig> {
public:
    struct PlatformSpecificationSetting {
        bool isWeakDeviceDetectionActive = false;
        std::int32_t weakRAMDeviceMB = 0; // the strongest of them
        void Describe(Base::Fields& f) { FIELDS(f, isWeakDeviceDetectionActive, weakRAMDeviceMB); }
    } AndroidSetting, EditorSetting; // the first holds everywhere
    /// For another platform; servers send one record to all.
    struct iOSSpecificationSetting {
        bool isWeakDeviceDetectionActive = false;
        std::vector<std::int32_t> weakDevicesList; // by their numbers
        void Describe(Base::Fields& f) { FIELDS(f, isWeakDeviceDetectionActive, weakDevicesList); }
    } IosSetting;

    void Describe(Base::Fields& f) override;
};

/// False on a weak device.
bool IsHighQualityDevice();

/// How much the game may take of devices with more than the first and at most the second amount of memory.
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
    } iosSetting, androidSetting, editorSetting; // the last for computers
    const MemoryUsagePlatformSetting& Setting() const;

    bool IsDeviceMemoryLimitReached(std::int64_t deviceMemoryMB, std::int64_t allocatedMemoryMB) const;
    void Describe(Base::Fields& f) override;
};

/// Lets go of what is loaded and not used, when the game takes too much of the device or the system complains. That
/// takes a moment, so it waits until the player is between two places.
class MemoryUsageManager {
public:
    /// In a level nothing goes.
    explicit MemoryUsageManager(std::function<bool()> isInLevel = [] { return false; });

    /// Whoever keeps something that can be made again may let go of it.
    Base::Signal<> Cleaning;
    bool IsNeedToCleanupResources = false;

    /// Finds out whether something has to go. The system's own warning counts below every limit.
    void CheckMemoryUsage(bool isCausedByLowMemoryCallback);
    /// He is between two places now, and what has to go goes.
    void CleanUp();

private:
    const std::function<bool()> isInLevel;
    Base::Connection warned;
};

} // namespace Dodi
