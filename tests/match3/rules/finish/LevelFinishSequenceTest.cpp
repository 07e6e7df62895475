/*
 * Plays a small level to its end and checks how the moves left over become special pieces, what
 * they pay, and how the sequence is skipped or the level goes on. The tests of the sequence share
 * one fixture, which records the signals for the screen; a test makes one match and then steers
 * the sequence by commands. Each command needs some game time to take effect, so time is run
 * between the checks. The last three tests leave the fixture out and drive ExplodeBoostersHelper
 * with an ActionScheduler of their own, whose clock is separate from the game's.
 */
#include "match3/rules/finish/LevelFinishSequence.h"

#include "match3/rules/blockers/Sculpture.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/finish/ExplodeBoostersHelper.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/events/ActionScheduler.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

#include <set>
#include <unordered_map>

using namespace Play;

namespace {

/// Plays a level of chips to its end, and records the signals for the screen in `signals`.
struct Finale : Player {
    ILevelFinishSequenceBoardComponent& sequence = *board.GetComponent<ILevelFinishSequenceBoardComponent>();
    std::vector<std::string> signals;
    RewardData predicted;
    // Declared last and so destroyed first, before signals and predicted, into which the
    // subscribers write.
    Base::Connections events;

    // The row of stars is y = 5, and chips are laid out only in rows 1 and 0. A goal of 3 reds is
    // met by one Match(), while 99 reds leave the level open.
    explicit Finale(const std::string& goal, int moves = 5, std::shared_ptr<const GameRules> rules = MakeRules())
        : Player(ReadLevelText("seeds 1\nmoves " + std::to_string(moves) + "\ngoal " + goal +
                               "\nr = chip Red\ng = chip Green\nb = chip Blue\n" +
                               "board\n*******\n.......\n.......\n.......\nrrgrgbg\nggbgrgb\n"),
                 std::move(rules)) {
        // The handlers capture this, so a Finale has to stay at the address where it was built.
        // The generic lambda drops the arguments, which lets one recorder serve signals of
        // different types.
        const auto record = [this](auto& signal, const char* what) {
            events += signal.Subscribe([this, what](auto&&...) { signals.emplace_back(what); });
        };
        record(sequence.ShowCompletePanel, "complete");
        record(sequence.ShowOutOfMovesPanel, "out of moves");
        record(sequence.ShowLoseWithoutContinuePanel, "lost");
        record(sequence.SequenceFinished, "finished");
        record(sequence.PlayContinues, "continues");
        events += sequence.RewardPredicted.Subscribe([this](const RewardData& reward) { predicted = reward; });
        SetMetaGameDataCommand metaData;
        metaData.CurrentLevelReward = {.Money = 50, .Energy = 1};
        Send(metaData);
    }

    // The game gets 10 ms to act on the command, so a check right after Send() sees its first
    // effects, but no flight that takes longer.
    template <class T>
    void Send(T command) {
        game.Action(std::make_shared<T>(std::move(command)));
        Run(10);
    }
    // Row y = 1 is rrgrgbg. Swapping x = 2 with x = 3 makes it rrrggbg, which matches three reds
    // and spends one move, so 4 of 5 moves are left.
    void Match() {
        Swipe({2, 1}, {3, 1});
        Settle();
    }
    bool IsInputLocked() { return board.GetComponent<IUserInputLockBoardComponent>()->IsLocked(); }
};

} // namespace

