/*
 * Tests the graph of cells along which pieces move. Nodes stand for cells, and edges link them to
 * their straight and diagonal neighbours; a locked edge can open again, whereas a destroyed one is
 * gone from the lists. The fixture's tests change edges and flows on a running, empty board of
 * three by three cells. The wall test builds a new board of two by two for each case, since
 * AddWall() works on the level before the game starts.
 */
#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

namespace Stones {
namespace {

using testing::ElementsAre;

// Horizontal covers both left and right, so no single neighbour fits and the cell itself comes
// back.
static_assert(GetAdjacent({3, 3}, Direction::Horizontal) == CellPosition{3, 3});
// Only the signs count, not the lengths: (-3, 7) is left and up.
static_assert(ToDirection({-3, 7}) == Direction::LeftUp && ToDirection({0, 0}) == Direction::None);
// A diagonal has no reverse here and gives None.
static_assert(Reverse(Direction::Left) == Direction::Right && Reverse(Direction::RightUp) == Direction::None);
static_assert(Rotate90CW(Direction::Left) == Direction::Up && Rotate90CCW(Direction::Up) == Direction::Left);

class TopologyTest : public testing::Test {
protected:
    explicit TopologyTest(std::shared_ptr<LevelData> level = MakeLevel({"...", "...", "..."})) : testBoard(level) {}

    INode& At(int x, int y) { return *testBoard.game.Board().GetComponent<ITopologyBoardComponent>()->GetNode({x, y}); }

    /// Returns the connection from one cell to its neighbour, or null.
    IEdge* EdgeBetween(INode& from, INode& to) {
        // Nodes are compared by address. Null is how the tests see that an edge was removed, so a
        // caller may use the result directly only where the edge must exist.
        for (const auto* edges : {&from.DirectConnections(), &from.DiagonalConnections()})
            for (IEdge* edge : *edges)
                if (&edge->To == &to) return edge;
        return nullptr;
    }

