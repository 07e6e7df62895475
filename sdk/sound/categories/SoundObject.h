#pragma once

#include "engine/sound/SoundSource.h"
#include "sdk/pools/RegisteredComponent.h"
#include "sdk/sound/SoundFader.h"
#include "sdk/sound/categories/SoundItem.h"

#include <limits>
#include <set>

namespace Modules::Sound {

/// Plays one variant of a sound item, from its delay to its fade-out, and then goes. Several may pause it; it goes on
/// when the last one has let it. The kinds differ in what makes the sound.
class SoundObject : public General::RegisteredComponent {
public:
    const SoundsCategory* category = nullptr;
    const SoundItem* item = nullptr;
    const SoundSubItem* subItem = nullptr;
    SoundSettings settings;
    bool loop = false;
    float volume = 1, pitch = 1, pan = 0;
    float playingDuration = 0; // above 0: ends when it has played so long, in seconds
    bool isMusic = false;
    std::function<void()> onStopCallback;

    /// The delay also passes while the game is frozen.
    virtual void Play(float delay, float fadeIn);
    void Pause(bool pause, const std::string& pauseSource, float fadeTime);
    void Stop(float fadeOut);

    const std::string& SoundID() const { return item->Name; }
    bool IsPlaying() const { return state.isPlaying && !state.isPaused; }
    bool IsPaused() const { return state.isPaused; }
    /// It may still be heard while it fades out.
    bool IsStopped() const { return state.isStopped; }
    float PlayingTime() const { return state.playingTime; }
    float TotalVolume() const;

protected:
    void Created() override;
    void Disabled() override;
    void Destroyed() override;
    void Update() override;
    void LateUpdate() override;

    virtual void OnPlay() = 0;
    virtual void OnPause(bool isPaused) = 0;
    virtual void OnStop() = 0;
    /// Takes over the parameters, every frame.
    virtual void Refresh() = 0;
    /// False when the sound has come to its end.
    virtual bool IsSounding() const = 0;

    void End();

private:
    struct State {
        bool isPlaying = true; // or about to
        bool hasBegun = false, isPaused = false, isStopped = false, scheduledNextItem = false;
        float delay = std::numeric_limits<float>::infinity(); // until Play()
        float fadeIn = 0, playingTime = 0;
        std::set<std::string> pauseSources;
        SoundFader fader;
    };
    void SetPaused(bool value);
    void StopSound();

    State state;
};

/// Plays a recording that is held in memory.
class SingleSoundObject : public SoundObject {
public:
    using Needs = Engine::Components<Engine::SoundSource>;

    void Describe(Base::Fields& f) override { f("source", source, {.child = "."}); }

protected:
    void Attached() override { source = Object().Get<Engine::SoundSource>(); }
    void OnPlay() override;
    void OnPause(bool isPaused) override;
    void OnStop() override;
    void Refresh() override;
    bool IsSounding() const override { return Source().IsPlaying(); }

    Engine::SoundSource& Source() const { return *source; }

private:
    Engine::Ref<Engine::SoundSource> source;
};

/// Gets its recording from a file first.
class StreamingSoundObject : public SingleSoundObject {
public:
    void Play(float delay, float fadeIn) override;

protected:
    void OnPlay() override;

private:
    std::shared_ptr<Engine::SoundClip> loaded;
};

/// Has the phone's own player do it.
class NativeSoundObject : public SoundObject {
protected:
    void OnPlay() override;
    void OnPause(bool isPaused) override;
    void OnStop() override;
    void Refresh() override;
    bool IsSounding() const override { return !uniqueID.empty(); }

private:
    std::string uniqueID;
};

} // namespace Modules::Sound
