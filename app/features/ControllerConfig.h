#pragma once

#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/assets/SpriteAtlases.h"
#include "sdk/sound/SoundConfig.h"

namespace Dodi {

/// Holds from a level on.
struct TriggerData {
    std::int32_t Match3LevelIndex = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Match3LevelIndex); }
};

/// On which devices a feature runs.
enum class DevicesQuality : std::int32_t { All, LowEnd, HighEnd };
ENUM_NAMES(DevicesQuality, All, LowEnd, HighEnd);

/// What every feature with a controller is told about itself.
class ControllerConfig : public ZephOnline::EnableFeatureRemoteConfig {
public:
    DevicesQuality SupportedDevices = DevicesQuality::All;
    bool IsNeedToBeActivatedOnStartup = false;
    TriggerData DownloadTriggerData, StartEventTriggerData;
    /// The packages of its assets, and the features that have to be there before it.
    std::vector<std::string> RequiredBundleLabels, DependenceOnFeaturesNames;
    /// Templates that are to be there at once, as windows right after a level are. The server can't change them, nor
    /// the sounds that come and go with the feature.
    std::vector<std::string> PreloadedTemplates;
    /// Pictures that come and go with it, for features whose config describes them: several, or just one.
    std::vector<Modules::General::SpriteAtlasRef> spriteAtlasRefs;
    Modules::General::SpriteAtlasRef SpriteAtlas;

    using SoundList = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;
    virtual bool TryResolveSoundConfigs(SoundList& holder, bool logIfNull = false) const;

    void Describe(Base::Fields& f) override;

protected:
    /// Servers write it with a small letter, too.
    void DescribeAtlases(Base::Fields& f) { f.Remote("SpriteAtlasRefs", spriteAtlasRefs, {.was = "spriteAtlasRefs"}); }

private:
    SoundList soundConfigsHolder;
};

/// The config of a controller. Most have their own values in one record, `Data`, that each answer of the server has to
/// name: `f.Remote("Data", Data, {.required = true})`.
template <class Self>
using RemoteConfigForControllerWithInstance = ZephOnline::RemoteConfigWithInstance<Self, ControllerConfig>;

} // namespace Dodi
