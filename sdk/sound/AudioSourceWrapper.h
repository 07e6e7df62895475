#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundConfig.h"

#include <set>

namespace Modules::Sound {

/// A sound that is playing. Can be paused and muted for several reasons at once: it goes on when all reasons have been
/// removed. References to it become empty when the sound has ended.
class AudioSourceWrapper : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SoundSource>;

    void Describe(Base::Fields& f) override { f("source", source, {.child = "."}); }

    /// Applies the settings of `config`, and loads the recording. `onReady` is called when that has ended, maybe at
    /// once, and also if it fails.
    void Initialize(SoundConfig& config, Base::Vector3 position, std::function<void()> onReady);

    void Play();
    void Pause(const std::string& reason = {});
    void Unpause(const std::string& reason = {});
    void Mute(const std::string& reason = {});
    void Unmute(const std::string& reason = {});
    /// Stops the sound, and removes its recording and all reasons.
    void ResetValues();

    /// True if the sound has ended, or there was nothing to play.
    bool IsDone() const { return isPlaying && !Source().IsPlaying(); }
    bool IsPlaying() const { return Source().IsPlaying(); }
    bool IsObjectActive() const { return Object().IsLive(); }
    float Time() const { return Source().Time(); }

    SoundType TypeOfSound() const { return typeOfSound; }
    void SetTypeOfSound(SoundType value) { typeOfSound = value; }
    bool CanBeStoppedAutomatically() const { return canBeStoppedAutomatically; }
    void SetCanBeStoppedAutomatically(bool value) { canBeStoppedAutomatically = value; }
    /// These two ignore the reasons.
    bool IsMuted() const { return Source().muted; }
    void SetMuted(bool value) { Source().muted = value; }
    float Volume() const { return Source().volume; }
    void SetVolume(float value) { Source().volume = value; }
    bool Loop() const { return Source().loop; }
    void SetLoop(bool value) { Source().loop = value; }

    Engine::SoundSource& Source() const { return *source; }

protected:
    void Destroyed() override { ResetValues(); }
    void Attached() override { source = Object().Get<Engine::SoundSource>(); }

private:
    Engine::Ref<Engine::SoundSource> source;
    Engine::AssetLink<Engine::SoundClip> reference; // own reference: other sounds may use the same recording
    SoundType typeOfSound = SoundType::Common;
    bool canBeStoppedAutomatically = true;
    /// False while paused or loading, but still true when the sound has ended. IsPlaying() asks the source instead.
    bool isPlaying = false;
    std::set<std::string> mutedReasons, pausedReasons;
};

} // namespace Modules::Sound
