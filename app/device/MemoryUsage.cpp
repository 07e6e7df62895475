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
    f.Remote("AndroidSetting", AndroidSetting);
}

void MemoryUsageConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("androidSetting", androidSetting);
    f.Remote("editorSetting", editorSetting);
}

bool IsHighQualityDevice() {
    const auto* config = DeviceSpecificationConfig::Instance();
    return !config || !config->AndroidSetting.isWeakDeviceDetectionActive ||
           App().device.memory / Megabyte > config->AndroidSetting.weakRAMDeviceMB;
}

bool MemoryUsageConfig::IsDeviceMemoryLimitReached(std::int64_t device, std::int64_t allocated) const {
    const auto& setting = App().device.platform == Engine::PlatformKind::Android ? androidSetting : editorSetting;
    return setting.isEnabled && std::ranges::any_of(setting.memoryUsageLimits, [=](const MemoryUsageLimit& limit) {
               return device > limit.minRAMDeviceMB && device <= limit.maxRAMDeviceMB &&
                      allocated > limit.memoryLimitMB;
           });
}

MemoryUsageManager::MemoryUsageManager(std::function<bool()> isBusy, std::function<bool()> isInLevel)
    : isBusy(std::move(isBusy)), isInLevel(std::move(isInLevel)) {
    events += App().LowMemory.Subscribe([this] {
        IsNeedToCleanupResources = true;
        if (!this->isBusy()) return CheckMemoryUsage();
        Engine::Log::Warning("[MEMORY-USAGE] Out Of Memory and waiting to cleanup resources");
        if (!this->isInLevel()) App().content.UnloadUnused(); // the rest when he goes somewhere else
    });
    events += App().Resumed.Subscribe([this] {
        if (!this->isBusy()) CheckMemoryUsage();
    });
}

void MemoryUsageManager::CheckMemoryUsage() {
    const auto* config = MemoryUsageConfig::Instance();
    const std::int64_t allocated = Modules::General::MemoryUsed() / Megabyte;
    Engine::Log::Message(Base::Format("[MEMORY-USAGE] A: {0} MB", allocated));
    if (config && config->IsDeviceMemoryLimitReached(App().device.memory / Megabyte, allocated))
        IsNeedToCleanupResources = true;
    if (!std::exchange(IsNeedToCleanupResources, false)) return;
    Engine::Log::Warning("[MEMORY-USAGE] Out Of Memory: what is not used goes");
    Cleaning.Raise();
    App().content.UnloadUnused();
}

} // namespace Dodi
