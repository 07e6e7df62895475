#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"
#include "ui/rewards/PaidRewards.h"

namespace Dodi {

class RewardTarget;

/// When the window's own counter of coins comes.
enum class CoinsCounter : std::uint8_t {
    WhereNoneIs, // on the screen below
    AtOnce,
    WithCoins // when there are some among the rewards
};
ENUM_NAMES(CoinsCounter, WhereNoneIs, AtOnce, WithCoins);

/// Where rewards fly to: the places of the screen below, and counters of the window's own.
class RewardsCounters {
public:
    void Describe(Base::Fields& f);

    /// None of ours can be seen. The one below still shows as many coins.
    void Prepare(const PaidRewards& paid, int coinsBefore);
    /// Ours for coins comes, if this is its time.
    void Appear(CoinsCounter time) const;
    /// He has taken them.
    void BeginToCount() const;
    /// Null when the player doesn't see where it goes.
    RewardTarget* TargetOf(const RewardInfo& reward) const;
    /// Until ours are gone.
    Engine::Tween Hide(const PaidRewards& paid) const;

private:
    Engine::Ref<RewardTarget> hardCurrency, lives; // come where the screen below has no place for them
    CoinsCounter coinsCounter = CoinsCounter::WhereNoneIs;
    bool showsAllCoins = false; // there, until he takes them: then they are counted once more

    Engine::Ref<RewardTarget> coinsBelow; // the counter of the screen that we cover; may be missing
    int coinsAtStart = 0;                 // in our counter, when they fly there
};

} // namespace Dodi
