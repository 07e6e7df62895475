#pragma once

#include "base/DateTime.h"
#include "minigames/framework/ExternalServices.h"

namespace QuonMinigames {

/// Sends the analytics events of one run of a minigame, with the data that they have in common.
class MinigameAnalyticsHelper {
public:
    MinigameAnalyticsHelper(std::string minigameId, const ExternalServices& services);

    /// Called when the player has gone from one step to another, forwards or back. Resets the counters of clicks.
    void OnSceneChanged(const std::string& stateFrom, const std::string& stateTo);
    void OnMinigameFinished(bool targetsCompleted, bool isCompleted);
    /// Sends an event that only this minigame has.
    void SendEvent(const std::string& id, EventData data = {}) const;

    void OnUserClick() { ++totalClicks; }
    void OnUserUndo() { ++undoClicks; }
    /// Resets the counters of clicks and undos.
    void ResetCounting() { totalClicks = undoClicks = 0; }
    /// Milliseconds since the beginning of the run, including the time when the game was in the background.
    std::int64_t TimeFromStartMS() const;

private:
    EventData CommonData() const;

    const std::string minigameId;
    const ExternalServices& services;
    const Base::DateTime startedAt;
    int totalClicks = 0, undoClicks = 0;
};

} // namespace QuonMinigames
