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

/// From when on a touch takes them. What must be there for it?
enum class RewardsReady : std::uint8_t { WithAll, WithTheLine, WithTheRewards };
ENUM_NAMES(RewardsReady, WithAll, WithTheLine, WithTheRewards);

/// Touches anywhere in a window of rewards. They count as soon as the player has seen what there is.
class RewardsTouches {
public:
    void Describe(Base::Fields& f);
    void Initialize();

    void Forget() { allIsThere = 0; }
    /// This part is there after so many seconds; a touch may wait for it.
    void WaitFor(float seconds, RewardsReady part = RewardsReady::WithAll);
    /// Until all is there.
    Engine::Routine BeginToCount();
    /// Since then.
    const int& Count() const { return count; }

private:
    Engine::Ref<Engine::Button> continueButton;
    RewardsReady ready = RewardsReady::WithAll;
    std::optional<Engine::Haptic> takeHaptic; // when he may open the chest, and take them
    std::string readyLog;                     // written each time when a touch is awaited
    double allIsThere = 0;                    // by the clock
    int count = 0;
    Base::Connection clicks;
};

} // namespace Dodi
