#include "features/apology/ApologyRewards.h"

#include "tests/features/GameWithFeatures.h"

using namespace Dodi;
using testing::Contains;

namespace {

struct ApologyRewards : GameWithFeatures {
    ApologyRewards() : GameWithFeatures({"ApologyRewardsFeatureConfig"}) {}

    void Apologize() {
        Save<ApologyRewardsSave>().Rewards = {RewardInfo::HardCurrency(300), {"Lives", "Infinity", 60}};
        ComeHome();
    }
};

TEST_F(ApologyRewards, AreHandedOverOnce) {
    const int coins = game->currencies.GetHardCurrency();
    Apologize();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    EXPECT_THAT(AcceptAll(), Contains("ApologyRewardsWindow"));
    ComeHome();
    AcceptAll();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
}

TEST_F(ApologyRewards, Pictures) {
    TakePictures({{"sorry", [this] { Apologize(); }}});
}

} // namespace
