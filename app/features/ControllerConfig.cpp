/*
 * Describes the settings that feature configs share, mostly as remote fields placed behind those
 * of derived classes, and hands out the feature's sounds.
 */
#include "app/features/ControllerConfig.h"

#include "engine/app/Log.h"

namespace Dodi {

/// Puts these fields behind all others in the remote form, also behind those of derived classes.
static constexpr Base::FieldMarks afterOtherFields{.remoteOrder = 1};

void ControllerConfig::Describe(Base::Fields& f) {
    EnableFeatureRemoteConfig::Describe(f);
    f.Remote("RequiredBundleLabels", RequiredBundleLabels, afterOtherFields);
    f.Remote("DependenceOnFeaturesNames", DependenceOnFeaturesNames, afterOtherFields);
    f.Remote("SupportedDevices", SupportedDevices, afterOtherFields);
    f.Remote("IsNeedToBeActivatedOnStartup", IsNeedToBeActivatedOnStartup, afterOtherFields);
    f.Remote("DownloadTriggerData", DownloadTriggerData, afterOtherFields);
    f.Remote("StartEventTriggerData", StartEventTriggerData, afterOtherFields);
    // Described without Remote(), unlike the fields above, because servers can't change these two.
    FIELDS(f, PreloadedTemplates, soundConfigsHolder);
}

bool ControllerConfig::TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const {
    // Overwrites the caller's pointer in any case, with null if there are no sounds, so an earlier
    // value is not kept.
    holder = soundConfigsHolder;
    if (!holder && logIfNull) Engine::Log::Warning(GetConfigName() + " has null soundConfigsHolder!");
    return holder != nullptr;
}

} // namespace Dodi