TEST(LevelFinishSequence, ReplacesChipsByPiecesForRemainingMovesAndTriggersThem) {
    Finale level("3 red");
    int sent = 0, arrived = 0;
    level.events += level.sequence.ReplaceObjectStarted.Subscribe([&](const Cell& cell, int, DeltaTime flight) {
        // A piece for the bottom row, y = 0, flies 250 + 50 * 5 = 500 ms; one for the top row, y =
        // 5, flies 250 ms.
        ++sent;
        EXPECT_EQ(flight, DeltaTime(250 + 50 * (5 - cell.Position().Y)))
            << "the flight has to take longer to lower cells, which are further from the counter";
    });
    level.events += level.sequence.ReplaceObjectFinished.Subscribe([&](auto&&...) { ++arrived; });
    level.Send(LevelFinishSequenceEnableCommand(true));
    level.Match();
    EXPECT_EQ(level.signals, std::vector<std::string>{"complete"});
    EXPECT_EQ(level.predicted.LevelMoney, 50);
    EXPECT_TRUE(level.IsInputLocked());

    // Until this command the sequence waits at the complete panel with the input locked. After it,
    // 4 pieces are due: 5 moves less the one that Match() has spent.
    level.Send(LevelFinishSequenceContinueSequenceCommand());
    level.Run(20'000);
    EXPECT_EQ(sent, 4);
    EXPECT_EQ(arrived, 4);
    EXPECT_EQ(level.signals, (std::vector<std::string>{"complete", "finished"}));
    EXPECT_EQ(level.sequence.CalculatedRewardData().LevelEnergy, 1);
}

TEST(LevelFinishSequence, KeepsTheMovesIfNoPieceCanBeMade) {
    const auto settings = std::make_shared<RulesSettings>();
    auto& weights = settings->levelFinishSequenceSettings;
    // With both weights at zero there is neither a rocket nor a bomb to draw. The sequence still
    // has to reach its end instead of waiting for pieces.
    weights.RocketGenerationWeight = weights.BombGenerationWeight = 0;
    Finale level("3 red", 5, ConstructRules(settings));
    level.Send(LevelFinishSequenceEnableCommand(true));
    level.Match();
    level.Send(LevelFinishSequenceContinueSequenceCommand());
    level.Run(20'000);
    EXPECT_EQ(level.signals, (std::vector<std::string>{"complete", "finished"}));
}

TEST(LevelFinishSequence, FlightSpeedIsConfigurable) {
    const auto settings = std::make_shared<RulesSettings>();
    settings->levelFinishSequenceSettings.FlightMsPerRow = 10;
    Finale level("3 red", 5, ConstructRules(settings));
    int sent = 0;
    level.events += level.sequence.ReplaceObjectStarted.Subscribe([&](const Cell& cell, int, DeltaTime flight) {
        ++sent;
        // The height is 6, so y = 0 gives 50 + 10 * 9 = 140 ms. With 50 ms per row the same
        // formula gives 500 ms, which agrees with the default in the first test.
        EXPECT_EQ(flight, DeltaTime(50 + 10 * (3 + level.board.Height() - cell.Position().Y)));
    });
    level.Send(LevelFinishSequenceEnableCommand(true));
    level.Match();
    level.Send(LevelFinishSequenceContinueSequenceCommand());
    level.Run(20'000);
    EXPECT_EQ(sent, 4);
}

TEST(LevelFinishSequence, ContinuesUntilAllMovesAreUsed) {
    // After the match 59 moves are left, but the board has only 7 * 6 = 42 cells. One pass can't
    // place them all, so the rest must follow in a second kind of step.
    Finale level("3 red", 60);
    int sent = 0;
    std::set<FinishSequenceStep> steps;
    level.events += level.sequence.ReplaceObjectStarted.Subscribe([&](auto&&...) {
        ++sent;
        // The step is read while the signal is being sent, because it will have changed by the end
        // of the run.
        steps.insert(level.sequence.Step());
    });
    level.Send(LevelFinishSequenceEnableCommand(true));
    level.Match();
    level.Send(LevelFinishSequenceContinueSequenceCommand());
    level.Run(120'000);
    EXPECT_EQ(sent, 59);
    using enum FinishSequenceStep;
    EXPECT_EQ(steps, (std::set{WinSpawnBoosterForMoves, WinSpawnBoosterForUnconvertedMoves}));
    EXPECT_EQ(level.signals.back(), "finished");
}

TEST(LevelFinishSequence, WaitsForChipsIfThereAreOnlySpecialPieces) {
    const auto settings = std::make_shared<RulesSettings>();
    settings->levelFinishSequenceSettings.RocketReward = settings->levelFinishSequenceSettings.BombReward = 3;
    for (const bool willChipsFall : {true, false}) {
        Finale level("3 red", 5, ConstructRules(settings));
        int sent = 0;
        level.events += level.sequence.ReplaceObjectStarted.Subscribe([&](auto&&...) { ++sent; });
        level.Send(LevelFinishSequenceEnableCommand(true));
        level.Match();
        for (Cell& cell : level.board.AllCells()) {
            if (auto* chip = cell.GetFirstObject<IChipCellObject>()) chip->Release();
            // Bombs can go off and make room for falling chips. A sculpture with a health of 1'000
            // outlasts the run, so no chip turns up to be replaced. The explicit base type is
            // needed because pointers to the two classes have no common type for the conditional.
            const auto piece = willChipsFall
                                   ? std::shared_ptr<ICellObjectData>(std::make_shared<ColorlessBombCellObjectData>())
                                   : std::make_shared<SculptureCellObjectData>(1'000);
            cell.Attach(*level.game.Factory().Build(*piece));
        }
        level.Send(LevelFinishSequenceContinueSequenceCommand());
        level.Run(30'000);
        EXPECT_EQ(sent, willChipsFall ? 4 : 0);
        // Four moves at 3 each give 12, whichever of the two pieces a move would have made. With
        // sculptures nothing is sent, so the money can't depend on a piece arriving.
        EXPECT_GE(level.sequence.CalculatedRewardData().BonusMoney, 4 * 3)
            << "moves have to be paid without chips, too";
        EXPECT_EQ(level.signals.back(), "finished");
    }
}

TEST(LevelFinishSequence, CanBeSkipped) {
    Finale notEnabled("3 red");
    notEnabled.Match();
    // Without the enable command, continuing ends the sequence within the 10 ms of Send().
    notEnabled.Send(LevelFinishSequenceContinueSequenceCommand());
    EXPECT_EQ(notEnabled.signals, (std::vector<std::string>{"complete", "finished"}));

    const auto settings = std::make_shared<RulesSettings>();
    auto& rewards = settings->levelFinishSequenceSettings;
    rewards.RocketReward = rewards.BombReward = rewards.SeekerReward = rewards.LightningReward = 3;
    Finale skipped("3 red", 5, ConstructRules(settings));
    skipped.Send(LevelFinishSequenceEnableCommand(true));
    skipped.Match();
    int arrived = 0;
    skipped.events += skipped.sequence.ReplaceObjectFinished.Subscribe([&](auto&&...) { ++arrived; });
    skipped.Send(LevelFinishSequenceContinueSequenceCommand());
    // By default flights last 250 to 500 ms, depending on the row, so after 300 ms the skip can
    // catch pieces in the air.
    skipped.Run(300);
    skipped.Send(LevelFinishSequenceSkipCommand());
    // Three moves at 3 each would pay only 9, so reaching 10 takes the fourth. The sum is kept to
    // show below that late arrivals don't pay again.
    const int paid = skipped.sequence.CalculatedRewardData().BonusMoney;
    EXPECT_GE(paid, 10) << "all four moves have to be paid, including those on their way";
    skipped.Run(5'000);
    EXPECT_EQ(arrived, 4) << "pieces on their way have to arrive after the skip";
    EXPECT_EQ(skipped.signals, (std::vector<std::string>{"complete", "finished"}));
    EXPECT_EQ(skipped.sequence.CalculatedRewardData().BonusMoney, paid);
}

TEST(LevelFinishSequence, LevelCanContinueWithMoreMoves) {
    Finale level("99 red");
    // With a single move left, the match uses it up long before 99 reds are collected.
    level.Send(UpdateLoseObjectiveCommand(UpdateLoseObjectiveCommand::UpdateTypes::Set, 1,
                                          UpdateLoseObjectiveCommand::Reason::Reward));
    level.Match();
    EXPECT_EQ(level.signals, std::vector<std::string>{"out of moves"});
    EXPECT_TRUE(level.IsInputLocked());
    // The moves have to be there before the level is told to go on. From 0 moves, 5 more give the
    // 5 checked at the end.
    level.Send(UpdateLoseObjectiveCommand(UpdateLoseObjectiveCommand::UpdateTypes::Add, 5,
                                          UpdateLoseObjectiveCommand::Reason::Buy));
    level.Send(LevelFinishSequenceContinueLevelCommand());
    EXPECT_EQ(level.signals.back(), "continues");
    EXPECT_FALSE(level.IsInputLocked());
    EXPECT_TRUE(level.state.IsPlaying());
    EXPECT_EQ(level.MovesLeft(), 5);
}

TEST(LevelFinishSequence, TriggersAsManyPiecesAtATimeAsThereAreColours) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\ncolors red green\ns = sculpture 1\nr = chip Red\n"
                                "g = chip Green\nboard\nsssrgss\n"));
    ActionScheduler actions;
    ExplodeBoostersHelper helper(player.game, actions);
    // The group comes back as a reference, so Count() follows the helper: of 5 sculptures, Start()
    // takes 2, one for each of the two colours, and leaves 3. The next batch leaves 1.
    const auto& pieces = helper.AddBoostersGroup(
        [](const ICellObject& object) { return object.TypeId() == SculptureCellObjectData().EntityTypeId(); },
        ExplodeBoosterType::ByColorNumber);
    helper.Start(/*usePositionPriority*/ false);
    EXPECT_EQ(pieces.Count(), 3);
    // Only the scheduler's time passes here; the game itself stands still.
    actions.Update(DeltaTime(200));
    EXPECT_EQ(pieces.Count(), 1);
}

TEST(LevelFinishSequence, TriggersPiecesWhereARocketHasJustGoneOff) {
    for (const bool isByPosition : {true, false}) {
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nh = rocket across\nboard\n...h...\n"));
        Cell& cell = player.At(3, 0);
        Hit(&cell, Damage(player.game, DamageType::Explosion, 1));
        player.Run(500); // the halves of the rocket are still flying
        ICellObject& bomb = *player.game.Factory().Build(ColorlessBombCellObjectData());
        cell.Attach(bomb);
        ActionScheduler actions;
        ExplodeBoostersHelper helper(player.game, actions);
        // Comparing addresses picks this one bomb, which stands in the very cell where the rocket
        // was hit.
        helper.AddBoostersGroup([&](const ICellObject& object) { return &object == &bomb; }, ExplodeBoosterType::One);
        // The scheduler is never updated in this test, so the bomb has to be triggered within
        // Start() itself.
        helper.Start(isByPosition);
        EXPECT_TRUE(bomb.IsDead());
    }
}

TEST(LevelFinishSequence, TriggersGroupsOfPiecesOneAfterAnother) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nb = bomb\nboard\n"
                                "b.......b\n.........\n.........\n.........\n.........\nb.......b\n"));
    // The side is noted by id before anything explodes, so a piece can still be assigned to its
    // group at the moment of its destruction.
    std::unordered_map<ObjectId, char> sides;
    for (const Cell& cell : player.board.AllCells())
        for (const ICellObject* object : cell.Objects())
            if (object->TypeId().Id == "ColorlessBomb") sides[object->Id()] = cell.Position().X < 4 ? 'l' : 'r';
    ActionScheduler actions;
    ExplodeBoostersHelper helper(player.game, actions);
    const auto standsAt = [&](char side) {
        // The side is captured by value, since the parameter is gone when the helper calls the
        // predicate. Pieces that aren't in the map, such as new ones, belong to neither group.
        return [&sides, side](const ICellObject& piece) {
            const auto found = sides.find(piece.Id());
            return found != sides.end() && found->second == side;
        };
    };
    // The left bombs go one at a time, and the helper then waits for the board to rest before it
    // turns to the right ones. This is what makes the order "llrr" and not a mixture.
    const auto& left = helper.AddBoostersGroup(standsAt('l'), ExplodeBoosterType::One, /*waitStabilityBefore*/ false,
                                               /*waitStabilityAfter*/ true);
    const auto& right = helper.AddBoostersGroup(standsAt('r'), ExplodeBoosterType::All);
    std::string order;
    const auto destroyed = player.board.CellObjectDestroyed.Subscribe([&](const ICellObject& piece) {
        if (const auto found = sides.find(piece.Id()); found != sides.end()) order += found->second;
    });
    bool isFinished = false;
    const auto finish = helper.Finished.Subscribe([&] { isFinished = true; });
    helper.Start(/*usePositionPriority*/ false);
    // Game and scheduler advance in equal steps of 10, as the helper needs both the explosions and
    // its own delays. The limit ends the loop if Finished never comes.
    for (int time = 0; time < 20'000 && !isFinished; time += 10) {
        player.Run(10);
        actions.Update(DeltaTime(10));
    }
    EXPECT_TRUE(isFinished);
    EXPECT_EQ(order, "llrr");
    EXPECT_EQ(left.Count() + right.Count(), 0);
}
