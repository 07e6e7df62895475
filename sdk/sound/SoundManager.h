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

/// A sound that was started. It tests empty when the sound has ended, so it never speaks of another one.
using SoundHandle = Engine::Ref<AudioSourceWrapper>;
/// Told, once, when a sound has ended, by itself or not.
using SoundCallback = std::function<void(const SoundHandle&)>;

/// What to play: a key from the dictionaries, a recording or a config.
struct SoundToPlay {
    std::variant<std::string, std::shared_ptr<SoundConfig>> sound;

    SoundToPlay(std::string key) : sound(std::move(key)) {}
    SoundToPlay(const char* key) : sound(std::string(key)) {}
    SoundToPlay(std::shared_ptr<SoundConfig> config) : sound(std::move(config)) {}
    SoundToPlay(std::shared_ptr<Engine::SoundClip> clip) : sound(std::make_shared<SoundConfig>(std::move(clip))) {}
};

/// Plays the game's effects and music. A new sound may take the place of the newest one when too many play; the oldest
/// go on. Whatever is stopped ends at the next frame.
class SoundManager : public General::IInitializableService {
public:
    /// Every sound plays on a copy of the template. Without `silenceNoSoundExceptions`, a key or config without a sound
    /// is an error that is thrown.
    SoundManager(Engine::Ref<AudioSourceWrapper> audioSourceWrapperPrefab, int maxSoundsCount,
                 bool silenceNoSoundExceptions);
    SoundManager(const SoundManager&) = delete;
    ~SoundManager() override;

    /// That of this application; null where nothing is heard.
    static SoundManager* Current();

    /// Takes over what the player has switched on, and loads what is to be there in advance. Before that nothing is
    /// heard.
    void InitializeService(General::ServiceContainer& services, General::ServiceStart start) override;

    // --- what can be played

    /// Its keys can be played until it is removed. The manager's own sounds come first, then the holders by age.
    void AddDictionary(std::shared_ptr<InterchangeableSoundConfigsHolder> configHolder);
    void RemoveDictionary(const std::shared_ptr<InterchangeableSoundConfigsHolder>& configHolder);
    /// Among the manager's own.
    void AddSound(const std::string& key, std::shared_ptr<SoundConfig> soundConfig, bool replaceIfExists);
    void AddSound(const std::string& key, std::shared_ptr<Engine::SoundClip> soundClip, int limit,
                  bool replaceIfExists);
    bool ContainsSound(const std::string& key) const { return soundConfigs.contains(key); }
    /// In any list; none when no list has it.
    std::shared_ptr<SoundConfig> FindConfig(const std::string& key) const;

    // --- playing

    /// Empty when there is no such sound.
    SoundHandle Play(const SoundToPlay& sound, Base::Vector3 position = {}, SoundCallback finishPlayCallback = {});
    /// From silence to this volume, in `duration` seconds.
    SoundHandle PlayWithFade(const SoundToPlay& sound, float targetVolume, float duration,
                             SoundCallback finishPlayCallback = {});
    /// What is there already under this key is played instead.
    SoundHandle AddSoundAndPlay(const std::string& key, const SoundToPlay& sound,
                                SoundCallback finishPlayCallback = {});

    /// Answers whether it was playing.
    bool Stop(const SoundHandle& sound);
    void StopAll();
    /// A paused sound waits with its fade. The callback comes only when the fade gets to its end.
    void StopWithFade(const SoundHandle& sound, float duration, std::function<void()> callbackSoundFinishFadeOut = {});

    // --- what is heard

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

    /// The player's switches. Both read as off while everything is blocked.
    bool IsSoundEnabled() const { return IsHeard(SoundType::Common); }
    bool IsMusicEnabled() const { return IsHeard(SoundType::Music); }
    void SetSoundEnabled(bool value) { SetEnabled(SoundType::Common, value); }
    void SetMusicEnabled(bool value) { SetEnabled(SoundType::Music, value); }
    void ToggleSoundAvailability(bool isEnabled) { SetSoundEnabled(isEnabled); }
    /// True silences what is playing now; false goes back to what the switches say.
    void SetMutedGlobally(bool value);
    /// Silences all that plays and will play. A ChangeSoundStateEvent does the same.
    void SetBlocked(bool isBlocked, const std::string& reason);

    std::size_t ActiveCount() const { return activeSounds.size(); }

private:
    struct ActiveSound {
        SoundHandle handle;
        std::string key;
        SoundCallback finishPlayCallback;
        std::shared_ptr<SoundConfig> config;
        bool isLeaving = false;           // at the next frame
        std::list<SoundFader> fades = {}; // the newest says how loud it is; each gets to its end
    };

    void RecordLimit(const std::string& key, SoundConfig& config);
    SoundHandle Start(const SoundToPlay& sound, Base::Vector3 position, SoundCallback finishPlayCallback,
                      std::function<void(AudioSourceWrapper&)> play);
    /// When `most` sounds, of all or of one key, play already, lets the newest go that may be stopped.
    void MakeRoom(int most, const std::string* key);
    ActiveSound* FindActive(const SoundHandle& sound);
    void Fade(const SoundHandle& sound, float targetVolume, float duration, std::function<void()> then);
    void RunFades(float seconds);
    void Run();
    void RemoveLeaving();

    bool IsHeard(SoundType type) const { return (type == SoundType::Music ? isMusicOn : isSoundOn) && !isBlocked; }
    void SetEnabled(SoundType type, bool value);

    const Engine::Ref<AudioSourceWrapper> prefab;
    const int maxSoundsCount;
    const bool silenceNoSoundExceptions;
    bool isSoundOn = false, isMusicOn = false, isBlocked = false;

    Base::OrderedMap<std::string, std::shared_ptr<SoundConfig>> soundConfigs;
    std::vector<std::shared_ptr<InterchangeableSoundConfigsHolder>> additionalDictionaries;
    std::map<std::string, int> soundLimits;

    General::PoolAnchors anchors{"Sounds", true};
    General::Pool sources{anchors};
    std::vector<ActiveSound> activeSounds; // in the order in which they were started
    Engine::OwnRoutine running;
    Base::Connections connections;
};

} // namespace Modules::Sound
