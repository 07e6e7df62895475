#pragma once

#include "base/Function.h"
#include "sdk/sound/SoundManager.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Dodi {
class SettingsManager;
}

namespace QuonMinigames {

using EventData = std::vector<std::pair<std::string, std::string>>;

/// Only writes the name of the event to the log.
void LogEvent(const std::string& name, const EventData& data);

/// Services and data that a craft minigame needs from the game around it.
struct ExternalServices {
    /// Sends an event to analytics.
    std::function<void(const std::string& name, const EventData& data)> SendEvent = LogEvent;
    /// Null = no sound.
    Modules::Sound::SoundManager* SoundManager = nullptr;
    /// The player's switches for music, sound and vibration; null = the panel doesn't show them.
    Dodi::SettingsManager* Settings = nullptr;

    /// True while the cover between two states of the game still hides the craft.
    std::function<bool()> IsCovered = [] { return false; };

    /// Sent with the events about steps and the end of a craft.
    std::string LocaionId = "UNKNOWN LOCATION";
    int ShowCount = 0, EventLocation = 0;

    /// Plays music in a loop. The player can switch it off.
    Modules::Sound::SoundHandle PlayMusic(std::string_view sound) const;
    /// Plays a sound of the content, such as "minigames/Undo". Without such a sound there is silence.
    Modules::Sound::SoundHandle Play(std::string_view sound, bool loops = false, float pitch = 1) const;
    /// Plays a noise with a slightly different pitch each time, as it is heard again and again. A tone would be out of
    /// tune.
    void PlayVaried(std::string_view sound) const;
    /// Plays a sound with one of five pitches, so that neighbours in a row of objects sound different.
    void PlayNth(std::string_view sound, int index) const;
    /// Plays the sound with this index, if the list is long enough.
    void PlayNth(const std::vector<std::string>& sounds, int index) const;
    void Stop(Modules::Sound::SoundHandle& sound) const;
    /// Pauses a sound, or lets it go on where it was.
    void Pause(const Modules::Sound::SoundHandle& sound, bool isPaused) const;
};

} // namespace QuonMinigames
