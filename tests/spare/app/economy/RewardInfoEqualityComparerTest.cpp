/*
 * Uses the comparer as both hash and equality of a set, where two hard currency rewards of
 * different amounts collapse into one.
 */
#include "spare/app/economy/RewardInfoEqualityComparer.h"

#include <gtest/gtest.h>

#include <unordered_set>

using namespace Dodi;

TEST(RewardInfoEqualityComparer, DistinguishesTypes) {
    std::unordered_set<RewardInfo, RewardInfoEqualityComparer, RewardInfoEqualityComparer> kinds;
    for (const RewardInfo& reward : {RewardInfo::HardCurrency(5), RewardInfo::HardCurrency(7), RewardInfo::Steps(5)})
        kinds.insert(reward);
    EXPECT_EQ(kinds.size(), 2u);
}
