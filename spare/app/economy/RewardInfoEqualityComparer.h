#pragma once

#include "app/economy/RewardEnroller.h"

namespace Dodi {

/// For sets and maps with rewards as keys: `std::unordered_set<RewardInfo, Comparer, Comparer>`. Those that are alike
/// are one, whatever their amounts.
struct RewardInfoEqualityComparer {
    bool operator()(const RewardInfo& a, const RewardInfo& b) const { return a.IsAlike(b); }
    std::size_t operator()(const RewardInfo& reward) const {
        const std::hash<std::string> hash;
        return (hash(reward.Type) * 397) ^ hash(reward.Subtype);
    }
};

} // namespace Dodi
