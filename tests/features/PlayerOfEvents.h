#pragma once

#include "tests/features/GameWithFeatures.h"

namespace Dodi {
class RaceController;
}

/// Somebody who plays from the 28th of May on, and takes part in what there is.
struct PlayerOfEvents : GameWithFeatures {
    std::function<void()> watch = [] {}; // what he goes through

    explicit PlayerOfEvents(std::optional<int> greetings);

    bool IsShownSomething() const;
    /// He takes what he can get, and closes the rest.
    void GoThroughWindows();
    /// He sees how his race has ended, and begins the next one.
    void LookAfter(Dodi::RaceController& races);
};
