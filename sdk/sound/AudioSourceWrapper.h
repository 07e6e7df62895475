#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundConfig.h"

#include <set>

namespace Modules::Sound {

/// One sound that plays. Whoever has started it may pause, mute and change it, and does so with a reason of his own, so
/// that nobody undoes what another one wants. References to it test empty once the sound has ended.
class AudioSourceWrapper : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SoundSource>;

    void Describe(Base::Fields& f) override { f("source", source, {.child = "."}); }

    /// Takes over how the sound is played and gets the recording. `ready` is called when that is there, maybe at once;
    /// also when it cannot be had.
    void Initialize(SoundConfig& config, Base::Vector3 position, std::function<void()> ready);

    void Play();
    void Pause(const std::string& reason = {});
    void Unpause(const std::string& reason = {});
    void Mute(const std::string& reason = {});
    void Unmute(const std::string& reason = {});
    /// Stops it and forgets all that belonged to this sound.
    void ResetValues();

    /// It has played to its end, or there was nothing to play.
    bool IsDone() const { return isPlaying && !Source().IsPlaying(); }
    bool IsPlaying() const { return Source().IsPlaying(); }
    bool IsObjectActive() const { return Object().IsLive(); }
    float Time() const { return Source().Time(); }

    SoundType TypeOfSound() const { return typeOfSound; }
    void SetTypeOfSound(SoundType value) { typeOfSound = value; }
    bool CanBeStoppedAutomatically() const { return canBeStoppedAutomatically; }
    void SetCanBeStoppedAutomatically(bool value) { canBeStoppedAutomatically = value; }
    /// Whatever the reasons say.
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
    Engine::AssetLink<Engine::SoundClip> reference; // a load of its own: others may play the same
    SoundType typeOfSound = SoundType::Common;
    bool canBeStoppedAutomatically = true;
    bool isPlaying = false; // as far as others want it to
    std::set<std::string> mutedReasons, pausedReasons;
};

} // namespace Modules::Sound
