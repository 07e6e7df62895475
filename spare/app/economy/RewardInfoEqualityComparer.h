#pragma once

#include "app/economy/RewardEnroller.h"

namespace Dodi {

/// Compares rewards without their amounts, for sets and maps: `std::unordered_set<RewardInfo, Comparer, Comparer>`.
struct RewardInfoEqualityComparer {
    bool operator()(const RewardInfo& a, const RewardInfo& b) const { return a.IsAlike(b); }
    std::size_t operator()(const RewardInfo& reward) const {
        const std::hash<std::string> hash;
        return (hash(reward.Type) * 397) ^ hash(reward.Subtype);
    }
};

} // namespace Dodi
