#pragma once

#include "app/economy/Amounts.h"
#include "app/economy/RewardEnroller.h"

#include <algorithm>

namespace Dodi {

/// Adds rewards to a list. Rewards of the same kind are summed up, those with IsEventReward apart from the others.
inline void AddAlike(std::vector<RewardInfo>& rewards, std::span<const RewardInfo> newRewards) {
    for (const RewardInfo& reward : newRewards) {
        const auto alike = std::ranges::find_if(rewards, [&](auto& existing) {
            return existing.IsAlike(reward) && existing.IsEventReward == reward.IsEventReward;
        });
        if (alike == rewards.end())
            rewards.push_back(reward);
        else
            alike->Amount = AddLimited(alike->Amount, reward.Amount);
    }
}

/// Sums up rewards of the same kind. Each kind keeps the place of its last occurrence.
inline std::vector<RewardInfo> MergeRewards(std::span<const RewardInfo> rewards) {
    std::vector<RewardInfo> merged;
    for (const RewardInfo& reward : rewards) {
        const auto alike = std::ranges::find_if(merged, [&](auto& existing) { return existing.IsAlike(reward); });
        RewardInfo sum = reward;
        if (alike != merged.end()) {
            sum.Amount = AddLimited(sum.Amount, alike->Amount);
            merged.erase(alike);
        }
        merged.push_back(std::move(sum));
    }
    return merged;
}

} // namespace Dodi
