#include "tests/match3/rules/movement/Stones.h"

#include <gmock/gmock.h>

#include <random>
#include <string>
#include <vector>

namespace Stones {
namespace {

using testing::ElementsAre;

TEST(Gravity, AllBoardsComeToRest) {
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
        Table table(board.before);
        EXPECT_LT(table.Settle(), 10'000) << board.what;
        EXPECT_EQ(table.Rows(), board.after) << board.what;
    }
}

/// Returns the times in ms at which a stone changes its cell or comes to rest, as "time event".
std::vector<std::string> Follow(Table& table, Stone& stone, int milliseconds) {
    std::vector<std::string> events;
    const auto tell = [&](std::string event) {
        events.push_back(std::to_string(table.game.CurrentTime().Milliseconds) + " " + event);
    };
    const Base::Connection owner =
        stone.OwnerChanged.Subscribe([&](Cell*, Cell* cell) { tell(cell->Position().ToString()); });
    const Base::Connection rest = stone.Move.MoveStateChanged.Subscribe([&](bool isMoving, MoveCause cause) {
        if (!isMoving) tell("stops by " + std::string(cause.Value));
    });
    table.Run(milliseconds);
    return events;
}

TEST(Gravity, FallsAccelerateUpToALimit) {
    // One cell from rest takes 200 ms, the next 83 ms, and so on until 2 cells are passed. Legs end with a tick.
    Table table({"o", ".", ".", ".", ".", "."});
    EXPECT_THAT(
        Follow(table, *table.StoneAt(0, 5), 2000),
        ElementsAre("110 [0, 4]", "310 [0, 3]", "400 [0, 2]", "460 [0, 1]", "530 [0, 0]", "590 stops by gravity"));
}

TEST(Gravity, PiecesOfAColumnStartOneAfterAnother) {
    Table table({"o", "o", "."});
    Stone& upper = *table.StoneAt(0, 2);
    EXPECT_THAT(Follow(table, *table.StoneAt(0, 1), 120), ElementsAre("110 [0, 0]"));
    EXPECT_THAT(Follow(table, upper, 500), ElementsAre("220 [0, 1]", "420 stops by gravity"));
}

TEST(Gravity, PiecesFromBothSidesAlternate) {
    // The first look runs from the left and asks the left neighbour first. A second one comes from the right.
    Table table({"o#o", "o.o", "o.o"});
    table.Run(110);
    EXPECT_EQ(table.Rows().substr(4), "..o/ooo") << table.Rows();
}

TEST(Gravity, BoardsComeToRestWithTicksOfAnyLength) {
    for (const int milliseconds : {5, 30, 90, 100, 1000}) {
        Table table({"o#o", "o.o", "o.o"}); // both sides want to fill the middle
        for (int tick = 0; tick < 400; ++tick) table.game.Tick(DeltaTime(milliseconds));
        EXPECT_TRUE(table.stability.IsStable()) << milliseconds;
        EXPECT_TRUE(table.Rows().ends_with("/ooo")) << milliseconds << ": " << table.Rows();
    }
}

TEST(Gravity, PiecesStopAtWallsBanksAndLockedPieces) {
    const auto level = MakeLevel({"ooo", "..B", "..."});
    AddWall(*level, {0, 1}, BorderDirection::Down);
    AddWall(*level, {1, 1}, BorderDirection::Down);
    AddWall(*level, {1, 1}, BorderDirection::Right);
    Table table(level);
    const auto lock = std::make_shared<ReleasableLock>();
    table.StoneAt(1, 2)->Move.AddLock(lock);
    table.Settle();
    EXPECT_EQ(table.Rows(), ".oo/o../...");

    lock->Release();
    for (IBorderObject* wall : table.game.Board().GetBorder({0, 1}, BorderDirection::Down)->Objects()) wall->Release();
    table.At(0, 0).GetComponent<IGravityFlowCellComponent>()->Lock(DeltaTime(50));
    table.Settle();
    EXPECT_EQ(table.Rows(), "..o/.o./o..");
}

TEST(Gravity, PiecesFallThroughPortals) {
    const auto level = MakeLevel({"o.", "..", "  ", "..", ".."});
    AddPortal(*level, {0, 3}, {1, 1});
    Table table(level);
    std::vector<std::string> events;
    Stone& stone = *table.StoneAt(0, 4);
    stone.Teleported.Subscribe([&] { events.push_back("teleported"); }).Release();
    for (Cell* cell : {&table.At(0, 3), &table.At(1, 1)})
        cell->GetFirstObject<IPortalCellObject>()
            ->ObjectTeleported
            .Subscribe([&](const ICellObject& piece) { events.push_back("told of " + piece.TypeId().Id); })
            .Release();
    table.Settle();
    EXPECT_EQ(table.Rows(), "../../../../.o");
    EXPECT_THAT(events, ElementsAre("teleported", "told of Stone", "told of Stone"));

    auto& portals = *table.game.Board().GetComponent<IPortalBoardComponent>();
    int removed = 0;
    portals.PortalPairRemoved.Subscribe([&](const auto& entrance, const auto&) { removed += entrance.PortalId(); })
        .Release();
    ASSERT_EQ(portals.GetPairs().size(), 1u);
    portals.GetPairs()[0].Exit.Release();
    EXPECT_EQ(removed, 1);
    EXPECT_EQ(table.At(0, 3).GetFirstObject<IPortalCellObject>(), nullptr)
        << "without its exit, the entrance has to go, too";
}

TEST(Gravity, SpreadsWorkOverSeveralTicks) {
    std::vector<std::string_view> rows(10, "...............");
    rows.front() = "***************";
    Table table(rows);
    EXPECT_LT(table.Settle(), 10'000);
    EXPECT_EQ(table.Rows().find('.'), std::string::npos);
}

TEST(Gravity, IsDeterministic) {
    const std::vector<std::string_view> rows = {"**#** **", "........", "..#..#..", ".>..<...", "...  ..."};
    Table a(rows), b(rows);
    for (int tick = 0; tick < 600; ++tick) {
        if (tick % 40 == 39)
            for (Table* table : {&a, &b}) table->Pop(tick / 40 % 8, tick / 120 % 5);
        a.game.Tick(DeltaTime(tick % 17 + 1));
        b.game.Tick(DeltaTime(tick % 17 + 1));
        ASSERT_EQ(a.game.StateHash(), b.game.StateHash()) << tick;
    }
}

TEST(Gravity, LeavesNoPieceHangingOnAnyBoard) {
    std::mt19937 random(7);
    const auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    for (int board = 0; board < 150; ++board) {
        const int width = 2 + any(7), height = 3 + any(8);
        std::vector<std::string> rows;
        for (int y = 0; y < height; ++y) {
            rows.emplace_back();
            for (int x = 0; x < width; ++x) rows.back() += "......oo# "[any(10)];
        }
        for (char& top : rows.front())
            if (any(3)) top = '*';
        const auto level = MakeLevel({rows.begin(), rows.end()});
        for (int wall = any(6); wall > 0; --wall) AddWall(*level, {any(width), any(height)}, BorderDirection::Right);
        for (int wall = any(6); wall > 0; --wall) AddWall(*level, {any(width), any(height)}, BorderDirection::Down);
        if (any(2)) AddPortal(*level, {any(width), height / 2}, {any(width), any(height / 2)});

        Table table(level);
        auto& gravity = *table.game.Board().GetComponent<IGravityBoardComponent>();
        auto& topology = *table.game.Board().GetComponent<ITopologyBoardComponent>();
        for (int round = 0; round < 5; ++round) {
            ASSERT_LT(table.Settle(), 60'000) << board << " " << table.Rows();
            for (Cell& cell : table.game.Board().AllCells())
                for (const IEdge* edge : topology.GetNode(cell.Position())->DirectConnections())
                    ASSERT_FALSE(edge->DirectionIn == Direction::Bottom && !edge->IsLocked() &&
                                 gravity.CanTransit(cell, edge->To.Cell))
                        << board << " " << cell.Position().ToString() << " " << table.Rows();
            for (int pops = any(10); pops > 0; --pops) table.Pop(any(width), any(height));
        }
    }
}

} // namespace
} // namespace Stones
