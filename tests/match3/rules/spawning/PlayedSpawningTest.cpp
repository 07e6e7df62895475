/*
 * Plays whole levels written as text and checks which pieces appear, in which colours, and how
 * limits and the state of play change that. Most tests build a started game, fetch components from
 * its board, change something and run ticks, because spawning, falling and issuing take many ticks
 * to finish. Where a test needs an exact state, it sets the progress of moves and goals directly
 * and does not play them out. Seeds are fixed, so that chance gives the same result on each run.
 */
#include "match3/rules/board/Chip.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/Coloring.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using testing::AnyOf, testing::Each, testing::ElementsAre;

// Goes on to StartGameplay after Start, so that the game is already in play when a test gets it.
struct PlayedGame : Game {
    explicit PlayedGame(std::string_view level, int seed = 3)
        : Game(GameLevelRules(), ReadLevelText(level), {.RandomSeed = seed}) {
        Start();
        Board().StartGameplay();
    }
    template <class T>
    T& Get() {
        return *Board().GetComponent<T>();
    }
    // The count must not be negative, because the loop ends only when it meets zero.
    void RunTicks(int ticks) {
        while (ticks--) Tick(DeltaTime(16));
    }
};

// Gives one letter for each chip in the order of the cells, and nothing for a cell without a chip.
// The colour's id picks the letter, so it has to be from 0 to 5; a chip without a colour becomes a
// question mark, which the tests would notice.
std::string ColorsIn(Game& game) {
    std::string colors;
    for (Cell& cell : game.Board().AllCells())
        if (const auto* chip = cell.GetFirstObject<IChipCellObject>())
            colors += chip->Color().IsColorless() ? '?' : "roygbv"[chip->Color().ColorId()];
    return colors;
}

TEST(ColoringTest, StartsWithAMoveAndWithoutAMatch) {
    // A single board could meet both rules by luck, above all with only three colours, so 30
    // different ones are tried.
    for (int seed = 0; seed < 30; ++seed) {
        PlayedGame game("colors red yellow blue\nboard\n****\n....\n....\n....", seed);
        const auto& match = game.Get<MatchBoardComponent>();
        EXPECT_FALSE(match.HasMatchOnBoard()) << "seed " << seed;
        EXPECT_FALSE(match.GetMoveHints(MatchHintHalt::Any).empty()) << "seed " << seed;
        EXPECT_THAT(ColorsIn(game), Each(AnyOf('r', 'y', 'b')));
    }
}

TEST(ColoringTest, FallsBackToACheckerboardAndColoursLaterPieces) {
    // Two colours on two cells give no move.
    PlayedGame game("colors yellow red\nboard\n.\n.");
    EXPECT_EQ(ColorsIn(game), "yr");
    // The new chip is built without a colour. It has to get one of the level's two colours on the
    // board, or else the last check finds a question mark.
    ICellObject* newChip = game.Factory().Build(ChipCellObjectData(Color()));
    game.Board().GetCell({0, 0})->GetFirstObject<IChipCellObject>()->Release();
    game.Board().GetCell({0, 0})->Attach(*newChip);
    EXPECT_THAT(ColorsIn(game), Each(AnyOf('r', 'y')));
}

TEST(ColoringTest, ReportsExistingPiecesToTheLimits) {
    auto level = ReadLevelText("board\n****\n....");
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    const auto red = std::make_shared<ChipCellObjectData>(ColorEnum::Red);
    configuration->DefaultPreset->Chances = {std::make_shared<EmitChanceData>(1, red)};
    // The first number limits all reds that ever appear, the second those on the board at one
    // time. Two rows of four cells hold 8 reds, so the second limit is met while the first, 99, is
    // far away.
    configuration->Limits = {std::make_shared<NObjectsEmitLimit>(
        std::make_shared<CellObjectGroupData>(std::vector<std::shared_ptr<ICellObjectData>>{red}), 99, 8)};
    level->GameData->BoardData->BoardComponents.push_back(configuration);
    Game game(GameLevelRules(), level, {.RandomSeed = 1});
    const auto& limits = *game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->LimitsApplicator();
    EXPECT_FALSE(limits.CheckEmitLimit(*red)); // eight are there
}

TEST(SpawnerTest, MakesThePiecesOfItsPresetInTurn) {
    const auto written = ReadLevelText(
        "moves 9\ngoal 99 red\ncycle drops = red, bomb, blue\nlimit 1 bomb\ns = spawner drops\nboard\ns\n.\n.");
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    // Writing the level out and reading it back shows that the cycle, the limit and the spawner's
    // link to its preset all survive saving.
    const auto level = DataSerializer(classes).Deserialize<LevelData>(DataSerializer::Serialize(written.get()));
    Game game(GameLevelRules(), level, {.RandomSeed = 1});
    game.Start();
    game.Board().StartGameplay();
    const auto& spawner = *game.Board().GetCell({0, 2})->GetFirstObject<SpawnerCellObject>();
    std::string made;
    const auto spawned = spawner.ObjectSpawned.Subscribe([&](const ICellObject& object) {
        const auto* chip = dynamic_cast<const IChipCellObject*>(&object);
        made += chip ? "roygbv"[chip->Color().ColorId()] : '*';
    });
    for (int i = 0; i < 2; ++i) {
        // Empties the board except for the spawner, so that it has to fill three cells in each
        // round. A cell must hold some object here, since the result of the search is used without
        // a check for null.
        for (Cell& cell : game.Board().AllCells())
            if (ICellObject* piece = cell.FindTopObject(); piece != &spawner) piece->Release();
        for (int tick = 0; tick < 60; ++tick) game.Tick(DeltaTime(16));
    }
    // The cycle gives red, bomb and blue in the first round. In the second it gives red, passes
    // over the bomb and goes on with blue and red. The first bomb has left the board by then, so
    // the limit counts pieces that are gone too.
    EXPECT_EQ(made, "r*brbr") << "the second bomb is not allowed";
    EXPECT_EQ(spawner.LikelyObjects().size(), 2u) << "the preview has to show the colours";
}

