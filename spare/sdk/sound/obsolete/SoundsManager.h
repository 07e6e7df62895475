#pragma once

#include "base/EnumNames.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundListener.h"
#include "sdk/singletons/SingletonBehaviour.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/sound/SoundConfig.h"
#include "spare/sdk/assets/AssetLink.h"
#include "spare/sdk/sound/obsolete/SoundObjects.h"

// First sound system of the SDK: sounds belong to categories, and have several variants (sub items). The game uses
// Sound::SoundManager instead.
namespace Modules::Sound::Obsolete {

enum class SoundLoopMode { DoNotLoop, LoopSubitem, LoopSequence };
ENUM_NAMES(SoundLoopMode, DoNotLoop, LoopSubitem, LoopSequence);
enum class SoundPickSubItemMode { Disabled, Random, RandomNotSameTwice, Sequence, Simultaneously };
ENUM_NAMES(SoundPickSubItemMode, Disabled, Random, RandomNotSameTwice, Sequence, Simultaneously);
enum class SoundClipType { Unknown, Clip, StreamingClip, Native };
ENUM_NAMES(SoundClipType, Unknown, Clip, StreamingClip, Native);

struct SoundItem;
struct SoundsCategory;

struct SoundUtility {
    /// Returns the pitch factor of a change in semitones.
    static float TransformPitch(float pitchSemiTones);
};

/// Variant of a sound. Times are in seconds.
struct SoundSubItem {
    std::shared_ptr<Engine::SoundClip> clip;
    General::HelperClasses::AssetLink<Engine::SoundClip> clipref; // used if `clip` is null
    float Probability = 1, Volume = 1;
    float PitchShift = 0; // in semitones
    float Pan2D = 0, Delay = 0;
    float RandomPitch = 0, RandomVolume = 0, RandomDelay = 0; // largest random deviations
    float FadeIn = 0, FadeOut = 0;
    bool RandomStartPosition = false, AndroidIsStreaming = false;
    SoundItem* Item = nullptr;    // owner; invalid after changes of the manager's lists
    float SummedProbability = -1; // probability of this and all earlier variants, 0 to 1

    std::string Name() const { return clipref.Name(); }
    SoundClipType SubItemType() const;
    std::shared_ptr<Engine::SoundClip> Clip();
    float GetPitch() const;
    void Describe(Base::Fields& f);
};

/// Sound with its variants. Times are in seconds.
struct SoundItem {
    std::string Name;
    SoundLoopMode Loop = SoundLoopMode::DoNotLoop;
    std::int32_t loopSequenceCount = 0;
    bool DestroyOnLoad = true; // ends with its scene
    float Volume = 1;
    SoundPickSubItemMode SubItemPickMode = SoundPickSubItemMode::RandomNotSameTwice;
    std::int32_t MaxInstanceCount = 0; // 0 = no limit
    bool SkipWhenExeeded = false;      // at the limit: true = not played, false = ends the oldest
    float Delay = 0, MinTimeBetweenPlays = 0.05f;
    float OverlapTime = 0; // after this time the sound is played again, while this one fades out; 0 = never
    bool overrideAudioSourceSettings = false;
    float audioSource_MinDistance = 1, audioSource_MaxDistance = 500;
    float delayBetweenSubItemsInSequence = -1; // only for Simultaneously; negative = all variants start at once
    Engine::Ref<SoundObject> SoundSettingsOverride;
    std::vector<SoundSubItem> subItems;
    int lastChosen = -1;
    double lastPlayedTime = -1;
    SoundsCategory* Category = nullptr; // owner; invalid after changes of the manager's list

    SoundSubItem* ChooseSubItem(SoundPickSubItemMode mode);
    void ResetLastChosen() { lastChosen = -1; }
    /// Sets the owners of the sound and its variants, and calculates SummedProbability.
    void Initialize(SoundsCategory& owner);
    void Describe(Base::Fields& f);

private:
    int ChooseRandomSubitem(bool allowSameElementTwiceInRow) const;
};

/// Group of sounds with a common volume. Can belong to a parent category.
struct SoundsCategory {
    std::string Name, parentCategoryName;
    float Volume = 1;
    Engine::Ref<SoundObject> SoundSettingsOverride;
    std::vector<SoundItem> AudioItems;
    SoundsManager* soundsManager = nullptr;

    SoundsCategory* ParentCategory() const;
    /// Returns this category and all its parents, each of them once, even if two name each other as parent.
    std::vector<const SoundsCategory*> WithParents() const;
    float VolumeTotal() const;
    void Initialize(SoundsManager& owner);
    void Describe(Base::Fields& f) {
        f("volume", Volume);
        FIELDS(f, Name, parentCategoryName, SoundSettingsOverride, AudioItems);
    }
};

/// Plays the sounds of all categories, and one music.
class SoundsManager final : public General::SingletonBehaviour<SoundsManager> {
public:
    std::vector<SoundsCategory> AudioCategories;
    Engine::Ref<Engine::SoundListener> AudioListenerReference;
    Engine::Ref<SoundObject> SoundSettings; // defaults for sounds whose category and item have none
    Engine::Ref<SoundObject> SimpleSoundPrefab, StreamingSoundPrefab, NativeSoundPrefab;
    bool PlayWithZeroVolume = false;
    Engine::Ref<StreamingAudioBuffer> streamingAudioBuffer; // null = added to this object
    bool Persistent = false, UnloadAudioClipsOnDestroy = false, UsePooledAudioObjects = true; // not used

