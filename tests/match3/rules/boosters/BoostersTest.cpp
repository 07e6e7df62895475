/*
 * Checks the boosters that a player can use during a level, before it or at its end. A test
 * selects a booster with a command, taps or swipes a cell, lets time pass, and then looks at hits,
 * moves and the events that the game sends. BoosterApplyEvent tells whether a use counted, and the
 * tests rely on it to tell a real strike from a wasted tap. Selecting and acting are separate
 * steps, mostly with a short Run between them so that the selection takes effect before the input
 * arrives.
 */
#include "match3/rules/blockers/IceAndChain.h"
#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/finish/SpawnInGameBoostersHelper.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/mechanisms/Drill.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "tests/match3/rules/pieces/Blasts.h"

#include <gtest/gtest.h>

using namespace Play;
using enum InGameBoosterType;

namespace {

/// Returns rules with all boosters, including those that the game doesn't use.
std::shared_ptr<GameRules> MakeBoosterRules() {
    auto rules = MakeRules();
    FeatureTable table(*rules);
    table.Add<GloveBoosterBoardComponentFeature>();
    table.Add<JackHammerBoosterBoardComponentFeature>();
    return rules;
}

// A player on a board that counts hits, which also records what the boosters report. Like the
// game's screen, it deselects a booster after it was applied, so a test must select again for each
// use. Applied is never cleared, so its size covers the whole test.
class BoosterPlayer : public BlastPlayer {
public:
    explicit BoosterPlayer(const std::string& rows) : BlastPlayer(rows, MakeBoosterRules()) {
        connections += game.EventBus().Subscribe<BoosterApplyEvent>([this](const BoosterApplyEvent& event) {
            Applied.push_back(event);
            Select({}); // puts the booster down, as the screen does
        });
        connections += game.EventBus().Subscribe<BoosterSelectedEvent>(
            [this](const BoosterSelectedEvent& event) { Selected = event; });
    }

    // An empty choice deselects the current booster.
    void Select(BoosterChoice booster) { game.Action(std::make_shared<SelectBoosterCommand>(booster)); }

    IInGameBoostersBoardComponent& Boosters = *board.GetComponent<IInGameBoostersBoardComponent>();
    std::vector<BoosterApplyEvent> Applied;
    BoosterChoice Selected;

private:
    // Declared last and so destroyed first: the handlers are disconnected before the members that
    // they write to are gone.
    Base::Connections connections;
};

/// Uses a booster several times on the same cell. Returns how often it was used up.
int CountUses(Player& player, InGameBoosterType booster, CellPosition cell, int taps = 1) {
    // Counts successful uses only, as a refused use also sends the event, with IsSuccessful false,
    // and adds 0.
    int uses = 0;
    const Base::Connection applied = player.game.EventBus().Subscribe<BoosterApplyEvent>(
        [&](const BoosterApplyEvent& event) { uses += event.IsSuccessful; });
    for (int i = 0; i < taps; ++i) {
        // Selects before each tap and deselects after it, so that no tap depends on what the one
        // before has left selected.
        player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{booster}));
        player.Run(10);
        player.Tap(cell);
        player.Settle();
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Run(10);
    }
    return uses;
}

} // namespace

TEST(Boosters, HitTheTappedCellOrItsLines) {
    // The pictures show the hits on each cell, top row first, after a tap on (1, 1). Aoe covers
    // the whole row and column, not just the nearest cells: x = 3 is two cells away and is hit as
    // well. The crossing cell still gets only one hit.
    struct {
        InGameBoosterType type;
        const char* hits;
    } const strikes[] = {{Single, "0000\n0100\n0000\n"},
                         {Aoe, "0100\n1111\n0100\n"},
                         {Horizontal, "0000\n1111\n0000\n"},
                         {Vertical, "0100\n0100\n0100\n"}};
    for (auto& strike : strikes) {
        SCOPED_TRACE(static_cast<int>(strike.type));
        BoosterPlayer player("....\n....\n....\n");
        player.Select({strike.type});
        player.Run(10);
        player.Tap({1, 1});
        player.Run(20);
        // The board must count as unstable soon after the tap, so that Settle waits for the strike
        // instead of returning before it.
        EXPECT_FALSE(player.stability.IsStable());
        player.Settle();
        EXPECT_EQ(player.Hits(), strike.hits);
        EXPECT_EQ(player.MovesLeft(), 9);
        ASSERT_EQ(player.Applied.size(), 1u);
        EXPECT_TRUE(player.Applied[0].IsSuccessful);
        EXPECT_EQ(player.Applied[0].GameBoosterType, strike.type);
        // Ordinary moves are possible again, because BoosterPlayer has put the booster down when
        // it was applied.
        EXPECT_TRUE(player.selection.SelectionActivity());
    }
}

