#pragma once

#include "tests/features/GameWithFeatures.h"

/// Player who begins on May 28th, 2026, and takes part in all events, or only in those of these configs.
struct PlayerOfEvents : GameWithFeatures {
    std::function<void()> onFrame = [] {}; // called every 0.05 seconds while the player goes through windows

    explicit PlayerOfEvents(std::vector<std::string> configs = {});

    bool IsAnythingShown() const;
    /// Takes all rewards and closes all windows.
    void GoThroughWindows();
    /// Looks at the results of races that are over, and starts the next ones.
    void ContinueRaces();
};
