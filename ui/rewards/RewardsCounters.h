#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"
#include "ui/rewards/PaidRewards.h"

namespace Dodi {

class RewardTarget;

/// When the window's own counter of coins appears.
enum class CoinsCounter : std::uint8_t {
    WhereNoneIs, // if the screen below has none
    AtOnce,
    WithCoins // if there are coins among the rewards
};
ENUM_NAMES(CoinsCounter, WhereNoneIs, AtOnce, WithCoins);

/// Targets of rewards: the counters of the screen below, and the window's own.
class RewardsCounters {
public:
    void Describe(Base::Fields& f);

    /// Hides the window's own counters. The counter of the screen below goes on showing `coinsBefore`.
    void Prepare(const PaidRewards& paid, int coinsBefore);
    /// Shows the window's own counter of coins, if it appears at this time.
    void Appear(CoinsCounter time) const;
    /// Called when the player has taken the rewards.
    void BeginToCount() const;
    /// Returns null if the player can see no target for the reward.
    RewardTarget* TargetOf(const RewardInfo& reward) const;
    /// Hides the window's own counters.
    Engine::Tween Hide(const PaidRewards& paid) const;

private:
    Engine::Ref<RewardTarget> hardCurrency, lives; // appear if the screen below has no target for a reward
    CoinsCounter coinsCounter = CoinsCounter::WhereNoneIs;
    /// True: the window's counter includes the new coins until the player takes them, and then counts up from the old
    /// number.
    bool showsAllCoins = false;

    Engine::Ref<RewardTarget> coinsBelow; // the counter of the screen below; may be missing
    int coinsAtStart = 0;                 // in the window's own counter, before any arrive
};

} // namespace Dodi
