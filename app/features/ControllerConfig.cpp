#include "app/features/ControllerConfig.h"

#include "engine/app/Log.h"

namespace Dodi {

/// Puts these fields behind all others in the remote form, also behind those of derived classes.
static constexpr Base::FieldMarks last{.remoteOrder = 1};

void ControllerConfig::Describe(Base::Fields& f) {
    EnableFeatureRemoteConfig::Describe(f);
    f.Remote("RequiredBundleLabels", RequiredBundleLabels, last);
    f.Remote("DependenceOnFeaturesNames", DependenceOnFeaturesNames, last);
    f.Remote("SupportedDevices", SupportedDevices, last);
    f.Remote("IsNeedToBeActivatedOnStartup", IsNeedToBeActivatedOnStartup, last);
    f.Remote("DownloadTriggerData", DownloadTriggerData, last);
    f.Remote("StartEventTriggerData", StartEventTriggerData, last);
    FIELDS(f, PreloadedTemplates, soundConfigsHolder);
}

bool ControllerConfig::TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const {
    holder = soundConfigsHolder;
    if (!holder && logIfNull) Engine::Log::Warning(GetConfigName() + " has null soundConfigsHolder!");
    return holder != nullptr;
}

} // namespace Dodi
