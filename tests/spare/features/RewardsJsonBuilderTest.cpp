/*
 * Builds a list of rewards as JSON and parses it into RewardInfo, so the writer and the reader
 * must agree on names and numbers.
 */
#include "spare/features/apology/RewardsJsonBuilder.h"

#include <gtest/gtest.h>

using namespace Dodi;

TEST(RewardsJsonBuilder, ApologyRewardsCanReadItsOutput) {
    std::vector<RewardInfo> read;
    ASSERT_TRUE(Engine::FromJsonText(RewardsJsonBuilder().AddGold(50).AddLives(0).AddDart(2).ToJson(), read));
    ASSERT_EQ(read.size(), 2u) << "rewards with an amount of 0 are left out";
    // Joining the fields checks all three in one comparison.
    EXPECT_EQ(read[0].Type + read[0].Subtype + std::to_string(read[0].Amount), "CurrencyHard50");
    EXPECT_EQ(read[1].Type + read[1].Subtype + std::to_string(read[1].Amount), "IngameBoosterDart2");
}
