#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Routine.h"

#include <optional>
#include <string>

namespace Engine {
class Button;
} // namespace Engine

namespace Dodi {

/// What has to be there before a touch takes the rewards: everything, the line that asks for it, or only the rewards.
enum class RewardsReady : std::uint8_t { WithAll, WithTheLine, WithTheRewards };
ENUM_NAMES(RewardsReady, WithAll, WithTheLine, WithTheRewards);

/// Counts touches anywhere in a RewardsWindow, from the moment when the player has seen what there is.
class RewardsTouches {
public:
    void Describe(Base::Fields& f);
    void Initialize();

    /// Forgets all calls of CountAfter().
    void Reset() { readyAt = 0; }
    /// Lets touches count only after so many seconds, when a part of the window will be visible. Does nothing if
    /// touches count without this part: see RewardsReady. Returns at once; BeginToCount() does the waiting.
    void CountAfter(float seconds, RewardsReady part = RewardsReady::WithAll);
    /// Ends when everything is there, and begins to count.
    Engine::Routine BeginToCount();
    /// Returns the touches since BeginToCount(). The reference follows further touches.
    const int& Count() const { return count; }

private:
    Engine::Ref<Engine::Button> continueButton;
    RewardsReady ready = RewardsReady::WithAll;
    std::optional<Engine::Haptic> takeHaptic; // when touches begin to count
    std::string readyLog;                     // message for the log at each BeginToCount()
    double readyAt = 0;                       // time of the clock from which on touches count
    int count = 0;
    Base::Connection clicks;
};

} // namespace Dodi
