#pragma once

#include "engine/sound/SoundSource.h"
#include "sdk/singletons/AssetSingleton.h"
#include "sdk/sound/SoundFader.h"
#include "spare/sdk/pools/ObjectPoolController.h"
#include "spare/sdk/sound/obsolete/FeskSoundManager.h"

#include <limits>
#include <map>
#include <set>

namespace Modules::Sound::Obsolete {

class SoundsManager;
struct SoundItem;
struct SoundSubItem;

/// How a sound is heard.
struct SoundParameters {
    bool mute = false, loop = false;
    std::int32_t priority = 128;
    float volume = 1, masterVolume = 1; // its own, and what the manager makes of it
    float pitch = 1, pan = 0, spatialBlend = 0, spread = 0, minDistance = 1, maxDistance = 500;
    bool overrideZAxis = false; // for the phone's player: its depth is this
    float zAxisPosition = 0;

    bool operator==(const SoundParameters&) const = default;
    void Describe(Base::Fields& f) {
        FIELDS(f, mute, loop, priority, volume, masterVolume, pitch, pan, spatialBlend, spread);
        FIELDS(f, minDistance, maxDistance, overrideZAxis, zAxisPosition);
    }
};

/// Plays one variant of a sound of the SoundsManager, and goes back to its pool when that has ended. The kinds below
/// say by what means.
class SoundObject : public General::HelperClasses::RegisteredComponent {
public:
    /// Of this object alone, for who wants to end it or to go on after it.
    float PlayingDuration = 0, StartPlayingTime = 0;
    std::function<void()> Callback;
    bool IsMusic = false;

    const SoundParameters& Parameters() const { return parameters; }
    void SetParameters(const SoundParameters& changed);
    /// All but whether it plays again and again.
    void CopyParameters(const SoundObject& source);
    /// As it was when it began: the manager's sounds may change meanwhile.
    const SoundSubItem* SubItem() const { return subItem.get(); }
    void SetSubItem(const SoundSubItem& value);
    /// The name of the sound.
    const std::string& SoundID() const { return soundID; }
    bool DoesBelongToCategory(std::string_view categoryName) const;

    /// Waits so many seconds of real time.
    virtual void Play(float delay, float fadeIn);
    /// It is silent for as long as anybody wants it to be.
    void Pause(bool pause, const std::string& pauseSource, float fadeTime);
    void Stop(float fadeOut);

    float TotalVolume() const { return parameters.volume * parameters.masterVolume * fader.Value(); }
    bool IsPlaying() const { return isPlaying && !isPaused; }
    bool IsPaused() const { return isPaused; }
    bool IsStillToCome() const { return isWaiting; }
    float PlayingTime() const { return playingTime; }

    void Describe(Base::Fields& f) override { parameters.Describe(f); }

protected:
    void Created() override;
    void Destroyed() override;
    void Disabled() override;
    void Update() override;
    void LateUpdate() override;

    virtual void ApplySubItem() {}
    virtual void ApplyParameters() {}
    virtual void ApplyPause() {}
    virtual void OnPlay() {}
    virtual void StopSound();
    virtual bool IsFinish() { return !isWaiting && !isPlaying && !isPaused; }
    void DestroyAudioObject();
    /// While its parent is being switched off, nothing may leave that.
    void DestroySoon();
    /// Whoever wants silence before it begins gets it.
    void BeginWaiting();

    bool isPlaying = true, isPaused = false, isDirty = false, isWaiting = false, isStopped = false;

private:
    void SetPaused(bool value);
    /// What the manager knows of the sound now, if it still does.
    const SoundItem* Item() const;

    SoundParameters parameters;
    std::shared_ptr<const SoundSubItem> subItem;
    std::string soundID;
    bool isInUse = false; // else it only says how others are heard
    bool hasScheduledNextItem = false;
    float playingTime = 0, totalPlayingTime = 0;
    std::set<std::string> pauseSources;
    SoundFader fader;
};

/// Only says how others are to be heard.
class SoundSettings final : public SoundObject {};

class SingleSoundObject : public SoundObject {
public:
    using Needs = Engine::Components<Engine::SoundSource>;

protected:
    void Update() override;
    void ApplySubItem() override;
    void ApplyParameters() override;
    void ApplyPause() override;
    void OnPlay() override { Source().Play(); }
    void StopSound() override;

    Engine::SoundSource& Source() const { return *Object().Get<Engine::SoundSource>(); }
};

/// Gets its recording from the buffer first.
class StreamingSoundObject final : public SingleSoundObject {
public:
    void Play(float delay, float fadeIn) override;

protected:
    void ApplySubItem() override {}
    bool IsFinish() override;
};

/// Is played by the phone.
class NativeSoundObject final : public SoundObject {
protected:
    void Created() override;
    void LateUpdate() override;
    void OnPlay() override;
    void ApplyPause() override { FeskSoundManager::Instance().PauseSound(uniqueID, isPaused); }
    void StopSound() override;

private:
    NativeSoundPlayer::Place Place() const;

    std::string uniqueID;
    Base::Vector3 lastPosition;
};

struct FeskSoundsSettings final : General::AssetSingleton<FeskSoundsSettings> {
    float maxBufferSize = 10, clipsSizeToUnload = 5; // megabytes
    float delayToUnloadClip = 0.5f;                  // seconds from one to the next
    void Describe(Base::Fields& f) override { FIELDS(f, maxBufferSize, clipsSizeToUnload, delayToUnloadClip); }
};

/// Keeps recordings that were played, until there are too many; those that are played again and again go first.
class StreamingAudioBuffer final : public Engine::Component {
public:
    using Clip = std::shared_ptr<Engine::SoundClip>;

    /// None when there is no such recording. The path is that of the project. Without a callback it is there later.
    void LoadClip(const std::string& clipName, const std::string& clipPath, std::function<void(Clip)> onFinish = {});
    void UnloadClip(const std::string& clipName, float seconds);
    void UnloadAssets();
    float BufferSize() const { return currentBufferSize; }

private:
    struct BufferItem {
        Clip clip;
        float memorySize;
        double lastLoadTime = std::numeric_limits<double>::max(); // when it was wanted again
    };
    std::map<std::string, BufferItem> cachedClips;
    std::map<std::string, std::vector<std::function<void(Clip)>>> loadingClips;
    float currentBufferSize = 0;
};

} // namespace Modules::Sound::Obsolete
