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

/// Playback settings of a sound.
struct SoundParameters {
    bool mute = false, loop = false;
    std::int32_t priority = 128;
    float volume = 1, masterVolume = 1; // masterVolume is set by the SoundsManager
    float pitch = 1, pan = 0, spatialBlend = 0, spread = 0, minDistance = 1, maxDistance = 500;
    bool overrideZAxis = false; // the phone's player gets zAxisPosition as z
    float zAxisPosition = 0;

    bool operator==(const SoundParameters&) const = default;
    void Describe(Base::Fields& f) {
        FIELDS(f, mute, loop, priority, volume, masterVolume, pitch, pan, spatialBlend, spread);
        FIELDS(f, minDistance, maxDistance, overrideZAxis, zAxisPosition);
    }
};

/// Plays one variant of a sound of the SoundsManager, and returns to its pool at the end. The derived classes differ in
/// how the sound is played.
class SoundObject : public General::HelperClasses::RegisteredComponent {
public:
    /// PlayingDuration ends the sound after so many seconds (0 = no limit). StartPlayingTime is the unscaled time of
    /// its start. Callback is called at its end, by streaming and native sounds only.
    float PlayingDuration = 0, StartPlayingTime = 0;
    std::function<void()> Callback;
    bool IsMusic = false;

    const SoundParameters& Parameters() const { return parameters; }
    void SetParameters(const SoundParameters& changed);
    /// Copies all parameters except `loop`.
    void CopyParameters(const SoundObject& source);
    /// Variant that is played. This is a copy, because the manager's lists may change meanwhile.
    const SoundSubItem* SubItem() const { return subItem.get(); }
    void SetSubItem(const SoundSubItem& value);
    /// Returns the name of the SoundItem.
    const std::string& SoundID() const { return soundID; }
    bool DoesBelongToCategory(std::string_view categoryName) const;

    /// Starts the sound after `delay` seconds of real time.
    virtual void Play(float delay, float fadeIn);
    /// Several sources can pause a sound. It continues when all of them have resumed it.
    void Pause(bool pause, const std::string& pauseSource, float fadeTime);
    void Stop(float fadeOut);
    /// FadeIn() and FadeOut() change the volume within `seconds`, from the present one if the sound is fading already.
    /// They have no effect on a sound that is paused or stopped.
    void FadeIn(float seconds) { Fade(0, 1, seconds); }
    void FadeOut(float seconds) { Fade(1, 0, seconds); }

    float TotalVolume() const { return parameters.volume * parameters.masterVolume * fader.Value(); }
    bool IsPlaying() const { return isPlaying && !isPaused; }
    bool IsPaused() const { return isPaused; }
    bool IsWaiting() const { return isWaiting; }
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
    /// Returns the object to its pool after the current call: while its parent is being deactivated, it can't be moved.
    void DestroySoon();
    /// Begins the time before the start. Pauses from now on delay the start.
    void BeginWaiting();

    bool isPlaying = true; // also true before Play(), so that the sound does not count as finished
    bool isPaused = false;
    bool isDirty = false;   // the parameters or the volume have changed in this frame
    bool isWaiting = false; // Play() was called, but the sound has not started yet
    bool isStopped = false; // Stop() was called; the sound may still fade out

private:
    void Fade(float start, float target, float seconds);
    void SetPaused(bool value);
    /// Returns the manager's present entry for this sound, or null.
    const SoundItem* Item() const;

    SoundParameters parameters;
    std::shared_ptr<const SoundSubItem> subItem;
    std::string soundID;
    bool isInUse = false;              // true from SetSubItem() until the object returns to its pool
    bool hasScheduledNextItem = false; // the next play has begun, see SoundItem::OverlapTime
    float playingTime = 0;             // seconds since the start, without pauses
    float totalPlayingTime = 0;        // the same, but not reset when the sound starts again
    std::set<std::string> pauseSources;
    SoundFader fader;
};

/// Only holds parameters that other sounds copy. It is never played.
class SoundSettings final : public SoundObject {};

/// Plays a loaded clip with an Engine::SoundSource.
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

/// Plays a clip that StreamingAudioBuffer loads from a file first.
class StreamingSoundObject final : public SingleSoundObject {
public:
    void Play(float delay, float fadeIn) override;

protected:
    void ApplySubItem() override {} // the clip is not loaded yet
    /// Also calls `Callback` if the sound has ended.
    bool IsFinish() override;
};

/// Lets the phone's own player play the sound.
class NativeSoundObject final : public SoundObject {
protected:
    void Created() override;
    void LateUpdate() override;
    void OnPlay() override;
    void ApplyPause() override { FeskSoundManager::Instance().PauseSound(uniqueID, isPaused); }
    void StopSound() override;

private:
    NativeSoundPlayer::Playback Playback() const;

    std::string uniqueID;
    Base::Vector3 lastPosition;
};

struct FeskSoundsSettings final : General::AssetSingleton<FeskSoundsSettings> {
    float maxBufferSize = 10, clipsSizeToUnload = 5; // megabytes
    float delayToUnloadClip = 0.5f;                  // seconds between two clips that are unloaded
    void Describe(Base::Fields& f) override { FIELDS(f, maxBufferSize, clipsSizeToUnload, delayToUnloadClip); }
};

/// Cache of clips that are loaded from files. Above its maximum size it unloads clips that are not playing; those that
/// were requested more than once go first.
class StreamingAudioBuffer final : public Engine::Component {
public:
    using Clip = std::shared_ptr<Engine::SoundClip>;

    /// Loads a clip, if it isn't cached, and passes it to `onFinish`; null if that fails. `clipPath` is a path of the
    /// project or of its StreamingAssets folder.
    void LoadClip(const std::string& clipName, const std::string& clipPath, std::function<void(Clip)> onFinish = {});
    void UnloadClip(const std::string& clipName, float seconds);
    void UnloadAssets();
    float BufferSize() const { return currentBufferSize; }

private:
    struct BufferItem {
        Clip clip;
        float memorySize;
        double lastLoadTime = std::numeric_limits<double>::max(); // last request after loading; max = none
    };
    std::map<std::string, BufferItem> cachedClips;
    std::map<std::string, std::vector<std::function<void(Clip)>>> loadingClips;
    float currentBufferSize = 0;
};

} // namespace Modules::Sound::Obsolete