TEST(Boosters, BlockOrdinaryMovesUntilDeselected) {
    BoosterPlayer player("r...\n....\n");
    player.Select({Single});
    player.Run(20);
    EXPECT_EQ(player.Selected.Type, Single);
    EXPECT_FALSE(player.selection.SelectionActivity());

    // A tap beside the board cancels the selection and gives the moves back to the player, without
    // a use.
    player.Tap({9, 9}); // outside of the board
    player.Run(20);
    EXPECT_EQ(player.Selected, BoosterChoice());
    EXPECT_TRUE(player.selection.SelectionActivity());

    const auto lock = std::make_shared<ReleasableLock>();
    // Locks a position for boosters only through this component. The tap on it must leave the hit
    // counts at 0 until the lock is released.
    player.Boosters.AddLockCellPosition({1, 0}, lock);
    player.Select({Single});
    player.Tap({1, 0}); // no strike here, either: the cell is locked
    player.Settle();
    // The blank stands for the cell with the red piece, which shows no hit count.
    EXPECT_EQ(player.Hits(), " 000\n0000\n");
    lock->Release();

    // Makes just one use free. The first of the two strikes is marked as such and the second
    // isn't, though both hit the cell.
    player.Boosters.SetInfinityBooster({Single});
    for (int use = 0; use < 2; ++use) {
        player.Select({Single});
        player.Run(10);
        player.Tap({1, 0});
        player.Settle();
    }
    // Two events for two strikes also prove that the earlier taps, beside the board and on the
    // locked cell, applied nothing.
    ASSERT_EQ(player.Applied.size(), 2u);
    EXPECT_TRUE(player.Applied[0].IsInfinity);
    EXPECT_FALSE(player.Applied[1].IsInfinity);
    EXPECT_EQ(player.Hits(), " 000\n0200\n");
}

TEST(Boosters, EndWhenTheScreenReportsIt) {
    BoosterPlayer player("....\n....\n....\n");
    player.Select({Vertical});
    player.Run(10);
    player.Tap({1, 1});
    // By now the whole column has been hit, but the bullet still sits in the top cell, y = 2, and
    // keeps the board unstable.
    player.Run(900);
    EXPECT_EQ(player.Hits(), "0100\n0100\n0100\n");
    const auto* bullet = player.At(1, 2).GetFirstObject<IBoosterBulletCellObject>();
    ASSERT_TRUE(bullet);
    EXPECT_FALSE(player.stability.IsStable());
    // The bullet's id tells the game which booster has ended. Without this command, the bullet
    // would go on holding the board.
    player.game.Action(std::make_shared<EndVerticalBoosterCommand>(bullet->Id()));
    player.Run(200);
    EXPECT_TRUE(player.stability.IsStable());
}

