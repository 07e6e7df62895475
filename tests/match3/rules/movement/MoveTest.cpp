#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

namespace Stones {
namespace {

using testing::ElementsAre;

/// Records the signals of one stone on a board at rest.
class MoveTest : public testing::Test {
protected:
    MoveTest() : table(std::vector<std::string_view>{"o"}), move(table.StoneAt(0, 0)->Move) {
        table.Settle();
        move.MoveStateChanged
            .Subscribe([this](bool isMoving, MoveCause cause) {
                Tell((isMoving ? "starts by " : "stops by ") + std::string(cause.Value));
            })
            .Release();
    }

    void Start(const char* name, bool holds = false) {
        IMoveCellObjectComponent::Handlers handlers;
        handlers.OnFinish = [this, name](IMoveCellObjectComponent&) { Tell(name + std::string(" finished")); };
        if (holds) handlers.OnHold = [this, name] { Tell(name + std::string(" holds")); };
        move.StartMove({name},
                       std::make_unique<LineTrajectory>(FixedVector2(0, 1), FixedVector2(0, 2), Fixed(3, 100),
                                                        Trajectory::Linear, true),
                       std::move(handlers));
    }

    void Tell(std::string event) { events.push_back(std::move(event)); }
    std::vector<std::string> Events() { return std::exchange(events, {}); }

    Table table;
    IMoveCellObjectComponent& move;
    std::vector<std::string> events;
};

TEST_F(MoveTest, EndsAtTheCentreOfTheCell) {
    int changes = 0;
    move.Changed.Subscribe([&](const auto&) { ++changes; }).Release();
    Start("swap");
    EXPECT_EQ(move.Offset(), FixedVector2(0, 1));
    table.Run(10);
    EXPECT_EQ(move.VisualPosition(), FixedVector2(0, Fixed(1'333'333, 1'000'000)));
    EXPECT_EQ(move.LastMoveDirection(), move.Offset() - FixedVector2(0, 1));
    EXPECT_EQ(move.LastMoveCause().Value, "swap");
    EXPECT_TRUE(move.IsMoving());
    table.Run(20);
    EXPECT_FALSE(move.IsMoving());
    EXPECT_EQ(move.Offset(), FixedVector2::Zero);
    EXPECT_EQ(changes, 5) << "changes: start, three steps, end";
    EXPECT_THAT(Events(), ElementsAre("starts by swap", "stops by swap", "swap finished"));
    EXPECT_EQ(table.Settle(), 40) << "two ticks until the piece rests, two for the board";
}

TEST_F(MoveTest, HoldsUntilItIsContinued) {
    Start("first", true);
    table.Run(200);
    EXPECT_TRUE(move.IsHolding());
    EXPECT_EQ(move.Offset(), FixedVector2(0, 2));
    Start("second");
    table.Run(30);
    EXPECT_THAT(Events(), ElementsAre("starts by first", "first holds", "stops by second", "second finished"));
}

TEST_F(MoveTest, PassesTheQueuedEndToTheNextMove) {
    Start("first");
    move.StopMove();
    Start("second");
    table.Run(10);
    EXPECT_THAT(Events(), ElementsAre("starts by first", "stops by first", "starts by second", "second finished"));
}

TEST_F(MoveTest, EndsWithItsOwner) {
    Start("swap");
    table.StoneAt(0, 0)->Die();
    EXPECT_EQ(move.VisualPosition(), FixedVector2::Zero);
    table.Settle();
    EXPECT_THAT(Events(), ElementsAre("starts by swap", "stops by swap", "swap finished"));
    EXPECT_TRUE(table.stability.IsStable());
}

} // namespace
} // namespace Stones
