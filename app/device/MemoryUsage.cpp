/*
 * Tells weak devices from strong ones by their memory, and decides when to unload unused assets.
 * CheckMemoryUsage() only sets IsNeedToCleanupResources; CleanUp() checks once more, clears the
 * flag and unloads. A warning of the system goes through the same check, but unloads at once if no
 * level is running. Without a config, a device counts as strong, and only such a warning sets the
 * flag.
 */
#include "app/device/MemoryUsage.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/metrics/Monitoring.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

namespace {
constexpr std::int64_t Megabyte = 1 << 20;
}

void DeviceSpecificationConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, IosSetting, AndroidSetting, EditorSetting);
}

void MemoryUsageConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, iosSetting, androidSetting, editorSetting);
}

static bool IsPhone() { return App().device.platform == Engine::PlatformKind::Android; }

bool IsHighQualityDevice() {
    const auto* config = DeviceSpecificationConfig::Instance();
    // With a limit of 2048, a device with 2048 MB is still weak and one with 2049 MB is not.
    return !config || !config->AndroidSetting.isWeakDeviceDetectionActive || // used on desktops, too
           App().device.memory / Megabyte > config->AndroidSetting.weakRAMDeviceMB;
}

const MemoryUsageConfig::MemoryUsagePlatformSetting& MemoryUsageConfig::Setting() const {
    return IsPhone() ? androidSetting : editorSetting;
}

bool MemoryUsageConfig::IsDeviceMemoryLimitReached(std::int64_t deviceMemoryMB, std::int64_t allocatedMemoryMB) const {
    return Setting().isEnabled && std::ranges::any_of(Setting().memoryUsageLimits, [=](const MemoryUsageLimit& limit) {
               // The lower end is excluded, so neighbouring ranges can share a number: of 0 to
               // 2048 and 2048 to 4096, a device with 2048 MB falls only into the first.
               return deviceMemoryMB > limit.minRAMDeviceMB && deviceMemoryMB <= limit.maxRAMDeviceMB &&
                      allocatedMemoryMB > limit.memoryLimitMB;
           });
}

MemoryUsageManager::MemoryUsageManager(std::function<bool()> isInLevel) : isInLevel(std::move(isInLevel)) {
    // The lambda asks `this->isInLevel`, since the bare name would mean the constructor's
    // parameter, which has been moved from.
    warned = App().LowMemory.Subscribe([this] {
        CheckMemoryUsage(true);
        // CleanUp() frees the rest later.
        if (IsNeedToCleanupResources && !this->isInLevel()) App().content.UnloadUnused();
    });
}

void MemoryUsageManager::CheckMemoryUsage(bool isCausedByLowMemoryCallback) {
    using namespace Modules::General;
    const std::int64_t allocated = MemoryUsed() / Megabyte;
    Engine::Log::Warning(Base::Format("[MEMORY-USAGE] A: {0} MB, R: {1} MB", allocated, MemoryReserved() / Megabyte));
    if (IsNeedToCleanupResources)
        return Engine::Log::Message("[MEMORY-USAGE] Already Out Of Memory and waiting to cleanup resources");
    const auto* config = MemoryUsageConfig::Instance();
    // A setting that is switched off silences the system's warnings, too.
    const bool isWarned = isCausedByLowMemoryCallback && (!config || config->Setting().isEnabled);
    if (!isWarned && !(config && config->IsDeviceMemoryLimitReached(App().device.memory / Megabyte, allocated))) return;
    IsNeedToCleanupResources = true;
    Engine::Log::Warning("[MEMORY-USAGE] Out Of Memory and waiting to cleanup resources");
}

void MemoryUsageManager::CleanUp() {
    CheckMemoryUsage(false);
    if (!std::exchange(IsNeedToCleanupResources, false)) return;
    // Raised before unloading, so that what subscribers let go of can be unloaded with the rest.
    Cleaning.Raise();
    App().content.UnloadUnused();
}

} // namespace Dodi