TEST(Boosters, AreTimedFromTheTap) {
    BoosterPlayer player("....\n....\n");
    std::vector<BoosterChoice> used;
    const Base::Connection activated =
        player.Boosters.BoosterActivated.Subscribe([&](BoosterChoice booster) { used.push_back(booster); });
    player.Select({Single});
    player.Run(10);
    player.Tap({1, 0});
    // The first 10 ms take in the tap. After another 330 ms, both delays are still a few
    // milliseconds short, so nothing has been hit. The next step reaches 340 ms and passes both.
    player.Run(10 + 330);
    EXPECT_EQ(player.Hits(), "0000\n0000\n");
    player.Run(10); // DamageDelay (333 ms) and ActivationTime (334 ms) are over
    EXPECT_EQ(player.Hits(), "0000\n0100\n");
    EXPECT_EQ(player.Applied.size(), 1u);
    EXPECT_EQ(used, std::vector{BoosterChoice{Single}});
    player.game.Action(std::make_shared<SelectBoosterCommand>());
    player.Settle();
    player.Select({Horizontal});
    player.Run(10);
    player.Tap({1, 0});
    player.Run(10);
    // A line booster reports an empty choice within 10 ms of the tap, while the hammer above was
    // still the last one reported after 350 ms.
    EXPECT_EQ(used.back(), BoosterChoice())
        << "a booster that hits a line must not stay active after its bullet has left";
}

TEST(Boosters, CrossTheWholeBoardForRemainingMoves) {
    BoosterPlayer player("....\n....\n....\n");
    auto& sequence = *player.board.GetComponent<ILevelFinishSequenceBoardComponent>();
    SpawnInGameBoostersHelper spawner(player.game, 300, 650);
    // The sequence passes on the spawner's events, so it has to follow the spawner before Start.
    sequence.Follow(spawner);
    std::vector<int> movesLeft;
    int crossed = 0;
    bool isComplete = false;
    Base::Connections events;
    events += sequence.InGameBoosterSpawned.Subscribe([&](CellPosition, int moves) { movesLeft.push_back(moves); });
    events += spawner.BoosterDestroyed.Subscribe([&](CellPosition) { ++crossed; });
    // Four moves on a board with three rows: three boosters cross the rows and the fourth crosses
    // a column.
    spawner.Start(4, [&] { isComplete = true; });
    for (int time = 0; time < 9'000; time += 10) {
        // After 1.5 seconds the three row boosters have appeared, but the one for the column
        // hasn't.
        if (time == 1'500) EXPECT_EQ(movesLeft.size(), 3u) << "the columns have to wait for all rows";
        // The spawner isn't driven by the board here, so both are moved on by the same 10 ms in
        // turn.
        spawner.Update(DeltaTime(10));
        player.Run(10);
    }
    // Each number is what remains after a booster has appeared, from 3 down to 0.
    EXPECT_EQ(movesLeft, (std::vector{3, 2, 1, 0}));
    EXPECT_TRUE(isComplete);
    EXPECT_EQ(crossed, 4);
    // Three rows of four cells and one column of three cells make 15 hits.
    EXPECT_EQ(player.CountHits(), 3 * 4 + 3); // all three rows, and one column
    ASSERT_EQ(player.Applied.size(), 4u);
    for (const auto& used : player.Applied) EXPECT_TRUE(used.IsInfinity) << "these boosters must be free";
}

TEST(Boosters, AreNotUsedUpByATapWithoutEffect) {
    Player player(MakeLevel({"rg", "yb"}), MakeBoosterRules());
    auto& boosters = *player.board.GetComponent<IInGameBoostersBoardComponent>();
    std::vector<BoosterChoice> used;
    const Base::Connection activated =
        boosters.BoosterActivated.Subscribe([&](BoosterChoice booster) { used.push_back(booster); });
    for (const InGameBoosterType type : {Single, Aoe, Horizontal}) {
        // Locks the health of each piece for good, so no hit can have an effect anywhere. Each
        // cell of this board holds a piece, which the unchecked access relies on.
        for (Cell& cell : player.board.AllCells())
            cell.FindObjectComponent<IHealthCellObjectComponent>()->LockStack.AddLock(ForeverLock::Instance());
        player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{type}));
        player.Run(10);
        player.Tap({0, 0});
        player.Run(10);
        // The signal comes once with an empty choice, which means that the tap ended without any
        // booster becoming active.
        EXPECT_EQ(used, std::vector{BoosterChoice()});
        used.clear();
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Settle();
    }
}

