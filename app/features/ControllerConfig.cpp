#include "app/features/ControllerConfig.h"

#include "engine/app/Log.h"

namespace Dodi {

void ControllerConfig::Describe(Base::Fields& f) {
    EnableFeatureRemoteConfig::Describe(f);
    f.Remote("RequiredBundleLabels", RequiredBundleLabels);
    f.Remote("DependenceOnFeaturesNames", DependenceOnFeaturesNames);
    f.Remote("SupportedDevices", SupportedDevices);
    f.Remote("IsNeedToBeActivatedOnStartup", IsNeedToBeActivatedOnStartup);
    f.Remote("DownloadTriggerData", DownloadTriggerData);
    f.Remote("StartEventTriggerData", StartEventTriggerData);
    FIELDS(f, PreloadedTemplates, soundConfigsHolder);
}

bool ControllerConfig::TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const {
    holder = soundConfigsHolder;
    if (!holder && logIfNull) Engine::Log::Warning(GetConfigName() + " has null soundConfigsHolder!");
    return holder != nullptr;
}

} // namespace Dodi
