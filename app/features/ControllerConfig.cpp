#include "app/features/ControllerConfig.h"

#include "engine/app/Log.h"

namespace Dodi {

void ControllerConfig::Describe(Base::Fields& f) {
    EnableFeatureRemoteConfig::Describe(f);
    f.Remote("RequiredBundleLabels", RequiredBundleLabels, common);
    f.Remote("DependenceOnFeaturesNames", DependenceOnFeaturesNames, common);
    f.Remote("SupportedDevices", SupportedDevices, common);
    f.Remote("IsNeedToBeActivatedOnStartup", IsNeedToBeActivatedOnStartup, common);
    f.Remote("DownloadTriggerData", DownloadTriggerData, common);
    f.Remote("StartEventTriggerData", StartEventTriggerData, common);
    FIELDS(f, PreloadedTemplates, spriteAtlasRefs, soundConfigsHolder);
}

bool ControllerConfig::TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const {
    holder = soundConfigsHolder;
    if (!holder && logIfNull) Engine::Log::Warning(GetConfigName() + " has null soundConfigsHolder!");
    return holder != nullptr;
}

} // namespace Dodi