/// Some elements accept hits that have no effect any more.
TEST(Boosters, HammerIsOnlyUsedUpByHitsWithEffect) {
    // The number of useful hits is lower than the four taps made, so the remaining taps must be
    // refused: with "artifact 3", two count and two don't.
    struct {
        std::string element;
        int usefulHits;
    } const elements[] = {{"lamps 2 2", 1}, {"conveyor right right", 2}, {"artifact 3", 2}};
    for (auto& [element, usefulHits] : elements) {
        SCOPED_TRACE(element);
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\ns = sculpture 3\nx = " + element +
                                    "\nboard\nssss\ns..s\nsx.s\n"));
        // The sculptures have three layers and stand in the same row. They stay hittable after the
        // hammer is done, so the line booster below is still used up.
        EXPECT_EQ(CountUses(player, Single, {1, 0}, 4), usefulHits);
        EXPECT_EQ(CountUses(player, Horizontal, {1, 0}), 1) << "other cells of the row can still be hit";
    }
}

TEST(Boosters, HammerFollowsAFallingArtifact) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nA = artifact 1\ns = sculpture 1\n"
                                "board\n**\n..\nA.\nss\n"));
    // The tap goes to a cell that the artifact covers, and it must not cost a hammer.
    EXPECT_EQ(CountUses(player, Single, {1, 2}), 0) << "the artifact is uncovered";
    // One hit breaks each of the two sculptures that carry the artifact, which then falls by one
    // row. The same two taps therefore change their results: (1, 0) now refuses the hammer and (1,
    // 2) accepts it.
    for (const int x : {0, 1}) EXPECT_EQ(CountUses(player, Single, {x, 0}), 1);
    EXPECT_EQ(CountUses(player, Single, {1, 0}), 0);
    EXPECT_EQ(CountUses(player, Single, {1, 2}), 1) << "the artifact has left this cell";
}

TEST(Boosters, SwapNeighboursThatDoNotMatch) {
    Player player(MakeLevel({"roygb", "gbroy"}), MakeBoosterRules());
    // Runs one action with the glove selected and returns the rows afterwards. The board isn't
    // reset, so each expectation starts from the result of the one before.
    const auto exchange = [&](auto act) {
        player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{Move}));
        player.Run(10);
        act();
        player.Settle();
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Run(10);
        return player.Rows();
    };
    // The two lower left pieces change places, "gb" to "bg", and stay there though nothing
    // matches. An ordinary swap would need a match.
    EXPECT_EQ(exchange([&] { player.Swipe({0, 0}, {1, 0}); }), "roygb/bgroy");
    EXPECT_EQ(exchange([&] {
                  player.Tap({0, 0});
                  player.Run(10);
                  player.Tap({0, 1});
              }),
              "boygb/rgroy");
    // The two cells touch only at a corner, so the rows must be the same as before.
    EXPECT_EQ(exchange([&] {
                  player.Tap({0, 0});
                  player.Run(10);
                  player.Tap({1, 1}); // not a neighbour
              }),
              "boygb/rgroy");
    // These levels start with 5 moves, so none was spent on the exchanges.
    EXPECT_EQ(player.MovesLeft(), 5);
}

TEST(Boosters, ReshuffleInFavourOfThePlayer) {
    Player player({"roygbroy", "gbroygbr", "royvbroy", "gbroygbr", "roygbvoy", "gbroygbr"});
    auto& booster = *player.board.GetComponent<IJesterCapBoosterBoardComponent>();
    const auto& match = *player.board.GetComponent<MatchBoardComponent>();
    int selections = 0, matches = 0;
    const Base::Connection selected = booster.Selected.Subscribe([&] { ++selections; });
    const Base::Connection matched = match.Matched.Subscribe([&](auto&) { ++matches; });
    player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{Shuffle}));
    player.Run(20);
    // Selecting only announces the booster. The pieces are mixed by the separate command below.
    EXPECT_EQ(selections, 1);

    player.game.Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
    player.Settle();
    player.Run(3000);
    // The mix must bring matches by itself, at least three, without any move by the player. A
    // possible move must remain when the board has settled.
    EXPECT_GE(matches, 3);
    EXPECT_FALSE(match.GetAllMoveHints().empty());
    EXPECT_EQ(player.MovesLeft(), 5);
}

