#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"
#include "ui/rewards/PaidRewards.h"

namespace Dodi {

class RewardTarget;

/// When the window's own counter of coins appears.
enum class CoinsCounterTime : std::uint8_t {
    IfNoneBelow, // when a reward needs it, because the screen below has none
    AtOnce,
    WithCoins // if there are coins among the rewards
};
ENUM_NAMES(CoinsCounterTime, IfNoneBelow, AtOnce, WithCoins);

/// Targets of rewards: the counters of the screen below, and the window's own.
class RewardsCounters {
public:
    void Describe(Base::Fields& f);

    /// Hides the window's own counters. The counter of the screen below goes on showing `coinsBefore`.
    void Prepare(const PaidRewards& paid, int coinsBefore);
    /// Shows the window's own counter of coins, if it appears at this time.
    void Appear(CoinsCounterTime time) const;
    /// Must be called when the player has taken the rewards. If the window's counter already includes the new coins,
    /// sets it back to the old number, so that it can count up.
    void RemoveNewCoins() const;
    /// Returns the counter to which the reward flies. If the screen below has none, shows the window's own. Returns
    /// null if that has none either.
    RewardTarget* FindOrShowTarget(const RewardInfo& reward) const;
    /// Hides the window's own counters.
    Engine::Tween Hide(const PaidRewards& paid) const;

private:
    Engine::Ref<RewardTarget> hardCurrency, lives; // appear if the screen below has no target for a reward
    CoinsCounterTime coinsCounter = CoinsCounterTime::IfNoneBelow;
    /// True: the window's counter includes the new coins until the player takes them, and then counts up from the old
    /// number.
    bool showsAllCoins = false;

    Engine::Ref<RewardTarget> coinsBelow; // the counter of the screen below; may be missing
    int coinsAtStart = 0;                 // in the window's own counter, before any arrive
};

} // namespace Dodi
