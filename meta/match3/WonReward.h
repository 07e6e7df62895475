#pragma once

#include "app/economy/Currencies.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Dodi {

/// What a level has brought.
struct RewardToPay {
    int coins, stars;
};

/// What the last victory has brought, until the player sees it come. He has it already.
class WonReward final {
public:
    explicit WonReward(const Currencies& currencies) : currencies(currencies) {}

    void Set(const RewardToPay& won) {
        reward = won;
        IsNewAtHome = true;
    }
    /// He was not there since, though he may have seen it elsewhere.
    bool IsNewAtHome = false;

    bool IsToCome() const { return reward.has_value(); }
    /// Some may be spent already.
    int Coins() const { return reward ? std::min(reward->coins, currencies.GetHardCurrency()) : 0; }
    int Stars() const { return reward ? std::min(reward->stars, currencies.GetSoftCurrency()) : 0; }
    /// To be shown where he comes to. It is handed over once.
    std::optional<RewardToPay> Take() {
        if (reward) reward = {Coins(), Stars()};
        return std::exchange(reward, {});
    }

private:
    const Currencies& currencies;
    std::optional<RewardToPay> reward;
};

} // namespace Dodi