/// While the pieces slide, nothing matches or falls. The player can act again before all of them have arrived, but is
/// shown no hints until then.
TEST(Boosters, ReshuffleMovesPiecesOnAStableBoard) {
    Player player({"roygbroy", "gbroygbr", "royvbroy", "gbroygbr", "roygbvoy", "gbroygbr"});
    auto& booster = *player.board.GetComponent<IJesterCapBoosterBoardComponent>();
    const auto& input = *player.board.GetComponent<IUserInputLockBoardComponent>();
    const auto& hints = *player.board.GetComponent<IMoveHintBoardComponent>();
    bool isSliding = false;
    int matches = 0;
    const Base::Connection shuffled = booster.Shuffled.Subscribe([&](auto&&...) { isSliding = true; });
    const Base::Connection matched =
        player.board.GetComponent<MatchBoardComponent>()->Matched.Subscribe([&](auto&) { ++matches; });
    // Both commands are sent without time between them. The loop below then finds the moment when
    // the pieces start to slide.
    player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{Shuffle}));
    player.game.Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
    while (!isSliding) player.Run(10);
    // The first pass checks 490 ms after the start of the slide, when input is still locked. The
    // second checks at 980 ms, when the player may act again but hints are still blocked. Nothing
    // has matched at either time.
    for (const bool isLocked : {true, false}) {
        player.Run(490);
        EXPECT_EQ(input.IsLocked(), isLocked);
        EXPECT_TRUE(player.stability.IsStable());
        EXPECT_TRUE(hints.IsBlock());
        EXPECT_EQ(matches, 0);
    }
    // Close to 1.5 seconds after the start, the pieces have arrived: matches are made and hints
    // are allowed again.
    player.Run(500);
    EXPECT_GT(matches, 0);
    EXPECT_FALSE(hints.IsBlock());
}

/// A drill that has its pieces waits on a stable board. Then it empties its row while the mixed pieces still slide.
TEST(Boosters, ReshuffleLeavesSpawnersInTheirCells) {
    // The drill works at different moments of the slide, depending on how long before it the
    // shuffle begins.
    for (const int timeBeforeDrill : {800, 700, 600, 500, 400}) {
        SCOPED_TRACE(timeBeforeDrill);
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nd = drill right red 1\nr = chip red\n"
                                    "board\nd.*******\n....r....\n.........\n"));
        int movedSpawners = 0, untilDrill = 0;
        Base::Connections connections;
        // Counts only moves from one cell to another. A new object has no previous cell, and a
        // removed one has no owner any more.
        connections += player.board.CellObjectOwnerChange.Subscribe([&](ICellObject& object, Cell* from) {
            movedSpawners += from && object.Owner() && dynamic_cast<const ISpawnerCellObject*>(&object);
        });
        connections += player.At(0, 2).GetFirstObject<IDrillCellObject>()->Complete.Subscribe(
            [&](DeltaTime delay) { untilDrill = delay.Milliseconds(); });
        // Destroys the single red piece that the drill needs. Complete has to be raised during
        // this hit, because its delay is used in the next line.
        Hit(&player.At(4, 1), Damage(player.game, DamageType::Explosion, 1));
        player.Run(untilDrill - timeBeforeDrill);
        // The shuffle must start on a stable board, so this makes sure that the waiting drill
        // doesn't count as movement.
        ASSERT_TRUE(player.stability.IsStable());
        player.game.Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
        player.Run(5'000);
        EXPECT_EQ(movedSpawners, 0);
    }
}

