#pragma once

#include "base/EnumNames.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundListener.h"
#include "sdk/singletons/SingletonBehaviour.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/sound/SoundConfig.h"
#include "spare/sdk/assets/AssetLink.h"
#include "spare/sdk/sound/obsolete/SoundObjects.h"

/// The first sound system of the SDK: designers sort sounds into categories, and each has variants. The game is heard
/// through Sound::SoundManager.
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
    /// By which factor so many semitones change a pitch.
    static float TransformPitch(float pitchSemiTones);
};

struct SoundSubItem {
    std::shared_ptr<Engine::SoundClip> clip;
    General::HelperClasses::AssetLink<Engine::SoundClip> clipref; // where there is no clip
    float Probability = 1, Volume = 1;
    float PitchShift = 0; // in semitones
    float Pan2D = 0, Delay = 0;
    float RandomPitch = 0, RandomVolume = 0, RandomDelay = 0; // how far they may be off
    float FadeIn = 0, FadeOut = 0;
    bool RandomStartPosition = false, AndroidIsStreaming = false;
    SoundItem* Item = nullptr;    // until the manager's lists change
    float SummedProbability = -1; // with all before it

    std::string Name() const { return clipref.Name(); }
    SoundClipType SubItemType() const;
    std::shared_ptr<Engine::SoundClip> Clip();
    float GetPitch() const;
    void Describe(Base::Fields& f);
};

struct SoundItem {
    std::string Name;
    SoundLoopMode Loop = SoundLoopMode::DoNotLoop;
    std::int32_t loopSequenceCount = 0;
    bool DestroyOnLoad = true; // with its scene
    float Volume = 1;
    SoundPickSubItemMode SubItemPickMode = SoundPickSubItemMode::RandomNotSameTwice;
    std::int32_t MaxInstanceCount = 0; // 0 is any number
    bool SkipWhenExeeded = false;      // instead of ending an old one
    float Delay = 0, OverlapTime = 0, MinTimeBetweenPlays = 0.05f;
    bool overrideAudioSourceSettings = false;
    float audioSource_MinDistance = 1, audioSource_MaxDistance = 500;
    float delayBetweenSubItemsInSequence = -1;
    Engine::Ref<SoundObject> SoundSettingsOverride;
    std::vector<SoundSubItem> subItems;
    int lastChosen = -1;
    double lastPlayedTime = -1;
    SoundsCategory* Category = nullptr; // until the manager's list changes

    SoundSubItem* ChooseSubItem(SoundPickSubItemMode mode);
    void ResetLastChosen() { lastChosen = -1; }
    void Initialize(SoundsCategory& owner);
    void Describe(Base::Fields& f);

private:
    int ChooseRandomSubitem(bool allowSameElementTwiceInRow) const;
};

struct SoundsCategory {
    std::string Name, parentCategoryName;
    float Volume = 1;
    Engine::Ref<SoundObject> SoundSettingsOverride;
    std::vector<SoundItem> AudioItems;
    SoundsManager* soundsManager = nullptr;

    SoundsCategory* ParentCategory() const;
    /// This one, and those in which it lies; each once, though two may name each other.
    std::vector<const SoundsCategory*> WithParents() const;
    float VolumeTotal() const;
    void Initialize(SoundsManager& owner);
    void Describe(Base::Fields& f) {
        f("volume", Volume);
        FIELDS(f, Name, parentCategoryName, SoundSettingsOverride, AudioItems);
    }
};

class SoundsManager final : public General::SingletonBehaviour<SoundsManager> {
public:
    std::vector<SoundsCategory> AudioCategories;
    Engine::Ref<Engine::SoundListener> AudioListenerReference;
    Engine::Ref<SoundObject> SoundSettings; // how sounds are heard, unless their category or they say otherwise
    Engine::Ref<SoundObject> SimpleSoundPrefab, StreamingSoundPrefab, NativeSoundPrefab;
    bool PlayWithZeroVolume = false;
    Engine::Ref<StreamingAudioBuffer> streamingAudioBuffer;                                   // else it has its own
    bool Persistent = false, UnloadAudioClipsOnDestroy = false, UsePooledAudioObjects = true; // kept for designers

    /// In front of the listener. None of these when nothing is played.
    SoundObject* Play(const std::string& audioID);
    SoundObject* Play(const std::string& audioID, Engine::SceneObject& parentObj);
    SoundObject* Play(const std::string& audioID, Base::Vector3 position, Engine::SceneObject* parentObj = nullptr);
    /// What is known of that name, and is not paused unless told so; all for an empty one.
    std::vector<SoundObject*> GetPlayingAudioObjects(std::string_view soundID, bool includePausedAudio) const;
    bool IsPlaying(const std::string& audioID) const { return !GetPlayingAudioObjects(audioID, false).empty(); }
    /// Whether any was playing; with a parent only those below it are stopped.
    bool Stop(const std::string& audioID, float fadeOut, const Engine::SceneObject* parent = nullptr);
    void StopAllSounds(float fadeOut);
    void PauseAllSounds(bool isPaused, const std::string& pauseSource);
    void PauseCategory(const std::string& categoryName, const std::string& pauseSource);

    /// In place of the music before. These answer whether there is any.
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
    /// Complains of all names that there are twice.
    SoundItem* GetAudioItem(const std::string& name);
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
    std::optional<Base::Vector3> BeforeTheListener();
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

/// Marks objects of old scenes.
class SoundsSettings final : public Engine::Component {};

/// Keeps what old scenes say of today's sounds. Nothing is played from here.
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
