#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

namespace Stones {
namespace {

using testing::ElementsAre;

static_assert(GetAdjacent({3, 3}, Direction::Horizontal) == CellPosition{3, 3});
static_assert(ToDirection({-3, 7}) == Direction::LeftUp && ToDirection({0, 0}) == Direction::None);
static_assert(Reverse(Direction::Left) == Direction::Right && Reverse(Direction::RightUp) == Direction::None);
static_assert(Rotate90CW(Direction::Left) == Direction::Up && Rotate90CCW(Direction::Up) == Direction::Left);

class TopologyTest : public testing::Test {
protected:
    explicit TopologyTest(std::shared_ptr<LevelData> level = MakeLevel({"...", "...", "..."})) : table(level) {}

    INode& At(int x, int y) { return *table.game.Board().GetComponent<ITopologyBoardComponent>()->GetNode({x, y}); }

    /// Returns the way from one cell to its neighbour, or null.
    IEdge* Way(INode& from, INode& to) {
        for (const auto* edges : {&from.DirectConnections(), &from.DiagonalConnections()})
            for (IEdge* edge : *edges)
                if (&edge->To == &to) return edge;
        return nullptr;
    }

    Table table;
};

TEST_F(TopologyTest, ConnectsEachCellToItsNeighbours) {
    std::vector<CellPosition> from;
    for (const IEdge* edge : At(1, 1).IncomingDirectConnections()) from.push_back(edge->From.Cell.Position());
    EXPECT_THAT(from, ElementsAre(CellPosition{0, 1}, CellPosition{1, 0}, CellPosition{1, 2}, CellPosition{2, 1}))
        << "gravity depends on this order";
    EXPECT_EQ(At(0, 0).DiagonalConnections().size(), 1u);
    EXPECT_EQ(At(1, 1).DiagonalConnections().size(), 4u);
}

TEST_F(TopologyTest, RemovingAConnectionRemovesItsReverse) {
    IEdge& portal = At(0, 0).ConnectTo(At(2, 2), Direction::Bottom, Direction::Bottom);
    EXPECT_FALSE(portal.IsDiagonal());
    portal.Destroy();
    portal.Destroy();
    EXPECT_EQ(Way(At(0, 0), At(2, 2)), nullptr);

    Way(At(1, 1), At(1, 2))->Destroy();
    EXPECT_EQ(Way(At(1, 1), At(1, 2)), nullptr);
    EXPECT_EQ(Way(At(1, 2), At(1, 1)), nullptr);
    EXPECT_EQ(At(1, 1).IncomingDirectConnections().size(), 3u);
    EXPECT_EQ(At(1, 1).DirectConnections().size(), 3u);
}

TEST_F(TopologyTest, PinnedCellLocksItsStraightConnections) {
    const auto pin = std::make_shared<ReleasableLock>();
    At(1, 1).Cell.GetComponent<IGravityFlowCellComponent>()->Pin(pin);
    EXPECT_TRUE(Way(At(1, 1), At(1, 0))->IsLocked());
    EXPECT_TRUE(Way(At(0, 1), At(1, 1))->IsLocked());
    EXPECT_FALSE(Way(At(1, 1), At(0, 0))->IsLocked());
    EXPECT_FALSE(Way(At(0, 0), At(0, 1))->IsLocked());
    pin->Release();
    EXPECT_FALSE(Way(At(1, 1), At(1, 0))->IsLocked());
}

TEST_F(TopologyTest, KnowsTheFlowOfCells) {
    Cell& middle = table.At(1, 1);
    for (const auto& [x, y, flow] :
         {std::tuple{1, 2, Direction::Bottom}, {2, 1, Direction::Left}, {1, 0, Direction::Up}})
        table.At(x, y).GetComponent<IGravityFlowCellComponent>()->SetDirection(flow);
    EXPECT_THAT(GetFlowInputs(middle), ElementsAre(&table.At(1, 2), &table.At(2, 1), &table.At(1, 0)));
    EXPECT_EQ(GetFlowOutput(middle), &table.At(1, 0));
    EXPECT_EQ(GetFlowOutput(table.At(0, 0)), nullptr);
}

/// Checks which diagonal ways around the corner at (1, 1) are closed by walls.
TEST(Wall, BlocksItsBorderAndEnclosedCorners) {
    using enum BorderDirection;
    struct WallAt {
        CellPosition cell;
        BorderDirection side;
    };
    const WallAt underLeft{{0, 1}, Down}, underRight{{1, 1}, Down}, aboveCorner{{0, 1}, Right};
    const struct {
        const char* what;
        std::vector<WallAt> walls;
        bool isSlideLeftLocked, isSlideRightLocked; // (1, 1) to (0, 0), and (0, 1) to (1, 0)
    } cases[] = {
        {"one wall closes no corner", {underRight}, false, false},
        {"two in a row close both ways past their end", {underLeft, underRight}, true, true},
        {"an angle closes the way out of it", {underRight, aboveCorner}, true, false},
    };
    for (const auto& [what, walls, isSlideLeftLocked, isSlideRightLocked] : cases) {
        const auto level = MakeLevel({"..", ".."});
        for (const auto& [cell, side] : walls) AddWall(*level, cell, side);
        Table table(level);
        auto& topology = *table.game.Board().GetComponent<ITopologyBoardComponent>();
        const auto isLocked = [&](CellPosition from, CellPosition to) {
            const INode& node = *topology.GetNode(from);
            for (const auto* edges : {&node.DirectConnections(), &node.DiagonalConnections()})
                for (const IEdge* edge : *edges)
                    if (edge->To.Cell.Position() == to) return edge->IsLocked();
            return true;
        };
        const CellPosition a{0, 0}, b{1, 0}, c{0, 1}, d{1, 1};
        EXPECT_TRUE(isLocked(d, b) && isLocked(b, d)) << what;
        EXPECT_EQ(isLocked(d, a), isSlideLeftLocked) << what;
        EXPECT_EQ(isLocked(a, d), isSlideLeftLocked) << what;
        EXPECT_EQ(isLocked(c, b), isSlideRightLocked) << what;
        EXPECT_EQ(isLocked(b, c), isSlideRightLocked) << what;

        for (const CellPosition cell : {a, b})
            for (IBorderObject* wall : table.game.Board().GetBorder(cell, Up)->Objects()) wall->Release();
        EXPECT_FALSE(isLocked(d, b)) << what;
    }
}

} // namespace
} // namespace Stones
