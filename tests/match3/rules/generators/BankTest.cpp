/*
 * Checks a vault that opens when the pieces guarding it have given up their keys, and then pays
 * coins and wins the level. Most tests use one board with a vault, its three kinds of guards and a
 * seeker, and strike single cells through BankPlayer. Keys and coins need time on their way, so
 * the tests look at the state both before and after a longer run. The remaining tests cover the
 * payout in a small level, the editor's tools and fireballs that hit a fence.
 */
#include "match3/rules/generators/Bank.h"

#include "match3/rules/composition/Rules.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/tools/ObjectControls.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

#include <map>

using namespace Play;

namespace {

// The lowest row of the text is y = 0, so the vault stands at (0, 3), the defense at (3, 3), the
// fence at (6, 2) and the gate at (5, 1). The vault starts with a health of 3, and the gate is 3
// cells wide with a health of 21.
const std::string Level = "seeds 1\nmoves 9\ngoal 4 vault\ns = seeker\nv = vault 3 2 70\nd = vaultdefense 1\n"
                          "g = vaultgate 3 21\nf = vaultfence 2\nboard\n"
                          "........\n........\n........\n........\n........\nv..d....\ns.....f.\n.....g..\n........\n";

struct BankPlayer : Player {
    IBankCellObject& vault = *At(0, 3).GetFirstObject<IBankCellObject>();

    explicit BankPlayer(const std::string& level = Level) : Player(ReadLevelText(level)) {}

    // Each call makes a new Damage, so repeated strikes count separately. Source and target travel
    // in its custom data, from which a gate works out how much it loses.
    bool Strike(CellPosition cell, const IEntity* source = nullptr, const Cell* target = nullptr) {
        return Hit(&At(cell.X, cell.Y),
                   Damage(game, DamageType::Explosion, 1, game.Make<DefaultCustomData>(source, target)));
    }
};

} // namespace

TEST(Bank, OpensWithAllItsKeys) {
    BankPlayer player;
    // The vault also covers (1, 4), but takes no damage while it is locked.
    EXPECT_FALSE(player.Strike({1, 4}));
    player.Strike({4, 4});
    player.Run(100);
    EXPECT_FALSE(player.At(4, 4).GetFirstObject<IBankElement>()) << "the broken guard has to disappear";
    EXPECT_EQ(player.vault.KeyCount(), 1);
    // The gate loses one point per strike, so the 21st breaks it. The strikes land in its middle
    // cell, which counts like its first one.
    for (int i = 0; i < 21; ++i) player.Strike({6, 1});
    player.Run(100);
    EXPECT_EQ(player.vault.KeyCount(), 2);
    EXPECT_TRUE(player.vault.IsLock()) << "the vault has to stay locked until the key arrives";
    player.Run(2000);
    EXPECT_FALSE(player.vault.IsLock());
    EXPECT_TRUE(player.Strike({1, 4}));
    EXPECT_EQ(player.vault.Health(), 2);
}

TEST(Bank, LosesHealthDependingOnWhatHitsIt) {
    BankPlayer player;
    const auto& gate = *player.At(5, 1).GetFirstObject<IBankElement>();
    const ICellObject* seeker = player.At(0, 2).FindTopObject();
    player.Strike({5, 1}, seeker);
    EXPECT_EQ(gate.Health(), 20) << "an ordinary seeker has to cost only one of 21 points";
    // The cargo is never put on the board and serves only as the source of the damage. It costs 10
    // points, from 20 to 10, where the seeker cost one.
    auto* cargo = player.game.Factory().Build(ColorlessSeekerCargoRocketCellObjectData());
    player.Strike({5, 1}, cargo);
    EXPECT_EQ(gate.Health(), 10);
    player.Strike({5, 1}, cargo, &player.At(7, 1));
    EXPECT_TRUE(gate.IsDead()) << "cargo that lands in a cell of the gate has to damage it";
}

TEST(Bank, AcceptsASeekerInEachOfItsCells) {
    BankPlayer player;
    auto& targets = *player.board.GetComponent<ITargetsManagerBoardComponent>();
    // Keeps the board from coming to rest while the targets are worked out.
    player.stability.CreateLock(nullptr)->Lock();
    player.Run(310); // until the targets of seekers are known
    // Reservations apply to single cells: with (5, 1) taken, the gate must still offer (6, 1) to
    // another seeker.
    targets.ReserveCell({5, 1});
    EXPECT_THAT(
        targets.GetPrioritizedTargetsList(1000, {}, false),
        testing::AllOf(testing::Contains(CellPosition{6, 1}), testing::Not(testing::Contains(CellPosition{5, 1}))));
}

TEST(Bank, ReportsItsRemainingGoals) {
    BankPlayer player;
    const auto& report = *player.board.GetComponent<IBankGoalsBoardComponent>();
    player.Strike({3, 3});
    // Read without running the game, so the defense just broken is still listed, with 0 left of
    // its 1 point.
    const auto goals = report.GetBankGoals();
    ASSERT_EQ(goals.size(), 2u);
    EXPECT_EQ(goals[0].Health, 3);
    EXPECT_EQ(goals[1].Health, 0);
    EXPECT_EQ(goals[1].InitialHealth, 1);
}

