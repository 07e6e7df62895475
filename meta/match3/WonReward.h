#pragma once

#include "app/economy/Currencies.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Dodi {

/// Reward for a level.
struct RewardToPay {
    int coins, stars;
};

/// Reward for the last victory, until the player sees it arrive. Its coins and stars are credited already.
class WonReward final {
public:
    explicit WonReward(const Currencies& currencies) : currencies(currencies) {}

    void Set(const RewardToPay& won) {
        reward = won;
        IsNewAtHome = true;
    }
    /// True until the player comes home, even if the merge board has shown the reward before.
    bool IsNewAtHome = false;

    bool HasPendingReward() const { return reward.has_value(); }
    /// Limited to what the player still has, since some may be spent already.
    int Coins() const { return reward ? std::min(reward->coins, currencies.GetHardCurrency()) : 0; }
    int Stars() const { return reward ? std::min(reward->stars, currencies.GetSoftCurrency()) : 0; }
    /// Returns the reward to the screen that shows it, and clears it.
    std::optional<RewardToPay> Take() {
        if (reward) reward = {Coins(), Stars()};
        return std::exchange(reward, {});
    }

private:
    const Currencies& currencies;
    std::optional<RewardToPay> reward;
};

} // namespace Dodi
