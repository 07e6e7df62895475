#pragma once

#include "app/economy/Amounts.h"
#include "app/economy/RewardEnroller.h"

#include <algorithm>

namespace Dodi {

/// Adds rewards to a list. Rewards of the same kind are summed up, those with IsEventReward apart from the others.
inline void AddAlike(std::vector<RewardInfo>& all, std::span<const RewardInfo> more) {
    for (const RewardInfo& reward : more) {
        const auto alike = std::ranges::find_if(
            all, [&](auto& one) { return one.IsAlike(reward) && one.IsEventReward == reward.IsEventReward; });
        if (alike == all.end())
            all.push_back(reward);
        else
            alike->Amount = Sum(alike->Amount, reward.Amount);
    }
}

/// Sums up rewards of the same kind. Each kind keeps the place of its last occurrence.
inline std::vector<RewardInfo> MergeRewards(std::span<const RewardInfo> all) {
    std::vector<RewardInfo> merged;
    for (const RewardInfo& reward : all) {
        const auto alike = std::ranges::find_if(merged, [&](auto& one) { return one.IsAlike(reward); });
        RewardInfo sum = reward;
        if (alike != merged.end()) {
            sum.Amount = Sum(sum.Amount, alike->Amount);
            merged.erase(alike);
        }
        merged.push_back(std::move(sum));
    }
    return merged;
}

} // namespace Dodi
