/*
 * Checks when a level is won, lost, concluded or continued, and how the board status moves through
 * a turn. In the outcome tests, an Outcome subscribes to the game state before the first move; the
 * test then swipes, runs the game and compares the order of the recorded events. Taking the events
 * empties the record, so a later expectation sees just what came since.
 */
#include "match3/rules/playing/GameState.h"

#include "match3/rules/playing/BoardStatus.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// Records how a level ends. Events that don't follow from the goals end with "!".
class Outcome {
public:
    // Each call of record() makes a handler with its own text. The handlers keep the address of
    // this object, so it has to stay in place while they are subscribed. Continue passes no source
    // and thus gets no "!".
    explicit Outcome(const IGameStateBoardComponent& state) {
        const auto record = [this](const char* what) {
            return [this, what](GameStateChangeSource source) {
                events.push_back(what + std::string(source == GameStateChangeSource::LevelObjectives ? "" : "!"));
            };
        };
        connections += state.Win.Subscribe(record("win"));
        connections += state.Lose.Subscribe(record("lose"));
        connections += state.Concluded.Subscribe(record("concluded"));
        connections += state.Continue.Subscribe([this] { events.push_back("continue"); });
    }

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

private:
    std::vector<std::string> events;
    Base::Connections connections;
};

// Swapping (2, 0) and (2, 1) matches three red chips.
const std::vector<std::string> RedMatch = {"gbg", "rrb", "bgr"};

TEST(GameStateTest, IsWonWithTheLastPieceOfTheGoal) {
    Player player(MakeLevel(RedMatch, {Collect(3, ColorEnum::Red)}, {Moves(1)}));
    Outcome outcome(player.state);
    EXPECT_TRUE(player.state.IsPlaying());
    // Makes the middle row rrr, which brings 3 of 3 chips with the only move. The win then comes
    // without "concluded" before it.
    player.Swipe({2, 0}, {2, 1});
    player.Settle();
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("win"));
    EXPECT_FALSE(player.state.IsPlaying());
}

TEST(GameStateTest, IsLostWhenTheBoardHasSettled) {
    Player player(MakeLevel(RedMatch, {Collect(4, ColorEnum::Red)}, {Moves(1)}));
    Outcome outcome(player.state);
    player.Swipe({2, 0}, {2, 1});
    // The swap takes about 210 ms, so by now the move is spent with 3 of 4 chips collected. Play
    // has stopped, but the loss itself still waits for the board.
    player.Run(220);
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("concluded"));
    EXPECT_FALSE(player.state.IsPlaying());
    player.Settle();
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("lose"));

    player.objectives.UserActionObjective()->SetProgressExternal(5, true);
    player.state.ContinuePlay();
    player.Run(100);
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("continue"));
    EXPECT_TRUE(player.state.IsPlaying());
}

TEST(GameStateTest, IsWonByTheCascadeAfterTheLastMove) {
    // When the red chips have matched, three green ones come together.
    Player player(MakeLevel({"bggy", "rrbg", "byry"}, {Collect(3, ColorEnum::Green)}, {Moves(1)}));
    Outcome outcome(player.state);
    // Turns the middle row into rrrg. Once the reds are gone, bgg falls beside the g and completes
    // the goal when the last move is already spent: hence "concluded" first, then "win".
    player.Swipe({2, 0}, {2, 1});
    player.Settle();
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("concluded", "win"));
}

