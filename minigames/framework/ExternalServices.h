#pragma once

#include "base/DateTime.h"
#include "base/Function.h"
#include "base/Text.h"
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

/// For events that nobody counts.
void LogEvent(const std::string& name, const EventData& data);

/// What a craft minigame needs from the game around it.
struct ExternalServices {
    /// Where events for analytics go.
    std::function<void(const std::string& name, const EventData& data)> SendEvent = LogEvent;
    /// None: it is silent.
    Modules::Sound::SoundManager* SoundManager = nullptr;
    /// The player's switches; none: he cannot change them here.
    Dodi::SettingsManager* Settings = nullptr;

    /// Whether the cover that leads to a craft still lies over it.
    std::function<bool()> IsCovered = [] { return false; };

    /// What the events say of the launch.
    std::string LocaionId = "UNKNOWN LOCATION";
    int ShowCount = 0, EventLocation = 0;

    /// In a loop, for who has not switched it off.
    Modules::Sound::SoundHandle PlayMusic(std::string_view sound) const;
    /// "minigames/Undo" of the content. What is not there is silent.
    Modules::Sound::SoundHandle Play(std::string_view sound, bool loops = false, float pitch = 1) const;
    /// One that is heard again and again sounds a little different each time.
    void PlayVaried(std::string_view sound) const;
    /// For the things of a row: each has its own note.
    void PlayNth(std::string_view sound, int index) const;
    /// Or a sound, where a list has one for it.
    void PlayNth(const std::vector<std::string>& sounds, int index) const;
    void Stop(Modules::Sound::SoundHandle& sound) const;
    /// One that goes on later where it was.
    void Pause(const Modules::Sound::SoundHandle& sound, bool isPaused) const;
};

/// What a term says; the same when it is none.
std::string TextOf(const std::string& term);
/// Fills the places of a translation in their order, whatever they are called: "Fewer than {COUNT} balls". Without
/// values it stays as it is.
std::string ChectPastingValues(std::string text, std::initializer_list<Base::TextArgument> values);

/// Sends the events of one run, with what they have in common.
class MinigameAnalyticsHelper {
public:
    MinigameAnalyticsHelper(std::string minigameId, const ExternalServices& services);

    /// The player went on, or back, from one step to another.
    void OnSceneChanged(const std::string& stateFrom, const std::string& stateTo);
    void OnMinigameFinished(bool targetsCompleted, bool isCompleted);
    /// An event of the minigame's own.
    void SendEvent(const std::string& id, EventData data = {}) const;

    void OnUserClick() { ++totalClicks; }
    void OnUserUndo() { ++undoClicks; }
    /// Both are counted anew.
    void ResetCounting() { totalClicks = undoClicks = 0; }
    /// Also while the game was away.
    std::int64_t TimeFromStartMS() const;

private:
    EventData Begin() const;

    const std::string minigameId;
    const ExternalServices& services;
    const Base::DateTime startedAt;
    int totalClicks = 0, undoClicks = 0;
};

} // namespace QuonMinigames