TEST(ColorProviderTest, AdvancesWithEachMove) {
    PlayedGame game("moves 9\ngoal 99 red\ncolors red yellow blue\nboard\n*****\n.....\n.....\n.....");
    std::vector<Color> balls;
    const auto changed =
        game.Get<IGlobalColorBoardComponent>().ColorChange.Subscribe([&](const EntityTypeId& kind, Color color) {
            if (kind.Id == "ColorBall") balls.push_back(color);
        });
    SeededPlayer player(game, 1);
    const auto& moves = *game.Get<ILevelObjectivesBoardComponent>().UserActionObjective();
    // Going from 9 moves to 4 takes five moves, hence five changes of colour. The cap on ticks
    // turns a player who is stuck into a failed check and not an endless loop.
    for (int tick = 0; tick < 20'000 && moves.Progress() > 4; ++tick) {
        if (auto command = player.Decide()) game.Action(command);
        game.Tick(DeltaTime(16));
    }
    // The lines below read up to index 3, so the test has to stop here if there are fewer.
    ASSERT_EQ(balls.size(), 5u);
    // Three colours take turns, so the fourth change comes back to the first colour.
    EXPECT_EQ(balls[3], balls[0]);
    EXPECT_EQ(game.Get<IGlobalColorBoardComponent>().GetNext(balls[1]), balls[2]);
    // Violet is not among the level's colours, so no colour follows it.
    EXPECT_TRUE(game.Get<IGlobalColorBoardComponent>().GetNext(ColorEnum::Violet).IsColorless());
    EXPECT_NE(balls[1], balls[0]);
    EXPECT_NE(balls[2], balls[1]);
}

TEST(AutoBalanceTest, IsHarderAfterAWin) {
    PlayedGame game("moves 9\ngoal 9 red\nboard\n****\n....");
    const auto& balance = game.Get<IAutoBalanceBoardComponent>();
    game.RunTicks(10);
    EXPECT_EQ(balance.CurrentBalance(), 0);
    game.Get<IGameStateBoardComponent>().ForceWin();
    // A balance below zero makes the game harder, one above zero helps the player.
    EXPECT_EQ(balance.CurrentBalance(), -1);
}

TEST(AutoBalanceTest, ComparesMovesWithGoals) {
    PlayedGame game("moves 20\ngoal 10 red\nboard\n****\n....");
    auto& balance = game.Get<IAutoBalanceBoardComponent>();
    auto& objectives = game.Get<ILevelObjectivesBoardComponent>();
    ILevelObjective &moves = *objectives.UserActionObjective(), &goal = *objectives.ObjectivesToWin()[0];
    // Takes the moves one at a time, as play would.
    const auto spend = [&](int count) {
        while (count--) moves.SetProgressExternal(moves.Progress() - 1, false);
    };
    const auto balanceWith = [&](int goalsLeft) {
        goal.SetProgressExternal(goalsLeft, false);
        balance.SetLevelAttempts(3); // updates the balance
        return balance.CurrentBalance();
    };
    balance.IsEnabled = true;
    goal.SetProgressExternal(4, false);
    spend(2);
    EXPECT_EQ(balance.CurrentBalance(), 0) << "the balance changes only when the board rests";
    spend(1);
    EXPECT_EQ(balance.CurrentBalance(), -1) << "the balance has to change with the next move";
    spend(5);
    // The share of moves left is compared with the share of goals left. After 8 of 20 moves, 12 or
    // 60% remain: 4 of 10 goals is less and gives -1, 6 is equal and gives 0, 7 is more and gives
    // 1.
    EXPECT_EQ(balanceWith(4), -1);
    EXPECT_EQ(balanceWith(6), 0);
    EXPECT_EQ(balanceWith(7), 1);
    moves.SetProgressExternal(17, false); // of 25: the player has bought some
    // 17 of 25 moves is 68%, so 7 goals (70%) are still too many and 6 (60%) are few. Measured
    // against the first 20 moves it would be 85%, and 7 goals would give -1.
    EXPECT_EQ(balanceWith(7), 1);
    EXPECT_EQ(balanceWith(6), -1);
}