/// A broken vault pays its coins and then wins the level, also with the last move and while other goals are open.
TEST(Bank, PaysOutAndWinsTheLevel) {
    // Keeps everything from the word "goal" on, so the goal of 99 reds is added to the one for the
    // vault. That goal stays open to the end, and the win has to come from the vault alone.
    BankPlayer player("seeds 1\nmoves 1\ngoal 99 red\n" + Level.substr(Level.find("goal")));
    // Two keys that die stand in for the broken guards, and the run afterwards lets them reach the
    // vault.
    for (int i = 0; i < 2; ++i) {
        auto* key = player.game.Factory().Build(BankKeyCellObjectData());
        player.At(7, 7).Attach(*key);
        key->Die();
    }
    player.Run(2000);
    int coins = 0, wins = 0;
    const auto pay = player.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
        if (const auto* coin = dynamic_cast<const ICoinCellObject*>(&object)) coins += coin->Cost();
    });
    const auto win = player.state.Win.Subscribe([&](auto) { ++wins; });
    // Tapping the seeker spends the last move. The vault then breaks with no moves left, which
    // must not lose the level before the coins are paid.
    player.Tap({0, 2});
    player.Run(50);
    EXPECT_EQ(player.MovesLeft(), 0);
    for (int i = 0; i < 3; ++i) player.Strike({0, 3});
    EXPECT_TRUE(player.vault.IsDead());
    player.Run(2000);
    EXPECT_EQ(wins, 0);
    player.Run(8000);
    EXPECT_EQ(coins, 70);
    EXPECT_EQ(wins, 1);
}

TEST(Bank, CoinsFallFromTheConfiguredNumberOfCells) {
    const auto settings = std::make_shared<RulesSettings>();
    // Four cells for 100 coins: three pay 100 / 3 = 33 each, the remaining 1 goes as an extra coin
    // to (1, 1), and the vault's own cell (0, 0) pays nothing.
    settings->BankCoinGroupCount = 4;
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 1 vault\nv = vault 1 0 100\n"
                                "board\n.....\n.....\n.....\n.....\nv....\n"),
                  ConstructRules(settings));
    std::map<std::pair<int, int>, std::vector<int>> coins;
    const auto pay = player.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
        const CellPosition position = object.Owner()->Position();
        if (const auto* coin = dynamic_cast<const ICoinCellObject*>(&object))
            coins[{position.X, position.Y}].push_back(coin->Cost());
    });
    std::vector<std::size_t> paidAtTheEnd;
    // Notes how many cells had paid at the moment of the win. The length of the list also shows
    // that the level is won only once.
    const auto win = player.state.Win.Subscribe([&](auto) { paidAtTheEnd.push_back(coins.size()); });
    Hit(&player.At(0, 0), Damage(player.game, DamageType::Explosion, 1));
    player.Run(1600);
    EXPECT_THAT(paidAtTheEnd, testing::ElementsAre(3u)) << "the cell without coins ends first, and wins the level";
    player.Run(4000);
    const decltype(coins) expected{{{1, 1}, {33, 1}}, {{1, 0}, {33}}, {{0, 1}, {33}}};
    EXPECT_EQ(coins, expected);
    EXPECT_EQ(paidAtTheEnd.size(), 1u);
}

TEST(Bank, IsSetUpInTheEditor) {
    BankPlayer player;
    const BankGateCellObjectFeature feature;
    const auto tools = feature.GetEditorControls(player.game);
    // Looks the gate up again on every call, so the checks don't rely on the same object surviving
    // a change of its settings.
    const auto data = [&] {
        return static_cast<const BankGateCellObjectData&>(
            player.At(5, 1).GetFirstObject<IBankElement>()->GetData());
    };
    const auto& tool = tools.at(0).CellActions;
    // Any cell of the gate will do: the settings are read at its last cell, (7, 1), and applied at
    // the middle one.
    const auto settings = tool->GetConfiguration({7, 1});
    AbstractData::As<AbstractData::IntValue>(AbstractData::As<AbstractData::StructValue>(settings)->GetField("Offset"))
        ->SetData(1);
    EXPECT_TRUE(tool->SetConfiguration(player.At(6, 1), settings));
    EXPECT_EQ(data().MaxHealth, 21);
    EXPECT_TRUE(FindCovering(player.At(7, 2), BankGateCellObjectData().EntityTypeId())) << "the gate has to grow";

    EXPECT_FALSE(tools.at(1).CellActions->SetConfiguration(player.At(6, 1), settings))
        << "the gate must not grow to five cells";
    EXPECT_EQ(data().SizeX, 3);
    EXPECT_FALSE(tool->GetConfiguration({7, 7}));
}

TEST(Bank, IsHitByTheFireballsOfDestroyedChips) {
    for (const std::string kind : {"bank", "bonus"}) {
        const std::string goal = kind == "bank" ? "9 red" : "red";
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal " + goal + "\nkind " + kind +
                                    "\nr = chip Red\n. = chip\nf = vaultfence 3\nboard\nf.\n..\nr.\n"));
        std::vector<FireballCollisionType> collisions;
        Base::Connections events;
        // A fireball can be watched only once it exists, so the subscription to its collision is
        // made when it is added to the board.
        events += player.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
            if (auto* fireball = dynamic_cast<IColorlessFireballCellObject*>(&object))
                events +=
                    fireball->Collision.Subscribe([&](FireballCollisionType type) { collisions.push_back(type); });
        });
        Hit(&player.At(0, 0), Damage(player.game, DamageType::Explosion, 1));
        player.Settle();
        // The first argument is a count: true gives one collision, false an empty list. In step
        // with it, the fence loses one of its 3 points or none.
        const std::vector<FireballCollisionType> expected(kind == "bank", FireballCollisionType::FenceBank);
        EXPECT_EQ(collisions, expected) << kind;
        EXPECT_EQ(player.At(0, 2)
                      .GetFirstObject<IBankFenceCellObject>()
                      ->GetComponent<IHealthCellObjectComponent>()
                      ->Health(),
                  kind == "bank" ? 2 : 3);
    }
}
