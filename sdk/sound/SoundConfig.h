#pragma once

#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "engine/content/AssetLoad.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::Sound {

/// Category of a sound. The player can switch each of them off.
enum class SoundType { Common, Music };
ENUM_NAMES(SoundType, Common, Music)

/// Settings for playing a sound.
struct SoundProperties {
    SoundType soundType = SoundType::Common;
    std::string outputGroup; // group of the audio mixer
    bool loop = false;
    int priority = 128; // 0 is the most important
    float volume = 1, pitch = 1;
    float stereoPan = 0;    // -1 left, 1 right
    float spatialBlend = 0; // 0: equally loud everywhere; 1: depends on the distance
    float dopplerLevel = 1;
    float spread = 0; // in degrees
    Engine::SoundRolloff rolloffMode = Engine::SoundRolloff::Logarithmic;
    float minDistance = 1, maxDistance = 500;
    bool canBeStoppedAutomatically = true; // may end early to make room for new sounds
    int soundLimit = -1;                   // how many sounds of this key may play at once; below 1: no limit

    void Describe(Base::Fields& f);
};

/// Settings that many sounds share.
struct SoundConfigTemplate {
    SoundProperties properties;
    void Describe(Base::Fields& f) { properties.Describe(f); }
};

} // namespace Modules::Sound

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Modules::Sound::SoundConfigTemplate>>
    : Engine::AssetField<Modules::Sound::SoundConfigTemplate> {};

namespace Modules::Sound {

/// A recording, and the settings for playing it. The recording is either always in memory (`clip`), or loaded when it
/// is needed (`assetReference`).
class SoundConfig {
public:
    std::shared_ptr<Engine::SoundClip> clip;
    Engine::AssetLink<Engine::SoundClip> assetReference;
    bool isReferenceAsset = false; // true: plays `assetReference` instead of `clip`
    bool onlyManualUnload = false; // keeps the recording of `assetReference` in memory after playing
    bool shouldBePreloaded = false;
    std::shared_ptr<SoundConfigTemplate> baseTemplate;

    SoundConfig() = default;
    explicit SoundConfig(std::shared_ptr<Engine::SoundClip> clip) : clip(std::move(clip)) {}
    void Describe(Base::Fields& f);

    /// Returns the settings of the template, with the overrides of this sound; without a template, all settings of this
    /// sound.
    SoundProperties Properties();
    /// Sets a property that differs from the template: `config.Override(&SoundProperties::volume, 0.5f)`
    template <class T>
    void Override(T SoundProperties::*property, std::type_identity_t<T> value) {
        ownProperties.*property = std::move(value);
        MarkAsOverride(&(ownProperties.*property));
    }

    /// Names of the overridden properties.
    const std::vector<std::string>& Mask() const { return overrides; }
    void SetMask(std::vector<std::string> names) { overrides = std::move(names); }

    bool IsValidConfig() const { return clip || assetReference; }
    /// Name of the recording.
    std::string Name() const {
        if (isReferenceAsset) return assetReference.Address();
        return clip ? clip->Name() : "";
    }
    void LoadReferenceAsset() { assetReference.Load(); }
    void UnloadReferenceAsset() { assetReference.Release(); }

private:
    void MarkAsOverride(const void* field);

    SoundProperties ownProperties;
    std::vector<std::string> overrides; // names of the overridden properties
};

} // namespace Modules::Sound

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Modules::Sound::SoundConfig>>
    : Engine::AssetField<Modules::Sound::SoundConfig> {};

namespace Modules::Sound {

/// Sound list: sounds by their keys, which are added to the SoundManager and removed together.
class InterchangeableSoundConfigsHolder : public Engine::Config {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, presetSoundConfigs); }

    const auto& PresetSoundConfigs() const { return presetSoundConfigs; }
    std::size_t Size() const { return presetSoundConfigs.size(); }
    bool IsEveryEntryValid() const;
    /// Does nothing, and logs a warning, if the key exists.
    void Add(const std::string& key, std::shared_ptr<SoundConfig> soundConfig);
    void Remove(const std::string& key);

private:
    Base::OrderedMap<std::string, std::shared_ptr<SoundConfig>> presetSoundConfigs;
};

/// Sound list that is always available.
class SoundConfigsHolder : public General::AssetSingleton<SoundConfigsHolder, InterchangeableSoundConfigsHolder> {};

} // namespace Modules::Sound