TEST(AutoBalanceTest, AffectsSpawners) {
    PlayedGame game("moves 20\ngoal 10 red\nboard\n****\n....");
    auto& balance = game.Get<IAutoBalanceBoardComponent>();
    ILevelObjective& goal = *game.Get<ILevelObjectivesBoardComponent>().ObjectivesToWin()[0];
    EmitChancePreset preset;
    for (const Color color : {ColorEnum::Red, ColorEnum::Blue, ColorEnum::Green})
        preset.Chances.push_back(std::make_shared<EmitChanceData>(100, std::make_shared<ChipCellObjectData>(color)));
    struct Drawn {
        int Reds = 0, Repeated = 0;
    };
    constexpr int Draws = 9000;
    const auto draw = [&](ICellObjectEmitIterator&& pieces) {
        Drawn drawn;
        // Starts without one of the three colours, so the first piece cannot count as repeated.
        Color previous;
        for (int i = 0; i < Draws; ++i) {
            const Color next = ColorOf(*pieces.GetNext());
            drawn.Reds += next == ColorEnum::Red;
            drawn.Repeated += next == previous;
            previous = next;
        }
        return drawn;
    };
    const auto drawWith = [&](int goalsLeft) {
        goal.SetProgressExternal(goalsLeft, false);
        balance.SetLevelAttempts(0); // updates the balance
        // The iterator is a temporary that lives until the end of this statement, which covers the
        // whole of the drawing. The move only lets the reference bind; nothing is moved out.
        return draw(std::move(*preset.GetEmitIterator(game, nullptr, nullptr)));
    };
    EXPECT_NEAR(drawWith(10).Reds, Draws / 3, 150);
    game.Get<ILevelObjectivesBoardComponent>().UserActionObjective()->SetProgressExternal(10, false);
    // Half of the moves but 9 of 10 goals are left. Red then weighs 120 against 100 and 100, so it
    // gets 120 of 320, or 3375 of 9000 draws. The margin keeps this apart from the 3000 above,
    // since 3225 is more than 3150.
    EXPECT_NEAR(drawWith(9).Reds, Draws * 3 / 8, 150)
        << "for a player who needs help, pieces of the goal have to weigh a fifth more";
    // With 1 of 10 goals left the game gets harder, and no colour may come twice in a row.
    EXPECT_EQ(drawWith(1).Repeated, 0);
    // The balance is still at its harder value, but an iterator made directly takes no notice of
    // it.
    const Drawn plain = draw(EmitChanceIterator(preset, game, nullptr, nullptr));
    EXPECT_NEAR(plain.Reds, Draws / 3, 150);
    EXPECT_NEAR(plain.Repeated, Draws / 3, 150);
}

TEST(IssuancePlacesTest, AvoidsSpecialPiecesAndGoals) {
    // Portals stand for the special pieces here.
    const auto find = [](std::string_view rows, const IssuancePlaces::Test& test = nullptr) {
        PlayedGame game("moves 9\ngoal 9 red\nr = chip red\ng = chip green\n! = chip green, portal in 1\n"
                        "board\n" +
                        std::string(rows));
        const auto place = IssuancePlaces({{EntityType::CellObject, "Portal"}}).Find(game, test);
        return place.Cell ? place.Cell->Position() : CellPosition::Invalid;
    };
    // Rows are written from the top while y counts from the bottom, so this is the green chip in
    // the last row, away from the portal and not a goal.
    EXPECT_EQ(find("r!g\nrgg\nrrg\n##g"), (CellPosition{2, 0}));
    // All other cells touch the portal here. A place is found all the same, even the portal's own
    // cell.
    EXPECT_EQ(find("r!g\nrgg"), (CellPosition{1, 1}));
    // A piece of the goal is taken when there is nothing else.
    EXPECT_EQ(find("r"), (CellPosition{0, 0}));
    EXPECT_EQ(find("rg", [](const IChipCellObject& chip) { return chip.Color() == ColorEnum::Red; }),
              (CellPosition{0, 0}));
    EXPECT_EQ(find("#"), CellPosition::Invalid);
}

TEST(IssuanceTest, GivesPiecesOneByOneOnAStableBoard) {
    PlayedGame game("board\n*****\n.....\n.....");
    auto& issuance = game.Get<ICellObjectIssuanceBoardComponent>();
    std::vector<Color> given;
    const auto spawned = issuance.CellObjectSpawnedObserver.Subscribe([&](const ICellObject& piece) {
        given.push_back(dynamic_cast<const IChipCellObject&>(piece).Color());
        EXPECT_TRUE(game.Get<IUserInputLockBoardComponent>().IsLocked());
    });
    issuance.PutIssuance({2, std::make_shared<ChipCellObjectData>(ColorEnum::Orange)});
    issuance.PutIssuance({1, std::make_shared<ChipCellObjectData>(ColorEnum::Violet)});
    game.RunTicks(2);
    EXPECT_TRUE(given.empty());
    game.RunTicks(600);
    // The number gives the order and not an amount: orange was put first with 2, yet it comes once
    // and after violet, which has 1.
    EXPECT_THAT(given, ElementsAre(Color(ColorEnum::Violet), Color(ColorEnum::Orange)));
}

} // namespace
} // namespace Puzzle::Match3