    TestBoard testBoard;
};

TEST_F(TopologyTest, ConnectsEachCellToItsNeighbours) {
    std::vector<CellPosition> from;
    for (const IEdge* edge : At(1, 1).IncomingDirectConnections()) from.push_back(edge->From.Cell.Position());
    // The order is by x, then by y.
    EXPECT_THAT(from, ElementsAre(CellPosition{0, 1}, CellPosition{1, 0}, CellPosition{1, 2}, CellPosition{2, 1}))
        << "gravity depends on this order";
    EXPECT_EQ(At(0, 0).DiagonalConnections().size(), 1u);
    EXPECT_EQ(At(1, 1).DiagonalConnections().size(), 4u);
}

TEST_F(TopologyTest, RemovingAConnectionRemovesItsReverse) {
    // Both sides are given as Bottom, so the edge counts as straight although the cells lie
    // diagonally.
    IEdge& portal = At(0, 0).ConnectTo(At(2, 2), Direction::Bottom, Direction::Bottom);
    EXPECT_FALSE(portal.IsDiagonal());
    portal.Destroy();
    // A second call must have no effect.
    portal.Destroy();
    EXPECT_EQ(EdgeBetween(At(0, 0), At(2, 2)), nullptr);

    EdgeBetween(At(1, 1), At(1, 2))->Destroy();
    EXPECT_EQ(EdgeBetween(At(1, 1), At(1, 2)), nullptr);
    EXPECT_EQ(EdgeBetween(At(1, 2), At(1, 1)), nullptr);
    EXPECT_EQ(At(1, 1).IncomingDirectConnections().size(), 3u);
    EXPECT_EQ(At(1, 1).DirectConnections().size(), 3u);
}

TEST_F(TopologyTest, PinnedCellLocksItsStraightConnections) {
    const auto pin = std::make_shared<ReleasableLock>();
    At(1, 1).Cell.GetComponent<IGravityFlowCellComponent>()->Pin(pin);
    EXPECT_TRUE(EdgeBetween(At(1, 1), At(1, 0))->IsLocked());
    EXPECT_TRUE(EdgeBetween(At(0, 1), At(1, 1))->IsLocked());
    EXPECT_FALSE(EdgeBetween(At(1, 1), At(0, 0))->IsLocked());
    EXPECT_FALSE(EdgeBetween(At(0, 0), At(0, 1))->IsLocked());
    pin->Release();
    EXPECT_FALSE(EdgeBetween(At(1, 1), At(1, 0))->IsLocked());
}

TEST_F(TopologyTest, KnowsTheFlowOfCells) {
    Cell& middle = testBoard.At(1, 1);
    for (const auto& [x, y, flow] :
         {std::tuple{1, 2, Direction::Bottom}, {2, 1, Direction::Left}, {1, 0, Direction::Up}})
        testBoard.At(x, y).GetComponent<IGravityFlowCellComponent>()->SetDirection(flow);
    // (0, 1) is missing because its flow still goes down, past the middle. (1, 0) is input and
    // output at once: it flows up while the middle flows down.
    EXPECT_THAT(GetFlowInputs(middle), ElementsAre(&testBoard.At(1, 2), &testBoard.At(2, 1), &testBoard.At(1, 0)));
    EXPECT_EQ(GetFlowOutput(middle), &testBoard.At(1, 0));
    // The bottom row flows off the board, which gives null.
    EXPECT_EQ(GetFlowOutput(testBoard.At(0, 0)), nullptr);
}

/// Checks which diagonal connections around the corner at (1, 1) are closed by walls.
TEST(Wall, BlocksItsBorderAndEnclosedCorners) {
    using enum BorderDirection;
    struct WallAt {
        CellPosition cell;
        BorderDirection side;
    };
    const WallAt underLeft{{0, 1}, Down}, underRight{{1, 1}, Down}, aboveCorner{{0, 1}, Right};
    // A diagonal closes when both ways around the corner are blocked. With the angle, (1, 1) can't
    // get to (0, 0) through (0, 1) or (1, 0), while (0, 1) still gets to (1, 0) through (0, 0).
    const struct {
        const char* what;
        std::vector<WallAt> walls;
        bool isSlideLeftLocked, isSlideRightLocked; // (1, 1) to (0, 0), and (0, 1) to (1, 0)
    } cases[] = {
        {"one wall closes no corner", {underRight}, false, false},
        {"two in a row close both diagonals past their end", {underLeft, underRight}, true, true},
        {"an angle closes the diagonal out of it", {underRight, aboveCorner}, true, false},
    };
    for (const auto& [what, walls, isSlideLeftLocked, isSlideRightLocked] : cases) {
        const auto level = MakeLevel({"..", ".."});
        for (const auto& [cell, side] : walls) AddWall(*level, cell, side);
        TestBoard testBoard(level);
        auto& topology = *testBoard.game.Board().GetComponent<ITopologyBoardComponent>();
        const auto isLocked = [&](CellPosition from, CellPosition to) {
            const INode& node = *topology.GetNode(from);
            for (const auto* edges : {&node.DirectConnections(), &node.DiagonalConnections()})
                for (const IEdge* edge : *edges)
                    if (edge->To.Cell.Position() == to) return edge->IsLocked();
            // A missing edge counts as locked, so the expectations of an open one also prove that
            // it exists.
            return true;
        };
        const CellPosition lowerLeft{0, 0}, lowerRight{1, 0}, upperLeft{0, 1}, upperRight{1, 1};
        // The wall under (1, 1) is part of all three cases.
        EXPECT_TRUE(isLocked(upperRight, lowerRight) && isLocked(lowerRight, upperRight)) << what;
        EXPECT_EQ(isLocked(upperRight, lowerLeft), isSlideLeftLocked) << what;
        EXPECT_EQ(isLocked(lowerLeft, upperRight), isSlideLeftLocked) << what;
        EXPECT_EQ(isLocked(upperLeft, lowerRight), isSlideRightLocked) << what;
        EXPECT_EQ(isLocked(lowerRight, upperLeft), isSlideRightLocked) << what;

        // Neighbours share their border, so the wall added below (1, 1) is found above (1, 0). The
        // upright wall of the third case stays.
        for (const CellPosition cell : {lowerLeft, lowerRight})
            for (IBorderObject* wall : testBoard.game.Board().GetBorder(cell, Up)->Objects()) wall->Release();
        EXPECT_FALSE(isLocked(upperRight, lowerRight)) << what;
    }
}

} // namespace
} // namespace Stones