    /// Plays a sound in front of the listener. All Play functions return null if nothing is played.
    SoundObject* Play(const std::string& audioID);
    SoundObject* Play(const std::string& audioID, Engine::SceneObject& parentObj);
    SoundObject* Play(const std::string& audioID, Base::Vector3 position, Engine::SceneObject* parentObj = nullptr);
    /// Returns the playing sounds with this name, or all if it is empty. Paused ones are included on request.
    std::vector<SoundObject*> GetPlayingAudioObjects(std::string_view soundID, bool includePausedAudio) const;
    bool IsPlaying(const std::string& audioID) const { return !GetPlayingAudioObjects(audioID, false).empty(); }
    /// Stops the playing sounds with this name; with `parent` only its direct children. Paused sounds stay paused.
    /// Returns whether any such sound was playing, below `parent` or not.
    bool Stop(const std::string& audioID, float fadeOut, const Engine::SceneObject* parent = nullptr);
    void StopAllSounds(float fadeOut);
    void PauseAllSounds(bool isPaused, const std::string& pauseSource);
    void PauseCategory(const std::string& categoryName, const std::string& pauseSource);

    /// Stops the current music, unless it is paused, and plays another one. These functions return null or false if
    /// there is no music, UnpauseMusic() also if it isn't paused.
    SoundObject* PlayMusic(const std::string& audioID);
    bool StopMusic(float fadeOut);
    bool PauseMusic(float fadeOut);
    bool UnpauseMusic(float fadeIn);
    bool IsMusicPaused() const { return currentMusic && currentMusic->IsPaused(); }
    SoundObject* GetCurrentMusic() const { return currentMusic.Get(); }

    float Volume() const { return mainVolume; }
    void SetVolume(float value) { mainVolume = value; }
    bool DisableAudio() const { return audioDisabled; }
    void SetDisableAudio(bool value);
    void SetCategoryVolume(const std::string& categoryName, float volume);
    float GetCategoryVolume(const std::string& categoryName);
    SoundsCategory* GetCategory(std::string_view name);
    /// Returns null if there is no such sound. Initializes all categories first, because their lists may have changed,
    /// and logs an error for each name that is used twice.
    SoundItem* GetAudioItem(const std::string& name);
    /// Returns the same as GetAudioItem(), but only updates the `Category` of this sound. For calls in each frame.
    SoundItem* FindAudioItem(std::string_view name);

    StreamingAudioBuffer& AudioBuffer() {
        return streamingAudioBuffer ? *streamingAudioBuffer : Object().GetOrAdd<StreamingAudioBuffer>();
    }
    std::set<std::string> GetUsedAudioClipNames() const;
    Engine::SoundListener* GetCurrentAudioListener();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Destroyed() override;
    void Update() override;

private:
    SoundItem* ItemOrWarn(const std::string& audioID);
    std::optional<Base::Vector3> PositionInFrontOfListener();
    SoundObject* PlayAudioItem(SoundItem& item, Base::Vector3 position, Engine::SceneObject* parentObj);
    SoundObject* PlayAudioSubItem(SoundItem& item, SoundSubItem& subItem, Base::Vector3 position,
                                  Engine::SceneObject* parentObj);
    Engine::Routine PlayNextSubItems(std::string audioID, Base::Vector3 position,
                                     Engine::Ref<Engine::SceneObject> parentObj, bool hasParent);
    SoundObject* GetPrefabForSoundType(SoundClipType type) const;

    float mainVolume = 1;
    bool audioDisabled = false;
    Engine::Ref<Engine::SoundListener> currentAudioListener;
    Engine::Ref<SoundObject> currentMusic;
    Base::Vector3 listenerLastPosition;
};

/// Component that old scenes contain. It has no function.
class SoundsSettings final : public Engine::Component {};

/// Lets old scenes load their settings for Sound::SoundManager. It plays nothing.
class SoundManager final : public General::SingletonBehaviour<SoundManager> {
public:
    using Configs = Base::OrderedMap<std::string, std::shared_ptr<SoundConfig>>;

    Configs SoundConfigs, PresetSoundConfigs;
    Base::OrderedMap<std::string, std::int32_t> SoundLimiter;
    bool silenceNoSoundExceptions = false;
    Engine::Ref<AudioSourceWrapper> audioSourceWrapperPrefab;
    std::int32_t maxSoundsCount = 10;

    void Describe(Base::Fields& f) override {
        f("soundConfigs", SoundConfigs)("soundsLimiter", SoundLimiter)("presetSoundConfigs", PresetSoundConfigs);
        FIELDS(f, silenceNoSoundExceptions, audioSourceWrapperPrefab, maxSoundsCount);
    }
};

} // namespace Modules::Sound::Obsolete
