/*
 * Tests how a move reports its start, hold and end. The fixture turns state signals and handler
 * calls into one list of strings, so a test can check their order across both. Start() begins a
 * move, the board's Run() advances it, and TakeEvents() hands over the list and leaves it empty
 * for the next check.
 */
#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

namespace Stones {
namespace {

using testing::ElementsAre;

/// Records the signals of one stone on a board at rest.
class MoveTest : public testing::Test {
protected:
    MoveTest() : testBoard(std::vector<std::string_view>{"o"}), move(testBoard.StoneAt(0, 0)->Move) {
        // Settling before the subscription keeps signals from the start of the game out of the
        // events.
        testBoard.Settle();
        move.MoveStateChanged
            .Subscribe([this](bool isMoving, MoveCause cause) {
                Record((isMoving ? "starts by " : "stops by ") + std::string(cause.Value));
            })
            .Release();
    }

    void Start(const char* name, bool canHold = false) {
        IMoveCellObjectComponent::Handlers handlers;
        handlers.OnFinish = [this, name](IMoveCellObjectComponent&) { Record(name + std::string(" finished")); };
        // The presence of OnHold decides whether the move waits at its end; without it the move
        // finishes there.
        if (canHold) handlers.OnHold = [this, name] { Record(name + std::string(" holds")); };
        // Leads from 1 to 2 above the cell in 0.03 s, which is three ticks of 10 ms.
        move.StartMove({name},
                       std::make_unique<LineTrajectory>(FixedVector2(0, 1), FixedVector2(0, 2), Fixed(3, 100),
                                                        Trajectory::Linear, true),
                       std::move(handlers));
    }

    void Record(std::string event) { events.push_back(std::move(event)); }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    TestBoard testBoard;
    IMoveCellObjectComponent& move;
    std::vector<std::string> events;
};

TEST_F(MoveTest, EndsAtTheCentreOfTheCell) {
    int changes = 0;
    move.Changed.Subscribe([&](const auto&) { ++changes; }).Release();
    Start("swap");
    EXPECT_EQ(move.Offset(), FixedVector2(0, 1));
    testBoard.Run(10);
    EXPECT_EQ(move.VisualPosition(), FixedVector2(0, Fixed(1'333'333, 1'000'000))); // 10 of 30 ms from 1 to 2
    EXPECT_EQ(move.LastMoveDirection(), move.Offset() - FixedVector2(0, 1));
    EXPECT_EQ(move.LastMoveCause().Value, "swap");
    EXPECT_TRUE(move.IsMoving());
    testBoard.Run(20);
    EXPECT_FALSE(move.IsMoving());
    EXPECT_EQ(move.Offset(), FixedVector2::Zero);
    EXPECT_EQ(changes, 5) << "one change for the start, one for each of the three steps, and one for the end";
    EXPECT_THAT(TakeEvents(), ElementsAre("starts by swap", "stops by swap", "swap finished"));
    EXPECT_EQ(testBoard.Settle(), 40) << "two ticks until the piece rests, two for the board";
}

TEST_F(MoveTest, HoldsUntilItIsContinued) {
    Start("first", true);
    testBoard.Run(200);
    EXPECT_TRUE(move.IsHolding());
    EXPECT_EQ(move.Offset(), FixedVector2(0, 2));
    Start("second");
    testBoard.Run(30);
    // The second move takes over a piece that still counts as moving, hence no second start, and
    // the first move's OnFinish isn't called.
    EXPECT_THAT(TakeEvents(), ElementsAre("starts by first", "first holds", "stops by second", "second finished"));
}

TEST_F(MoveTest, PassesTheQueuedEndToTheNextMove) {
    Start("first");
    // The stop is signalled at once, but the finish waits for the next tick. By then the second
    // move's handlers are in place, so "second finished" comes after 10 ms of its 30.
    move.StopMove();
    Start("second");
    testBoard.Run(10);
    EXPECT_THAT(TakeEvents(), ElementsAre("starts by first", "stops by first", "starts by second", "second finished"));
}

TEST_F(MoveTest, EndsWithItsOwner) {
    Start("swap");
    testBoard.StoneAt(0, 0)->Die();
    // Death puts the piece back at the centre of its cell without waiting for a tick.
    EXPECT_EQ(move.VisualPosition(), FixedVector2::Zero);
    testBoard.Settle();
    EXPECT_THAT(TakeEvents(), ElementsAre("starts by swap", "stops by swap", "swap finished"));
    EXPECT_TRUE(testBoard.stability.IsStable());
}

} // namespace
} // namespace Stones
