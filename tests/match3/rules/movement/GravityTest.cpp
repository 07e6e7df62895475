/*
 * Checks how pieces fall, slide and stop on boards drawn as text, from the top row to the bottom
 * row. TestBoard builds a game from such rows, lets it run and returns the result as one string
 * with "/" between the rows. The first tests compare final positions, others compare exact times
 * and the order of events. The last ones look for general rules: equal boards stay equal, and
 * random boards come to rest without a piece that could still fall.
 */
#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

#include <random>
#include <string>
#include <vector>

namespace Stones {
namespace {

using testing::ElementsAre;

TEST(Gravity, AllBoardsComeToRest) {
    // In the rows, "o" is a stone, "*" a spawner, "#" a block and a space a hole. The result shows
    // only pieces and blocks, so a hole or an arrow appears as ".". A wide piece "=" also takes
    // the cell to its right: in its example, the lower one rests on the block at (2, 0) and the
    // upper one on the lower.
    const struct {
        const char* what;
        std::vector<std::string_view> before;
        const char* after;
    } boards[] = {
        {"spawners fill the columns below them", {"***", "...", "..."}, "ooo/ooo/ooo"},
        {"pieces fall, and slide into what nothing else can reach", {"o.o", "o..", "..."}, ".../.../ooo"},
        {"pieces rest on blocks and over holes", {"oo", "# "}, "oo/#."},
        {"pieces slide under a block", {"o#.", "o..", "o.."}, ".#./o../oo."},
        {"spawners fill all that can be reached from the side", {"*#*", "...", "..."}, "o#o/ooo/ooo"},
        {"pieces go where the flow of their cell leads", {"-.o", "^<<"}, "o../..."},
        {"wide pieces fall when there is room under all of them", {"=..", ".=.", "...", "..#"}, ".../=../.=./..#"},
        {"pieces enter a cell without flow and stay there", {"o", "-", "."}, "./o/."},
    };
    for (const auto& board : boards) {
        TestBoard testBoard(board.before);
        EXPECT_LT(testBoard.Settle(), 10'000) << board.what;
        EXPECT_EQ(testBoard.Rows(), board.after) << board.what;
    }
}

/// Returns the times in ms at which a stone changes its cell or comes to rest, as "time event".
std::vector<std::string> RecordMovement(TestBoard& testBoard, Stone& stone, int milliseconds) {
    std::vector<std::string> events;
    const auto record = [&](std::string event) {
        events.push_back(std::to_string(testBoard.game.CurrentTime().Milliseconds) + " " + event);
    };
    // The connections are declared after the list they write to, so they are destroyed before it.
    const Base::Connection owner =
        stone.OwnerChanged.Subscribe([&](Cell*, Cell* cell) { record(cell->Position().ToString()); });
    const Base::Connection rest = stone.Move.MoveStateChanged.Subscribe([&](bool isMoving, MoveCause cause) {
        if (!isMoving) record("stops by " + std::string(cause.Value));
    });
    testBoard.Run(milliseconds);
    return events;
}

TEST(Gravity, FallsAccelerateUpToALimit) {
    // A falling piece takes 200 ms for the first cell, 83 ms for the second, and 64 ms for each further one. It enters
    // a cell at the end of a tick.
    TestBoard testBoard({"o", ".", ".", ".", ".", "."});
    // The piece belongs to the next cell as soon as it sets off, here at 110 ms. The next times
    // are 110 + 200 = 310, then 393, 457 and 521, and it arrives at 585. With ticks of 10 ms,
    // these appear as 310, 400, 460, 530 and 590.
    EXPECT_THAT(
        RecordMovement(testBoard, *testBoard.StoneAt(0, 5), 2000),
        ElementsAre("110 [0, 4]", "310 [0, 3]", "400 [0, 2]", "460 [0, 1]", "530 [0, 0]", "590 stops by gravity"));
}

TEST(Gravity, PiecesOfAColumnStartOneAfterAnother) {
    TestBoard testBoard({"o", "o", "."});
    Stone& upper = *testBoard.StoneAt(0, 2);
    EXPECT_THAT(RecordMovement(testBoard, *testBoard.StoneAt(0, 1), 120), ElementsAre("110 [0, 0]"));
    // Times are those of the game, so this second recording begins at 120 ms. The upper stone
    // starts 110 ms after the lower one and needs 200 ms for its cell: 220 + 200 = 420.
    EXPECT_THAT(RecordMovement(testBoard, upper, 500), ElementsAre("220 [0, 1]", "420 stops by gravity"));
}

TEST(Gravity, PiecesFromBothSidesAlternate) {
    // The first scan runs from the left and asks the left neighbour first. The second one begins on the right.
    TestBoard testBoard({"o#o", "o.o", "o.o"});
    testBoard.Run(110);
    // Skips the top row and its "/". The left stone from (0, 1) has taken the free cell (1, 0), so
    // the right column has not moved.
    EXPECT_EQ(testBoard.Rows().substr(4), "..o/ooo") << testBoard.Rows();
}

TEST(Gravity, BoardsComeToRestWithTicksOfAnyLength) {
    for (const int milliseconds : {5, 30, 90, 100, 1000}) {
        TestBoard testBoard({"o#o", "o.o", "o.o"}); // both sides want to fill the middle
        for (int tick = 0; tick < 400; ++tick) testBoard.game.Tick(DeltaTime(milliseconds));
        EXPECT_TRUE(testBoard.stability.IsStable()) << "with ticks of " << milliseconds << " ms";
        // Only the lowest row is compared, as the length of the ticks may decide which side fills
        // the middle.
        EXPECT_TRUE(testBoard.Rows().ends_with("/ooo"))
            << "with ticks of " << milliseconds << " ms: " << testBoard.Rows();
    }
}

TEST(Gravity, PiecesStopAtWallsBanksAndLockedPieces) {
    const auto level = MakeLevel({"ooo", "..B", "..."});
    // The walls are below (0, 1) and (1, 1) and to the right of (1, 1). "B" is the bank below the
    // right stone.
    AddWall(*level, {0, 1}, BorderDirection::Down);
    AddWall(*level, {1, 1}, BorderDirection::Down);
    AddWall(*level, {1, 1}, BorderDirection::Right);
    TestBoard testBoard(level);
    const auto lock = std::make_shared<ReleasableLock>();
    testBoard.StoneAt(1, 2)->Move.AddLock(lock);
    testBoard.Settle();
    // The left stone stops at the wall below it, the middle one is held by its lock, and the right
    // one stays above the bank.
    EXPECT_EQ(testBoard.Rows(), ".oo/o../...");

    lock->Release();
    for (IBorderObject* wall : testBoard.game.Board().GetBorder({0, 1}, BorderDirection::Down)->Objects())
        wall->Release();
    // This lock ends by itself after 50 ms, so it only delays the left stone. The middle stone now
    // falls one cell and stops at the wall that is still there.
    testBoard.At(0, 0).GetComponent<IGravityFlowCellComponent>()->Lock(DeltaTime(50));
    testBoard.Settle();
    EXPECT_EQ(testBoard.Rows(), "..o/.o./o..");
}

TEST(Gravity, PiecesFallThroughPortals) {
    const auto level = MakeLevel({"o.", "..", "  ", "..", ".."});
    // The entrance is at (0, 3) and the exit at (1, 1). The row of holes between them cannot be
    // crossed by falling.
    AddPortal(*level, {0, 3}, {1, 1});
    TestBoard testBoard(level);
    std::vector<std::string> events;
    Stone& stone = *testBoard.StoneAt(0, 4);
    // Release on the connection leaves the subscription in place; the events still arrive after
    // this statement.
    stone.Teleported.Subscribe([&] { events.push_back("teleported"); }).Release();
    for (Cell* cell : {&testBoard.At(0, 3), &testBoard.At(1, 1)})
        cell->GetFirstObject<IPortalCellObject>()
            ->ObjectTeleported
            .Subscribe([&](const ICellObject& piece) { events.push_back("portal reports " + piece.TypeId().Id); })
            .Release();
    testBoard.Settle();
    EXPECT_EQ(testBoard.Rows(), "../../../../.o");
    // The stone reports first, then both ends of the portal report the same passage.
    EXPECT_THAT(events, ElementsAre("teleported", "portal reports Stone", "portal reports Stone"));

    auto& portals = *testBoard.game.Board().GetComponent<IPortalBoardComponent>();
    int removed = 0;
    // Adds up the ids instead of counting calls: the sum is 1 only if the pair with id 1 is
    // reported, and not twice.
    portals.PortalPairRemoved.Subscribe([&](const auto& entrance, const auto&) { removed += entrance.PortalId(); })
        .Release();
    ASSERT_EQ(portals.GetPairs().size(), 1u);
    portals.GetPairs()[0].Exit.Release();
    EXPECT_EQ(removed, 1);
    EXPECT_EQ(testBoard.At(0, 3).GetFirstObject<IPortalCellObject>(), nullptr)
        << "without its exit, the entrance has to go, too";
}

TEST(Gravity, SpreadsWorkOverSeveralTicks) {
    std::vector<std::string_view> rows(10, "...............");
    rows.front() = "***************";
    TestBoard testBoard(rows);
    EXPECT_LT(testBoard.Settle(), 10'000);
    EXPECT_EQ(testBoard.Rows().find('.'), std::string::npos);
}

TEST(Gravity, IsDeterministic) {
    // The board mixes spawners, blocks, holes and sideways flow, so that many pieces have to
    // choose between ways.
    const std::vector<std::string_view> rows = {"**#** **", "........", "..#..#..", ".>..<...", "...  ..."};
    TestBoard a(rows), b(rows);
    for (int tick = 0; tick < 600; ++tick) {
        // Removes a piece on every 40th tick, at the same place on both boards. At tick 159, for
        // example, this is column 159 / 40 = 3 and row 159 / 120 = 1.
        if (tick % 40 == 39)
            for (TestBoard* testBoard : {&a, &b}) testBoard->Pop(tick / 40 % 8, tick / 120 % 5);
        // The ticks last from 1 to 17 ms, and both games get the same ones. The hashes are
        // compared after each tick, so a failure names the first one that differs.
        a.game.Tick(DeltaTime(tick % 17 + 1));
        b.game.Tick(DeltaTime(tick % 17 + 1));
        ASSERT_EQ(a.game.StateHash(), b.game.StateHash()) << "after tick " << tick;
    }
}

TEST(Gravity, LeavesNoPieceHangingOnAnyBoard) {
    // The fixed seed makes the board number in a message useful: the same program builds the same
    // boards again.
    std::mt19937 random(7);
    // The count must be above 0, as it is the divisor. Results go from 0 to count - 1.
    const auto randomBelow = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    for (int board = 0; board < 150; ++board) {
        const int width = 2 + randomBelow(7), height = 3 + randomBelow(8);
        std::vector<std::string> rows;
        for (int y = 0; y < height; ++y) {
            rows.emplace_back();
            // Of ten characters, six are free cells, two are stones, one is a block and one a
            // hole.
            for (int x = 0; x < width; ++x) rows.back() += "......oo# "[randomBelow(10)];
        }
        for (char& top : rows.front())
            if (randomBelow(3)) top = '*';
        const auto level = MakeLevel({rows.begin(), rows.end()});
        for (int wall = randomBelow(6); wall > 0; --wall)
            AddWall(*level, {randomBelow(width), randomBelow(height)}, BorderDirection::Right);
        for (int wall = randomBelow(6); wall > 0; --wall)
            AddWall(*level, {randomBelow(width), randomBelow(height)}, BorderDirection::Down);
        // Every second board or so gets a portal. Its exit is below its entrance: with a height of
        // 10, the entrance is in row 5 and the exit in one of the rows 0 to 4. The height is at
        // least 3, so height / 2 is never 0.
        if (randomBelow(2))
            AddPortal(*level, {randomBelow(width), height / 2}, {randomBelow(width), randomBelow(height / 2)});

        TestBoard testBoard(level);
        auto& gravity = *testBoard.game.Board().GetComponent<IGravityBoardComponent>();
        auto& topology = *testBoard.game.Board().GetComponent<ITopologyBoardComponent>();
        // Each round lets the board settle, checks it, and then removes up to nine pieces, so that
        // the next round starts from a disturbed board.
        for (int round = 0; round < 5; ++round) {
            ASSERT_LT(testBoard.Settle(), 60'000) << "board " << board << " never rests: " << testBoard.Rows();
            // A piece hangs if gravity could still move it down along a connection that is not
            // locked. Sideways connections are not checked.
            for (Cell& cell : testBoard.game.Board().AllCells())
                for (const IEdge* edge : topology.GetNode(cell.Position())->DirectConnections())
                    ASSERT_FALSE(edge->DirectionIn == Direction::Bottom && !edge->IsLocked() &&
                                 gravity.CanTransit(cell, edge->To.Cell))
                        << "board " << board << ", a piece hangs at " << cell.Position().ToString() << ": "
                        << testBoard.Rows();
            for (int pops = randomBelow(10); pops > 0; --pops) testBoard.Pop(randomBelow(width), randomBelow(height));
        }
    }
}

} // namespace
} // namespace Stones