TEST(GameStateTest, IsNotLostWhileAnElementMayStillReachTheGoal) {
    constexpr auto Common = "seeds 1\nmoves 1\nr = chip red\ng = chip green\nb = chip blue\ny = chip yellow\n";
    const struct {
        std::string level;
        std::vector<CellPosition> hits; // with the last move
    } cases[] = {
        {"goal 2 mailbox\nM = mailbox\nboard\nMgbg\nyrrb\ngbgr\n", {{0, 2}, {0, 2}}},
        {"goal 1 frog\nF = frog\nR = chip yellow, receiver\nboard\nRgbg\nFrrb\ngbgr\n", {}},
        {"goal 1 treasuremap\nM = treasuremap 2 2, chip green\nB = bottle 1\nboard\nBBBB\ngbgb\nMygy\nyrrb\ngbgr\n",
         {{0, 4}, {1, 4}, {2, 4}, {3, 4}}},
        {"goal 1 slotmachine\npreset prizes = bomb\nM = slotmachine prizes\nboard\nMgbg\ngbgb\nygby\nyrrb\ngbgr\n",
         {{0, 4}, {0, 4}, {0, 4}, {0, 4}}},
        {"goal 6 red\nC = cannon left\nboard\nCrrb\nCbgr\n", {{0, 0}, {0, 0}, {0, 0}}},
    };
    for (auto& [level, hits] : cases) {
        SCOPED_TRACE(level);
        Player player(ReadLevelText(Common + level));
        Outcome outcome(player.state);
        // Matches three reds in the second row from the bottom of each board and spends the one
        // move. The goal is still open then: even "6 red" has just 3.
        player.Swipe({3, 0}, {3, 1});
        // At 250 ms the swap is over, so the hits strike when no move is left.
        player.Run(250);
        for (const CellPosition cell : hits)
            Hit(&player.At(cell.X, cell.Y), Damage(player.game, DamageType::Explosion, 1));
        player.Run(5000);
        const auto events = outcome.TakeEvents();
        EXPECT_THAT(events, testing::Contains("win"));
        EXPECT_THAT(events, testing::Not(testing::Contains("lose")));
    }
}

TEST(GameStateTest, WinLockDelaysTheEnd) {
    Player player(MakeLevel(RedMatch, {Collect(3, ColorEnum::Red)}, {Moves(1)}));
    Outcome outcome(player.state);
    const auto lock = std::make_shared<ReleasableLock>();
    // While the lock is held, the completed goal raises no event, even on a settled board. The win
    // requested after the release counts as won by the goals, so it has no "!".
    player.state.WinLock(lock);
    player.Swipe({2, 0}, {2, 1});
    player.Settle();
    EXPECT_THAT(outcome.TakeEvents(), IsEmpty());
    lock->Release();
    player.state.ForceWinWithLevelObjectives();
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("win"));
}

TEST(GameStateTest, CanBeForced) {
    Player player(RedMatch);
    Outcome outcome(player.state);
    // No tick runs between these calls, so each has to raise its event at once. The earlier win
    // doesn't hold back the two losses.
    player.state.ForceWin();
    player.state.LeaveGame();
    player.state.ForceLoseWithoutCountinue();
    EXPECT_THAT(outcome.TakeEvents(), ElementsAre("win!", "lose!", "lose!"));
}

TEST(BoardStatusTest, DividesTheGameIntoTurns) {
    Player player(RedMatch);
    auto& status = *player.board.GetComponent<IBoardStatusBoardComponent>();
    std::vector<std::string> events;
    const auto connection =
        status.StatusChanged.Subscribe([&](BoardStatus, BoardStatus now) { events.push_back(Base::NameOf(now)); });
    // Keeps the turn open: after 300 ms the swap is over, yet the status stays at PlayerTurn until
    // the unlock.
    ILockToken* lock = status.CreateLock(nullptr);
    lock->Lock();
    player.Swipe({2, 0}, {2, 1});
    player.Run(300);
    EXPECT_THAT(events, ElementsAre("PlayerTurn"));
    lock->Unlock();
    player.Settle();
    player.Run(50);
    EXPECT_THAT(events, ElementsAre("PlayerTurn", "PlayerTurnEnd", "Cascade", "DoNothing"));

    player.objectives.UserActionObjective()->SetProgressExternal(9, false);
    player.Run(50);
    EXPECT_EQ(events.size(), 4u) << "added moves must not count as a turn";
}

} // namespace
} // namespace Play
