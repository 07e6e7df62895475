#pragma once

#include "app/economy/RewardEnroller.h"

#include <algorithm>

namespace Dodi {

/// Rewards of one kind become one.
inline void AddAlike(std::vector<RewardInfo>& all, std::span<const RewardInfo> more) {
    for (const RewardInfo& reward : more) {
        const auto alike = std::ranges::find_if(all, [&](auto& one) { return one.IsAlike(reward); });
        if (alike == all.end())
            all.push_back(reward);
        else
            alike->Amount += reward.Amount;
    }
}

} // namespace Dodi
