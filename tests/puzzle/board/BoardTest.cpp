/*
 * Checks the geometry of the board, the walls on its borders, and the order in which objects get
 * their turn in a tick. The first part looks up cells and borders by position and follows the
 * events that walls report. The second part defines small objects whose clocks count ticks and can
 * run a function during one, so that objects rest, wake, vanish or appear while the board is being
 * walked through.
 */
#include "puzzle/board/Board.h"

#include "tests/puzzle/board/Layers.h"

#include <gmock/gmock.h>

#include <climits>

namespace {

using namespace Layers;
using testing::ElementsAre;

TEST(Board, BordersLieBetweenAndAroundTheCells) {
    Game game(MakeRules(), MakeLevel(3, 2));
    Board& board = game.Board();
    // Two rows of 4 upright borders and three rows of 3 level ones: 8 + 9 = 17.
    EXPECT_EQ(board.AllBorders().size(), 17u);
    for (const Border& border : board.AllBorders()) EXPECT_EQ(board.GetBorder(border.Position()), &border);
    // Level borders have an even y and upright ones an odd y. Cell row 0 thus has its lower border
    // at 0, its sides at 1 and its upper border at 2. An even row holds only x from 0 to 2, an odd
    // one also 3.
    EXPECT_EQ(board.GetBorder(BorderPosition{3, 0}), nullptr);
    EXPECT_EQ(board.GetBorder(BorderPosition{3, 1}), board.GetBorder(CellPosition{2, 0}, BorderDirection::Right));
    EXPECT_EQ(board.GetBorder(BorderPosition{0, 5}), nullptr);
    EXPECT_FALSE(board.IsCorrectBorderPosition({3, 1})) << "the position must be checked as if it were that of a cell";

    EXPECT_EQ(board.GetCell({1, 2}, BorderDirection::Up), board.GetCell(CellPosition{1, 1}));
    EXPECT_EQ(board.GetCell({1, 2}, BorderDirection::Down), board.GetCell(CellPosition{1, 0}));
    EXPECT_EQ(board.GetCell({1, 3}, BorderDirection::Left), board.GetCell(CellPosition{0, 1}));
    EXPECT_EQ(board.GetCell({1, 0}, BorderDirection::Down), nullptr);
    EXPECT_EQ(board.GetCell(CellPosition::Invalid), nullptr);

    // Cell (0, 2) lies outside the board, yet its lower border is the upper one of (0, 1) and is
    // found. The same detour from below, through (0, -1), must throw.
    EXPECT_EQ(board.GetBorder(CellPosition{0, 2}, BorderDirection::Down),
              board.GetBorder(CellPosition{0, 1}, BorderDirection::Up));
    EXPECT_THROW(board.GetBorder(CellPosition{0, -1}, BorderDirection::Up), std::logic_error);
    EXPECT_THROW(board.GetBorder(CellPosition{3, 0}, BorderDirection::Right), std::out_of_range);
}

TEST(Board, KnowsTheBoundsOfItsActiveCells) {
    const auto level = MakeLevel(4, 7);
    for (int x = 0; x < 4; ++x)
        for (int y = 0; y < 7; ++y) level->GameData->BoardData->GetCellDataAt(x, y).IsActive = x == 2 && y == 5;
    // The order is lowest and highest x, then lowest and highest y. Without an active cell the
    // lowest stays at INT_MAX and the highest at INT_MIN, so callers get a range with its ends
    // reversed.
    EXPECT_EQ(Game(MakeRules(), level).Board().Bounds(), (Board::BoardBounds{2, 2, 5, 5}));
    EXPECT_EQ(Game(MakeRules(), MakeLevel(0, 0)).Board().Bounds(),
              (Board::BoardBounds{INT_MAX, INT_MIN, INT_MAX, INT_MIN}));
}

TEST(Border, ContainsWalls) {
    TestBoard testBoard;
    Border& border = testBoard.BorderAt(1, 1);
    IBorderObject& low = testBoard.Put<WallData<2>>(border);
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("owner Low", "moved Low", "added Low"));
    EXPECT_TRUE(border.IsEmpty()) << "IsEmpty() must return the state at the beginning of the game";
    EXPECT_FALSE(border.CanAttach(testBoard.Make<WallData<2>>()));

