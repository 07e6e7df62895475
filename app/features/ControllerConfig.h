#pragma once

#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/assets/SpriteAtlases.h"
#include "sdk/sound/SoundConfig.h"

namespace Dodi {

/// Condition that is met from a level on.
struct TriggerData {
    std::int32_t Match3LevelIndex = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Match3LevelIndex); }
};

/// On which devices a feature runs.
enum class DevicesQuality : std::int32_t { All, LowEnd, HighEnd };
ENUM_NAMES(DevicesQuality, All, LowEnd, HighEnd);

/// Base class of the features' configs: what a FeatureController needs to know.
class ControllerConfig : public ZephOnline::EnableFeatureRemoteConfig {
public:
    DevicesQuality SupportedDevices = DevicesQuality::All;
    bool IsNeedToBeActivatedOnStartup = false;
    TriggerData DownloadTriggerData, StartEventTriggerData;
    /// Labels of the packages to download for the feature, and names of the features that must be active before it.
    std::vector<std::string> RequiredBundleLabels, DependenceOnFeaturesNames;
    /// Templates that are loaded before the feature becomes active, for windows that must open without delay, such as
    /// those right after a level. Servers can't change this list, nor the feature's sounds.
    std::vector<std::string> PreloadedTemplates;
    /// Sprite atlases that are loaded with the feature: several, or one. Only for configs that describe these fields.
    std::vector<Modules::General::SpriteAtlasRef> spriteAtlasRefs;
    Modules::General::SpriteAtlasRef SpriteAtlas;

    using SoundList = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;
    /// Returns false if the config has no sounds.
    virtual bool TryResolveSoundConfigs(SoundList& holder, bool logIfNull = false) const;

    void Describe(Base::Fields& f) override;

protected:
    /// Describes `spriteAtlasRefs`. Servers may also write the name with a small letter.
    void DescribeAtlases(Base::Fields& f) { f.Remote("SpriteAtlasRefs", spriteAtlasRefs, {.was = "spriteAtlasRefs"}); }

private:
    SoundList soundConfigsHolder;
};

/// ControllerConfig with a static Instance(), from which the config `Self` of a feature derives. Some features keep
/// their values in one record, `Data`, which each answer of the server must contain: `f.Remote("Data", Data, {.required
/// = true})`.
template <class Self>
using RemoteConfigForControllerWithInstance = ZephOnline::RemoteConfigWithInstance<Self, ControllerConfig>;

} // namespace Dodi
