#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/pools/Pool.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/sound/SoundFader.h"
#include "sdk/startup/IInitializableService.h"

#include <list>
#include <variant>

namespace Modules::Sound {

/// Reference to a sound that was started. Becomes empty when the sound has ended.
using SoundHandle = Engine::Ref<AudioSourceWrapper>;
/// Called once, when a sound has ended or was stopped.
using SoundCallback = std::function<void(const SoundHandle&)>;

/// What to play: a key of a sound list, a config or a recording.
struct SoundToPlay {
    std::variant<std::string, std::shared_ptr<SoundConfig>> sound;

    SoundToPlay(std::string key) : sound(std::move(key)) {}
    SoundToPlay(const char* key) : sound(std::string(key)) {}
    SoundToPlay(std::shared_ptr<SoundConfig> config) : sound(std::move(config)) {}
    SoundToPlay(std::shared_ptr<Engine::SoundClip> clip) : sound(std::make_shared<SoundConfig>(std::move(clip))) {}
};

/// Plays sounds and music. If too many sounds play, a new one replaces the newest of them. Stopped sounds end in the
/// next frame.
class SoundManager : public General::IInitializableService {
public:
    /// Each sound plays on a copy of the template `audioSourceWrapperPrefab`. If `silenceNoSoundExceptions` is false,
    /// playing a key or config without a sound throws.
    SoundManager(Engine::Ref<AudioSourceWrapper> audioSourceWrapperPrefab, int maxSoundsCount,
                 bool silenceNoSoundExceptions);
    SoundManager(const SoundManager&) = delete;
    ~SoundManager() override;

    /// Returns the SoundManager of this application, or null if it has no sound.
    static SoundManager* Current();

    /// Applies the player's settings, and preloads sounds. All sounds are muted until then.
    void InitializeService(General::ServiceContainer& services, General::ServiceStart done) override;

    // --- sound lists

    /// Adds a sound list. If several lists have the same key, the manager's own sounds are preferred, then the oldest
    /// list.
    void AddDictionary(std::shared_ptr<InterchangeableSoundConfigsHolder> configHolder);
    void RemoveDictionary(const std::shared_ptr<InterchangeableSoundConfigsHolder>& configHolder);
    /// These two add a sound to the manager's own list.
    void AddSound(const std::string& key, std::shared_ptr<SoundConfig> soundConfig, bool replaceIfExists);
    void AddSound(const std::string& key, std::shared_ptr<Engine::SoundClip> soundClip, int limit,
                  bool replaceIfExists);
    bool ContainsSound(const std::string& key) const { return soundConfigs.contains(key); }
    /// Searches all lists. Returns null if none has this key.
    std::shared_ptr<SoundConfig> FindConfig(const std::string& key) const;

    // --- playing

    /// Returns an empty handle if there is no such sound. `position` matters only for sounds with a spatialBlend.
    SoundHandle Play(const SoundToPlay& sound, Base::Vector3 position = {}, SoundCallback finishPlayCallback = {});
    /// Fades a sound in. `duration` is in seconds.
    SoundHandle PlayWithFade(const SoundToPlay& sound, float targetVolume, float duration,
                             SoundCallback finishPlayCallback = {});
    /// Adds the sound to the manager's own list, and plays it. If the key exists, its sound is played instead.
    SoundHandle AddSoundAndPlay(const std::string& key, const SoundToPlay& sound,
                                SoundCallback finishPlayCallback = {});

    /// Returns false if the sound is not playing.
    bool Stop(const SoundHandle& sound);
    void StopAll();
    /// Fades a sound out and stops it. While the sound is paused, so is the fade. The callback is called at the end of
    /// the fade, but not if the sound ends earlier.
    void StopWithFade(const SoundHandle& sound, float duration, std::function<void()> callbackSoundFinishFadeOut = {});

    // --- pausing and muting

    void Pause(const SoundHandle& sound, const std::string& reason);
    void Unpause(const SoundHandle& sound, const std::string& reason);
    void PauseAll(const std::string& reason);
    void UnpauseAll(const std::string& reason);

    void SetMuted(const SoundHandle& sound, bool isMuted, const std::string& reason);
    void Mute(const SoundHandle& sound, const std::string& reason) { SetMuted(sound, true, reason); }
    void Unmute(const SoundHandle& sound, const std::string& reason) { SetMuted(sound, false, reason); }
    void SetMutedAll(bool isMuted, const std::string& reason);
    void MuteAll(const std::string& reason) { SetMutedAll(true, reason); }
    void UnmuteAll(const std::string& reason) { SetMutedAll(false, reason); }

    /// The player's settings. Both return false while sounds are blocked (see SetBlocked).
    bool IsSoundEnabled() const { return IsAudible(SoundType::Common); }
    bool IsMusicEnabled() const { return IsAudible(SoundType::Music); }
    void SetSoundEnabled(bool value) { SetEnabled(SoundType::Common, value); }
    void SetMusicEnabled(bool value) { SetEnabled(SoundType::Music, value); }
    void ToggleSoundAvailability(bool isEnabled) { SetSoundEnabled(isEnabled); }
    /// True mutes all sounds that are playing now. False restores the player's settings.
    void SetMutedGlobally(bool value);
    /// Mutes all sounds, also those that start later. ChangeSoundStateEvent calls this. For later sounds only the last
    /// call counts, whatever its reason.
    void SetBlocked(bool isBlocked, const std::string& reason);

    std::size_t ActiveCount() const { return activeSounds.size(); }

private:
    struct ActiveSound {
        SoundHandle handle;
        std::string key;
        SoundCallback finishPlayCallback;
        std::shared_ptr<SoundConfig> config;
        bool isStopping = false;          // ends in the next frame
        std::list<SoundFader> fades = {}; // the newest one sets the volume, but all of them run to their end
    };

    void AddLimit(const std::string& key, SoundConfig& config);
    SoundHandle Start(const SoundToPlay& sound, Base::Vector3 position, SoundCallback finishPlayCallback,
                      std::function<void(AudioSourceWrapper&)> play);
    /// If at least `maxCount` sounds are playing (of this key, or in total if `key` is null), stops the newest one that
    /// may be stopped.
    void MakeRoom(int maxCount, const std::string* key);
    ActiveSound* FindActive(const SoundHandle& sound);
    void Fade(const SoundHandle& sound, float targetVolume, float duration, std::function<void()> onEnd);
    void RunFades(float seconds);
    void Run();
    void RemoveStopped();

    bool IsAudible(SoundType type) const { return (type == SoundType::Music ? isMusicOn : isSoundOn) && !isBlocked; }
    void SetEnabled(SoundType type, bool value);

    const Engine::Ref<AudioSourceWrapper> prefab;
    const int maxSoundsCount;
    const bool silenceNoSoundExceptions;
    bool isSoundOn = false, isMusicOn = false, isBlocked = false;

    Base::OrderedMap<std::string, std::shared_ptr<SoundConfig>> soundConfigs;
    std::vector<std::shared_ptr<InterchangeableSoundConfigsHolder>> additionalDictionaries;
    std::map<std::string, int> soundLimits; // how many sounds of a key may play at once

    General::PoolAnchors anchors{"Sounds", true};
    General::Pool sources{anchors};
    std::vector<ActiveSound> activeSounds; // oldest first
    Engine::OwnRoutine running;
    Base::Connections connections;
};

} // namespace Modules::Sound
