/*
 * Strikes pieces that bring other pieces onto the board, and checks how many arrive, where they
 * may go and when the source is used up. Most tests build a tiny board from text, hit a cell, let
 * the board settle and count cells by the type of object in them. Other tests use the editor's
 * tools, where placing or removing a piece also has to keep lines and goals correct.
 */
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/CannonChips.h"
#include "match3/rules/generators/ChineseShop.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "puzzle/editor/EditorValues.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Play;

namespace {

bool Strike(Player& player, CellPosition position, DamageType type = DamageType::Explosion, int value = 1) {
    return Hit(&player.At(position.X, position.Y), Damage(player.game, type, value));
}

// Counts cells, not objects: several objects of type T in one cell count as one.
template <class T>
int Count(Player& player) {
    return static_cast<int>(
        std::ranges::count_if(player.board.AllCells(), [](Cell& cell) { return cell.GetFirstObject<T>(); }));
}

int CountReds(Player& player) { return static_cast<int>(std::ranges::count(player.Rows(), 'r')); }

// The board starts with a single red chip, at (3, 1). Red isn't among the level's colours, so
// further reds are the cannon's.
Player CannonLevel(const std::string& goal) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal " + goal +
                                " red\ncolors yellow green blue\nc = cannon left\ny = chip yellow\ng = chip green\n"
                                "b = chip blue\nr = chip red\nboard\nygyb\ngybr\ncbgy\n"));
}

} // namespace

TEST(Generators, CannonShootsWhenItIsLoaded) {
    Player player = CannonLevel("20");
    const auto& cannon = *player.At(0, 0).GetFirstObject<ICannonChipsCellObject>();
    EXPECT_EQ(cannon.Direction(), Direction::Left);
    // Three hits raise the grade by only 2, so one of these kinds of damage doesn't load the
    // cannon. At grade 2 it doesn't shoot, and the count of reds stays at 1.
    Strike(player, {0, 0});
    Strike(player, {0, 0}, DamageType::Match);
    Strike(player, {0, 0}, DamageType::MatchSibling);
    EXPECT_EQ(cannon.Grade(), 2);
    player.Run(1000);
    EXPECT_EQ(CountReds(player), 1);

    // A damage of 5 lifts the grade from 2 just to 3, which is a full load. The shot then adds 3
    // reds to the first one and sets the grade back to 0.
    Strike(player, {0, 0}, DamageType::Explosion, 5);
    EXPECT_EQ(cannon.Grade(), 3);
    player.Run(2000);
    EXPECT_EQ(CountReds(player), 4);
    EXPECT_EQ(cannon.Grade(), 0);
    EXPECT_TRUE(player.stability.IsStable()) << "all pieces have to arrive before the board is stable";
}

TEST(Generators, CannonClosesWhenTheBoardHasEnough) {
    Player player = CannonLevel("1");
    // One red is wanted and one is already on the board, so the cannon is closed from the start
    // and refuses strikes.
    EXPECT_EQ(player.At(0, 0).GetFirstObject<ICannonChipsCellObject>()->Grade(), ICannonChipsCellObject::Closed);
    EXPECT_FALSE(Strike(player, {0, 0}));
}

TEST(Generators, CoinMakerShrinksWithEachExplosion) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 1 coinmaker\nm = coinmaker right 3\nboard\n****\nm...\n"));
    const auto& maker = *player.At(0, 0).GetFirstObject<IShrinkingLine>();
    EXPECT_FALSE(Strike(player, {2, 0}, DamageType::MatchSibling));
    // The maker fills x = 0 to 3. It shrinks from its far end, wherever it is struck, so one point
    // frees (3, 0) and makes (2, 0) its last cell.
    EXPECT_TRUE(Strike(player, {2, 0}));
    EXPECT_EQ(maker.GetLastSlaveObjectPosition(), CellPosition(2, 0));
    player.Settle();
    EXPECT_TRUE(player.At(3, 0).GetFirstObject<IChipCellObject>());
    // Two points more take away x = 2 and x = 1. With only its first cell left the line is dead,
    // and chips fill all 4 * 2 cells.
    Strike(player, {1, 0}, DamageType::Explosion, 2);
    EXPECT_TRUE(maker.IsDead());
    player.Settle();
    EXPECT_EQ(Count<IChipCellObject>(player), 8);
}

TEST(Generators, LinesAvoidSolidPiecesInTheEditor) {
    Player player(MakeLevel({"r...", "....", "...."}));
    CoinMakerCellObjectFeature feature;
    const auto tool = feature.GetEditorControls(player.game).at(0).CellActions;
    // The red chip at (0, 2) stands in the way of this line.
    EXPECT_FALSE(tool->Connect(player.At(0, 0), player.At(0, 2)));
    EXPECT_FALSE(tool->Connect(player.At(3, 1), player.At(3, 1))) << "a line needs more than one cell";
    // The cells are 3 columns but only 1 row apart. The longer distance sets the direction, so the
    // line stays in row 1 and ends at (0, 1).
    EXPECT_TRUE(tool->Connect(player.At(3, 1), player.At(0, 0)));
    EXPECT_EQ(player.At(3, 1).GetFirstObject<IShrinkingLine>()->GetLastSlaveObjectPosition(), CellPosition(0, 1));
    // Touching the line in the middle is enough to remove the whole of it.
    EXPECT_TRUE(tool->Decrement(player.At(1, 1)));
    EXPECT_FALSE(player.At(3, 1).GetFirstObject<IShrinkingLine>());
}