/// Start boosters need no candy machines: rules may lack them.
TEST(Boosters, StartBoostersWorkWithoutCandyMachines) {
    Player player(MakeLevel({"roygbroy", "gbroygbr", "royvbroy"}),
                  RulesWithout(CandyMachineConfigurationBoardComponentData::Name));
    // The booster is chosen before the gameplay starts, which is when it has to be placed.
    player.game.Action(std::make_shared<PreBoosterCommand>(StartBoosterType::Bomb));
    player.board.StartGameplay();
    player.Run(5'000);
    int bombs = 0;
    // Adds 1 for each cell with such a bomb. Exactly one shows that the booster worked, and that
    // it wasn't placed twice.
    for (Cell& cell : player.board.AllCells()) bombs += cell.GetFirstObject<IColorlessBombCellObject>() != nullptr;
    EXPECT_EQ(bombs, 1);
}

TEST(Boosters, RefuseToReshuffleWithoutPossibleMatches) {
    // Four pieces of four colours can't form a match in any order.
    Player player({"ro", "yg"});
    std::vector<BoosterApplyEvent> applied;
    const Base::Connection connection = player.game.EventBus().Subscribe<BoosterApplyEvent>(
        [&](const BoosterApplyEvent& event) { applied.push_back(event); });
    player.game.Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
    player.Run(20);
    // The refusal must still send an event, so that whoever waits for the result learns that the
    // booster wasn't used.
    ASSERT_EQ(applied.size(), 1u);
    EXPECT_FALSE(applied[0].IsSuccessful);
}

TEST(Boosters, ReshufflePiecesUnderIce) {
    // Red is the only colour with three pieces, and ice is added to the cells of two of them. The
    // booster can only start if it counts these as well.
    auto level = MakeLevel({"ror", "yrg"});
    for (const int x : {0, 2})
        level->GameData->BoardData->GetCellDataAt(x, 1).Objects.push_back(std::make_shared<IceCellObjectData>(1));
    Player player(level);
    int activations = 0;
    const Base::Connection activated =
        player.board.GetComponent<IJesterCapBoosterBoardComponent>()->Activated.Subscribe([&] { ++activations; });
    for (int i = 0; i < 2; ++i) // the second command comes while the first is at work
        player.game.Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
    player.Run(20);
    // The second command must be ignored while the first is running, or the booster would be
    // activated twice.
    EXPECT_EQ(activations, 1);
}

TEST(Boosters, AreSuggestedWhenFewMovesAreLeft) {
    // In the first board, three violet pieces share a row and three are needed, so a row is
    // suggested. With a goal of 2, the same pieces lead to the hammer. Two in one column suggest a
    // column, and scattered ones suggest the hammer.
    struct {
        std::vector<std::string> rows;
        int goalCount;
        InGameBoosterType suggested;
    } const boards[] = {{{"vrvgv", "royry", "grogr"}, 3, Horizontal},
                        {{"vrogr", "voyry", "gryrg"}, 9, Vertical},
                        {{"vrvgv", "royry", "grogr"}, 2, Single},
                        {{"vrogr", "royvy", "grogr"}, 9, Single}};
    for (auto& [rows, goalCount, suggested] : boards) {
        SCOPED_TRACE(rows[0] + rows[1]);
        Player player(MakeLevel(rows, {Collect(goalCount, ColorEnum::Violet)}, {Moves(4)}));
        const auto& help = *player.board.GetComponent<IBoosterHelpHighlightingBoardComponent>();
        // Holds the booster that is highlighted now, and nothing if there is none or the highlight
        // was switched off.
        std::optional<InGameBoosterType> shown;
        const Base::Connection on = help.OnEnableBoosterHelp.Subscribe([&](InGameBoosterType type) { shown = type; });
        const Base::Connection off = help.OnDisableBoosterHelp.Subscribe([&] { shown = {}; });
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Run(20);
        // With all 4 moves left, there is no suggestion yet.
        EXPECT_EQ(shown, std::nullopt);
        // Uses up 3 of the 4 moves without playing them, so that one is left. The empty selection
        // after it lets the help look at the new state.
        player.objectives.UserActionObjective()->SetProgressExternal(3, false);
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Run(20);
        EXPECT_EQ(shown, suggested);
        // Picking a booster ends the suggestion, even where it is the suggested one.
        player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{Single}));
        player.Run(20);
        EXPECT_EQ(shown, std::nullopt);
    }
}
