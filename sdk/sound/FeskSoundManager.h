#pragma once

#include "base/Signal.h"
#include "engine/sound/SoundSource.h"
#include "sdk/singletons/SingletonBehaviour.h"

#include <map>

namespace Modules::Sound {

/// The phone's own sound player, which plays files past the game's mixer. Where there is no phone, the engine's sources
/// do it.
class FeskSoundManager : public General::SingletonBehaviour<FeskSoundManager> {
public:
    static constexpr std::size_t SOURCE_AMOUNT = 28;

    struct Parameters {
        float volume = 1, pitch = 1;
        bool looped = false;
        Base::Vector3 position = {};
        float minDistance = 1, maxDistance = 500;
        bool isPlaced = false; // heard from its position, not the same everywhere
    };

    /// With the id of a sound that has played to its end.
    Base::Signal<const std::string&> OnStoppedSound;
    /// With what went wrong.
    Base::Signal<const std::string&> OnErrorSound;

    /// The caller chooses the id; a sound that plays under it ends.
    void PlaySound(const std::string& uid, const std::string& filePath, const Parameters& parameters);
    void UpdateSound(const std::string& uid, const Parameters& parameters);
    void StopSound(const std::string& uid);
    void PauseSound(const std::string& uid, bool pause);

protected:
    void Update() override;

private:
    struct Voice {
        Engine::Ref<Engine::SoundSource> source;
        bool isPaused = false;
    };
    void Fail(const std::string& error);

    std::map<std::string, Voice> voices;
};

/// Plays one sound file of the content at a time, past the game's sound manager.
class FeskIndependentSound {
public:
    /// The name of a file, with or without its extension.
    void PlaySound(const std::string& filePath);
    void StopSound();
};

} // namespace Modules::Sound