TEST(Generators, CandyMachineThrowsCandiesWhileThereIsRoom) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 candy\nm = candymachine\nboard\n****\n....\nm...\n....\n"
                                "....\n"));
    const auto& machine = *player.At(0, 2).GetFirstObject<ICandyMachineCellObject>();
    // One Damage object is used for both cells, which is how the machine knows them as the same
    // explosion. Separate calls of Strike() below count one by one.
    const Damage blast(player.game, DamageType::Explosion, 1);
    for (const CellPosition part : {CellPosition(0, 2), CellPosition(1, 3)}) Hit(&player.At(part.X, part.Y), blast);
    player.Settle();
    EXPECT_EQ(machine.DamageCount(), 1) << "one explosion counts once, on however many cells";
    EXPECT_EQ(Count<ICandyCellObject>(player), 2);
    EXPECT_EQ(Count<ICandyInstanceCellObject>(player), 0);
    // Of 20 cells the machine takes 4 and the candies 2.
    EXPECT_EQ(Count<IChipCellObject>(player), 14); // in all other cells

    auto& configuration = *player.board.GetComponent<ICandyMachineConfigurationBoardComponent>();
    const int count = configuration.SpawnCount();
    // No board of 20 cells has room for 99 candies, so the next strike stays pending. It is
    // carried out when the old count returns, without being repeated.
    configuration.ChangeData(std::make_shared<CandyMachineConfigurationBoardComponentData>(99));
    Strike(player, {1, 2});
    player.Run(100);
    EXPECT_EQ(machine.DamageCount(), 1) << "without room for candies, the machine has to wait";
    configuration.ChangeData(std::make_shared<CandyMachineConfigurationBoardComponentData>(count));
    player.Run(100);
    EXPECT_EQ(machine.DamageCount(), 2);

    for (int i = 0; i < 3; ++i) {
        Strike(player, {1, 2});
        player.Run(10);
    }
    player.Settle();
    EXPECT_TRUE(machine.IsDead());
    // Progress() counts down from 99. Falling candies may be collected on the way, so they are
    // added to those on the board: 5 hits with 2 candies each make 10.
    const int collected = 99 - player.objectives.ObjectivesToWin()[0]->Progress();
    EXPECT_EQ(Count<ICandyCellObject>(player) + collected, 10);
}

TEST(Generators, GoalFollowsTheCandyMachinesInTheEditor) {
    const auto level =
        ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nm = candymachine\nc = candy blue\nboard\nm..c\n....\n");
    Game game(MakeRules(), level, {.IsEditorMode = true});
    // Asks the board each time, because the editor can add or remove this goal.
    const auto goal = [&] {
        return game.Board()
            .GetComponent<ILevelObjectivesBoardComponent>()
            ->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(CandyCellObjectData::Name);
    };
    ASSERT_TRUE(goal());
    // The machine takes two rows and stands in the top one, so its upper half would be outside the
    // board. Only the blue candy counts.
    EXPECT_EQ(goal()->NumberToCollect, 1) << "a machine without room must not count for the goal";
    const auto control = CandyMachineConfigurationBoardComponentFeature().GetEditorControls(game).at(0);
    EXPECT_TRUE(control.CellActions->Increment(*game.Board().GetCell({1, 0})));
    EXPECT_EQ(goal()->NumberToCollect, 11); // 5 times 2 from the machine, and the one on the board
    const auto setting = control.GlobalActions->GetConfiguration(game);
    AbstractData::As<AbstractData::IntValue>(setting->GetField("SpawnCount"))->SetData(3);
    EXPECT_TRUE(control.GlobalActions->SetConfiguration(game, setting));
    EXPECT_EQ(goal()->NumberToCollect, 16); // 5 times 3, and one
    control.CellActions->Decrement(*game.Board().GetCell({1, 0}));
    game.Board().GetCell({3, 1})->GetFirstObject<ICandyCellObject>()->Release();
    EXPECT_FALSE(goal());
}

TEST(Generators, BreakingShopFillsTheTopOfTheBoard) {
    const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nr = chip red\nboard\n..rr\n....\n....\n....\n");
    auto& corner = level->GameData->BoardData->GetCellDataAt(0, 0).Objects;
    // The shop has to be in the data before the game is built from it. It holds 4 nuts, and the
    // two reds in the top row are not to give way to them.
    corner.push_back(std::make_shared<ChineseShopCellObjectData>(1, std::make_shared<NutCellObjectData>(1), 4));
    Player player(level);
    const int reds = CountReds(player);
    Strike(player, {1, 1});
    player.Settle();
    EXPECT_EQ(CountReds(player), reds) << "pieces of a goal must not be replaced";
    EXPECT_EQ(Count<Nut<NutCellObjectData>>(player), 4);
}

TEST(Generators, ShopKeepsChipsReservedForCandies) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 candy\nm = candymachine\ns = shop 1\nboard\n....\n....\n"
                                "m.s.\n"));
    Strike(player, {0, 0});
    // The shop is struck while the candies are still on their way. Both pick from few chips, so a
    // chip taken twice would leave fewer than 2 candies or 2 hives.
    player.Run(100);
    Strike(player, {2, 0});
    player.Settle();
    EXPECT_EQ(Count<ICandyCellObject>(player), 2);
    EXPECT_EQ(Count<IBeeHiveCellObject>(player), 2);
}