    testBoard.BorderAt(2, 1).LockByDelay(DeltaTime(100));
    EXPECT_FALSE(testBoard.BorderAt(2, 1).CanAttach(low));
    testBoard.game.Tick(DeltaTime(100));
    EXPECT_TRUE(testBoard.BorderAt(2, 1).CanAttach(low));
    // A wall that moves from one border to another reports its owner and position but no second
    // "added".
    testBoard.BorderAt(2, 1).Attach(low);
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("owner Low", "moved Low"));
    border.Attach(low);
    testBoard.Put<WallData<7>>(border);
    testBoard.TakeEvents();
    // Switching the border off destroys its walls from the top down, each one completely before
    // the next.
    border.SetActive(false);
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("destroyed High", "owner High", "released High", "destroyed Low",
                                                    "owner Low", "released Low"));
}

// Ticking.

class ClockData : public CellObjectComponentData<ClockData> {
public:
    static constexpr std::string_view Name = "Clock";
};

/// Counts its ticks. Calls `next` once, in the next tick.
class Clock : public CellObjectComponent<ClockData> {
public:
    using CellObjectComponent::CellObjectComponent;
    int ticks = 0;
    std::function<void()> next;

    void Tick(DeltaTime) override {
        ++ticks;
        // `next` is emptied before the call, so the function may set a new one for a later tick
        // and stays alive while it runs.
        if (next) std::exchange(next, nullptr)();
    }
};

class ClockFeature : public CellObjectComponentFeature<ClockFeature, Clock> {};

template <int number>
class TowerData : public CellObjectData<TowerData<number>> {
public:
    static constexpr std::string_view Name = number ? "Tower" : "Church";
};

template <int number>
class Tower : public CellObject<TowerData<number>> {
public:
    explicit Tower(const Origin& origin) : CellObject<TowerData<number>>(origin), clock(this->template Add<Clock>()) {}
    Clock* clock;
};

template <int number>
class TowerFeature : public CellObjectFeature<TowerFeature<number>, Tower<number>> {};

class TickingObjects : public testing::Test {
protected:
    TickingObjects() : game(Rules(), MakeLevel(3, 1)) { game.Start(); }

    static std::shared_ptr<GameRules> Rules() {
        auto rules = std::make_shared<GameRules>();
        rules->Add<ClockFeature>();
        rules->Add<TowerFeature<0>>();
        rules->Add<TowerFeature<1>>();
        return rules;
    }

    template <int number>
    Clock& Build(int x) {
        auto* tower = game.Factory().Construct<Tower<number>>(TowerData<number>());
        game.Board().GetCell(CellPosition{x, 0})->Attach(*tower);
        return *tower->clock;
    }

    Game game;
};

TEST_F(TickingObjects, RestingObjectsAreSkippedUntilTheyWake) {
    Clock &left = Build<0>(0), &middle = Build<0>(1), &right = Build<0>(2);
    for (Clock* clock : {&left, &middle, &right}) clock->Rest();
    game.Tick(DeltaTime(1));
    EXPECT_EQ(left.ticks + middle.ticks + right.ticks, 0);

    // Turns go from left to right. In this tick the middle wakes both neighbours: the right one is
    // still to come and ticks at once, the left one has been passed and waits. The next tick then
    // reaches all three.
    middle.next = [&] {
        left.Wake();
        right.Wake();
    };
    middle.Wake();
    game.Tick(DeltaTime(1));
    EXPECT_EQ(left.ticks, 0) << "an object that wakes after its turn must wait for the next tick";
    EXPECT_EQ(right.ticks, 1);
    game.Tick(DeltaTime(1));
    EXPECT_EQ(left.ticks, 1);

    right.Rest();
    middle.next = [&] { middle.Rest(); };
    game.Tick(DeltaTime(1));
    game.Tick(DeltaTime(1));
    EXPECT_EQ(middle.ticks, 3);
    EXPECT_EQ(right.ticks, 2);
}

TEST_F(TickingObjects, ObjectsMayChangeTheirCellDuringATick) {
    Clock &church = Build<0>(0), &tower = Build<1>(0);
    Clock* built = nullptr;
    // The church removes itself during its own turn and puts a new one into the same cell. The
    // tower must not lose its turn through this, and the new church already ticks in the same
    // round.
    church.next = [&] {
        church.Owner()->Release();
        built = &Build<0>(0);
    };
    game.Tick(DeltaTime(1));
    EXPECT_EQ(tower.ticks, 1);
    EXPECT_EQ(built->ticks, 1);
    game.Tick(DeltaTime(1));
    EXPECT_EQ(church.ticks, 1);
    EXPECT_EQ(built->ticks, 2);
}

} // namespace
