/*
 * Checks two kinds of tokens: an element that collects itself for its goal after a delay, and
 * bonus coins that report how many of them are left. Both tests build the tokens with the game's
 * factory and attach them to cells of a tiny board, then run the clock or hit a cell.
 */
#include "match3/rules/objectives/Tokens.h"

#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

namespace Play {
namespace {

class LanternData : public CellObjectData<LanternData> {
public:
    static constexpr std::string_view Name = "TestLantern";
};

class LanternFeature : public AutoObjectiveCellObjectFeature<LanternFeature, LanternData> {};

TEST(AutoObjectiveTest, CountsAfterADelay) {
    auto rules = MakeRules();
    // Has to be set before the player is built from the rules.
    rules->Add<LanternFeature>().SpawnTime = DeltaTime(600);
    Player player(MakeLevel({"r"}, {std::make_shared<CollectNCellObjectsObjectiveData>(2, Group(LanternData()))}),
                  rules);
    const auto addLantern = [&]() -> ICellObject& {
        ICellObject* lantern = player.game.Factory().Build(LanternData());
        player.At(0, 0).Attach(*lantern);
        return *lantern;
    };
    const ICellObject& lantern = addLantern();
    // Until the 600 ms are over the lantern lives and keeps the board unstable.
    player.Run(590);
    EXPECT_FALSE(lantern.IsDead());
    EXPECT_FALSE(player.stability.IsStable());
    player.Run(10);
    EXPECT_TRUE(lantern.IsReleased());
    EXPECT_EQ(player.objectives.ObjectivesToWin()[0]->Progress(), 1);
    // A lantern released before its delay is over must not keep the board from coming to rest.
    addLantern().Release();
    player.Settle();
    EXPECT_TRUE(player.stability.IsStable());
}

TEST(BonusCoinTest, ReportsHowManyCoinsThereAre) {
    Player player({"rgr"});
    std::vector<BonusCoin*> coins;
    for (int x = 0; x < 3; ++x) {
        player.At(x, 0).FindTopObject()->Release();
        coins.push_back(static_cast<BonusCoin*>(player.game.Factory().Build(BonusLevelCoinCellObjectData())));
        player.At(x, 0).Attach(*coins.back());
    }
    int reportedCount = 0;
    // The first coin listens while the third is hit, so the count has to reach the other coins
    // too.
    const auto connection = coins[0]->ObjectsCountChanged.Subscribe([&](int count) { reportedCount = count; });
    Hit(&player.At(2, 0), Damage(player.game, DamageType::Match, 1));
    EXPECT_EQ(reportedCount, 0);
    Hit(&player.At(2, 0), Damage(player.game, DamageType::MatchSibling, 1));
    EXPECT_EQ(reportedCount, 2);
}

} // namespace
} // namespace Play
