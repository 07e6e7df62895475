#pragma once

#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "engine/content/AssetLoad.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::Sound {

/// The player switches effects and music on and off apart.
enum class SoundType { Common, Music };
ENUM_NAMES(SoundType, Common, Music)

/// How a sound is played.
struct SoundProperties {
    SoundType soundType = SoundType::Common;
    std::string outputGroup; // of the mixer
    bool loop = false;
    int priority = 128; // 0 is the most important
    float volume = 1, pitch = 1;
    float stereoPan = 0;    // -1 left, 1 right
    float spatialBlend = 0; // 0 is heard the same everywhere, 1 where it is
    float dopplerLevel = 1;
    float spread = 0; // in degrees
    Engine::SoundRolloff rolloffMode = Engine::SoundRolloff::Logarithmic;
    float minDistance = 1, maxDistance = 500;
    bool canBeStoppedAutomatically = true; // to make room for others
    int soundLimit = -1;                   // how many with the same key may play at once; 0 and less: any number

    void Describe(Base::Fields& f);
};

/// What many sounds have in common.
struct SoundConfigTemplate {
    SoundProperties properties;
    void Describe(Base::Fields& f) { properties.Describe(f); }
};

} // namespace Modules::Sound

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Modules::Sound::SoundConfigTemplate>>
    : Engine::AssetField<Modules::Sound::SoundConfigTemplate> {};

namespace Modules::Sound {

/// A sound that can be played: a recording, held here or loaded when it is needed, and how it is played.
class SoundConfig {
public:
    std::shared_ptr<Engine::SoundClip> clip;
    Engine::AssetLink<Engine::SoundClip> assetReference;
    bool isReferenceAsset = false; // it is the reference that is played, not the clip
    bool onlyManualUnload = false; // keeps what the reference has loaded
    bool shouldBePreloaded = false;
    std::shared_ptr<SoundConfigTemplate> baseTemplate;

    SoundConfig() = default;
    explicit SoundConfig(std::shared_ptr<Engine::SoundClip> clip) : clip(std::move(clip)) {}
    void Describe(Base::Fields& f);

    /// Those of the template, but for what this sound overrides.
    SoundProperties Properties();
    /// `config.Override(&SoundProperties::volume, 0.5f)`
    template <class T>
    void Override(T SoundProperties::*property, std::type_identity_t<T> value) {
        own.*property = std::move(value);
        MarkAsOverride(&(own.*property));
    }

    /// Names of the properties that the template does not decide.
    const std::vector<std::string>& Mask() const { return overrides; }
    void SetMask(std::vector<std::string> names) { overrides = std::move(names); }

    bool IsValidConfig() const { return clip || assetReference; }
    /// That of the recording.
    std::string Name() const { return isReferenceAsset ? assetReference.Address() : clip ? clip->Name() : ""; }
    void LoadReferenceAsset() { assetReference.Load(); }
    void UnloadReferenceAsset() { assetReference.Release(); }

private:
    void MarkAsOverride(const void* field);

    SoundProperties own;
    std::vector<std::string> overrides; // names of properties that the template does not decide
};

} // namespace Modules::Sound

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Modules::Sound::SoundConfig>>
    : Engine::AssetField<Modules::Sound::SoundConfig> {};

namespace Modules::Sound {

/// Sounds by their keys, which come and go together.
class InterchangeableSoundConfigsHolder : public Engine::Config {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, presetSoundConfigs); }

    const auto& PresetSoundConfigs() const { return presetSoundConfigs; }
    std::size_t Size() const { return presetSoundConfigs.size(); }
    bool IsEveryEntryValid() const;
    /// A key that is there keeps its sound.
    void Add(const std::string& key, std::shared_ptr<SoundConfig> soundConfig);
    void Remove(const std::string& key);

private:
    Base::OrderedMap<std::string, std::shared_ptr<SoundConfig>> presetSoundConfigs;
};

/// The sounds that are always there.
class SoundConfigsHolder : public General::AssetSingleton<SoundConfigsHolder, InterchangeableSoundConfigsHolder> {};

} // namespace Modules::Sound
