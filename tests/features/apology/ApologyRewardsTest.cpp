/*
 * Sends apologies with rewards through the patcher, as a server would, and checks when and how
 * often they are paid. A patch is stored, then applied by the operation with its name, and
 * ComeHome lets the home screen show the window. Coins are compared with the amount before the
 * apology, while endless lives are followed until they land on their counter. One test uses the
 * patcher alone, with an operation that is added after its patches.
 */
#include "features/apology/ApologyRewards.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/home/Home.h"
#include "meta/screens/MetaScreen.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "widgets/Counter.h"

using namespace Dodi;
using testing::Contains;

namespace {

struct ApologyRewards : GameWithFeatures {
    ApologyRewards() : GameWithFeatures({"ApologyRewardsFeatureConfig"}) {}

    // Serves as the id of the next patch, so that no two apologies sent by Apologize share one.
    int apologies = 0;

    // Gold(50) gives [{"Type": "Currency", "Subtype": "Hard", "Amount": 50}].
    static std::string Gold(int amount) {
        return R"([{"Type": "Currency", "Subtype": "Hard", "Amount": )" + std::to_string(amount) + "}]";
    }
    /// Sends an apology with these rewards, as the server does.
    void Apologize(const std::string& rewards) {
        game->online.Patcher.StorePatches({{std::to_string(++apologies), "ApplyApology", {"Sorry!", rewards}}});
        game->online.Patcher.ApplyStoredPatches();
        ComeHome();
    }
    void Apologize() {
        // The lower-case "type" and the null are deliberate parts of the input: the 300 coins must
        // be paid in spite of them.
        Apologize(R"([{"type": "Currency", "Subtype": "Hard", "Amount": 300, "AdditionalInfo": null},
                      {"Type": "Lives", "Subtype": "Infinity", "Amount": 60}])");
    }
};

TEST_F(ApologyRewards, ArePaidOnce) {
    const int coins = game->currencies.GetHardCurrency();
    Apologize();
    // The coins are already there before the window is accepted; accepting it must not add them
    // again.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    EXPECT_THAT(AcceptAll(), Contains("ApologyRewardsWindow"));
    ComeHome();
    AcceptAll();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    // Broken rewards pay nothing and must not stand in the way of the next apology, which brings
    // the sum to 300 + 50.
    Apologize("[{");
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 300);
    Apologize(Gold(50));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 350);
}

TEST_F(ApologyRewards, LivesAreCountedWhenTheyLand) {
    Apologize(R"([{"Type": "Lives", "Subtype": "Infinity", "Amount": 60}])");
    ASSERT_TRUE(game->ui.FindActiveFrame("ApologyRewardsWindow"));
    // The lives are granted at once; it is only the counter on the home screen that has to wait
    // for them to land.
    ASSERT_TRUE(game->lives.IsInfinityLives());
    const MetaScreenStatisticsContainer& counter = HomeScreen(*game)->LivesCounter();
    bool hasLanded = false;
    const auto landing = counter.Icon().Get<RewardTarget>()->Landed.Subscribe([&](auto&) { hasLanded = true; });
    // The counter has no main text while lives are endless.
    const auto isEndless = [&] { return counter.MainText().empty(); };
    Play(2);
    TryTouch("Dim");
    // Small steps catch the moment of landing. The loop also ends when the window is gone, so a
    // missing landing fails the test and does not hang it.
    while (!hasLanded && game->ui.FindActiveFrame("ApologyRewardsWindow")) {
        EXPECT_FALSE(isEndless()) << "lives must not be counted before they land";
        Play(0.05);
    }
    EXPECT_TRUE(hasLanded);
    EXPECT_TRUE(isEndless());
    EXPECT_TRUE(game->ui.FindActiveFrame("ApologyRewardsWindow")) << "the window must still be disappearing";
}

TEST_F(ApologyRewards, NewOnesReplaceWaitingOnes) {
    const int coins = game->currencies.GetHardCurrency();
    // Both arrive in one batch, and only the later one counts: 7 coins are paid, not 57.
    game->online.Patcher.StorePatches(
        {{"a", "ApplyApology", {"Sorry!", Gold(50)}}, {"b", "ApplyApology", {"Again!", Gold(7)}}});
    game->online.Patcher.ApplyStoredPatches();
    ComeHome();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 7);
}

TEST_F(ApologyRewards, ArePaidWhenTheirFeatureIsReady) {
    auto& patcher = game->online.Patcher;
    // No operation is called "Later" yet, so these patches must be kept until one is added.
    patcher.StorePatches({{"1", "Later", {"one"}}, {"2", "Later", {"two"}}});
    patcher.ApplyStoredPatches(); // features are added only later during the start of the game
    std::string applied;
    for (int times = 0; times < 2; ++times)
        patcher.AddOperation("Later", [&](const std::vector<std::string>& args) { applied += args.at(0) + ' '; });
    EXPECT_EQ(applied, "one two ") << "each patch must be applied once, though its operation was added twice";
}

TEST_F(ApologyRewards, Pictures) {
    TakePictures({{"sorry", [this] { Apologize(); }}});
}

} // namespace
