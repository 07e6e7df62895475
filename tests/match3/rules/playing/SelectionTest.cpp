/*
 * Checks how swipes, taps and drags turn into swaps, triggered pieces and spent moves. A test
 * hands commands to the game through a Player, runs it for a chosen time and compares the rows,
 * the moves left or the events that a GestureRecorder has collected. The times matter: with the
 * standard rules a swap is over after 21 ticks of 10 ms, so 200 ms is just before its end and 220
 * ms just after. The last test replaces the selection feature by one that selects with the first
 * tap and swaps with the second.
 */
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/UserInputLock.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// Records the events that tell views of the player's gestures.
class GestureRecorder {
public:
    explicit GestureRecorder(Player& player) {
        const auto record = [this](std::string what, CellPosition cell) { events.push_back(what + cell.ToString()); };
        auto& bus = player.game.EventBus();
        connections += bus.Subscribe<SwipeEvent>([=](const SwipeEvent& event) {
            record(event.IsReverse ? "back " : event.IsValid ? "swap " : "refused ", event.From);
        });
        // Passes no cell: an empty position prints as [0, 0], so "touch [0, 0]" doesn't tell where
        // the tap was.
        connections +=
            bus.Subscribe<TapEvent>([=](const TapEvent& event) { record(event.IsFirstTap ? "touch " : "again ", {}); });
        connections += player.selection.BeforeTap.Subscribe([=](CellPosition cell) { record("before ", cell); });
        connections += player.selection.Tapped.Subscribe([=](CellPosition cell) { record("tapped ", cell); });
        connections += player.selection.DoubleTapped.Subscribe([=](CellPosition cell) { record("double ", cell); });
    }

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

private:
    std::vector<std::string> events;
    Base::Connections connections;
};

TEST(SelectionTest, KeepsAMatchingSwap) {
    Player player({"gbg", "rrb", "bgr"});
    GestureRecorder gestures(player);
    player.Swipe({2, 0}, {2, 1});
    player.Run(200);
    EXPECT_EQ(player.Rows(), "gbg/rrb/bgr") << "pieces change their cells only at the end of the swap";
    // This tick ends the swap: the middle row becomes rrr and is removed at once. The top row then
    // falls by one, and no spawner fills the gap.
    player.Run(10);
    EXPECT_EQ(player.Rows(), "gbg/.../bgb");
    player.Settle();
    EXPECT_EQ(player.Rows(), ".../gbg/bgb");
    EXPECT_EQ(player.MovesLeft(), 4);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("swap [2, 0]"));
}

TEST(SelectionTest, RevertsASwapWithoutAMatch) {
    Player player({"gb", "rg"});
    GestureRecorder gestures(player);
    ICellObject* piece = player.At(0, 0).FindTopObject();
    player.Swipe({0, 0}, {0, 1});
    player.Run(220);
    EXPECT_EQ(piece->Owner(), &player.At(0, 1));
    player.Settle();
    EXPECT_EQ(piece->Owner(), &player.At(0, 0));
    EXPECT_EQ(player.MovesLeft(), 5);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("swap [0, 0]", "back [0, 0]"));

    player.Swipe({0, 0}, {0, 1}); // and again
    player.Settle();
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("swap [0, 0]", "back [0, 0]"));
}

TEST(SelectionTest, RefusesImpossibleSwaps) {
    struct Case {
        const char* what;
        std::function<void(Player&)> prepare;
        std::string row = "rgb";
    };
    const auto lock = std::make_shared<ReleasableLock>();
    const auto removePieces = [](Player& p) {
        for (const int x : {0, 1}) p.At(x, 0).FindTopObject()->Release();
    };
    const Case cases[] = {
        {"a bank", [](Player&) {}, "rBb"},
        {"a hole", [](Player&) {}, "r#b"},
        {"a wall", [](Player&) {}, "|gb"},
        {"two empty cells", removePieces},
        {"a locked cell", [&](Player& p) { p.At(1, 0).TryLock(lock); }},
        {"a pinned cell", [&](Player& p) { p.At(1, 0).GetComponent<IGravityFlowCellComponent>()->Pin(lock); }},
        {"a piece that is held",
         [&](Player& p) { p.At(0, 0).FindObjectComponent<IMoveCellObjectComponent>()->AddLock(lock); }},
        {"a target",
         [](Player& p) {
             p.board.GetComponent<ITargetsManagerBoardComponent>()->ReserveCell({1, 0});
         }},
    };
    // Rows other than "rgb" are refused as they stand. The rest can be swapped until prepare() has
    // run, which shows that the refusal comes from what it did.
    for (auto& [what, prepare, row] : cases) {
        Player player(std::vector{row});
        EXPECT_EQ(player.selection.CanSwap({0, 0}, {1, 0}), row == "rgb") << what;
        prepare(player);
        EXPECT_FALSE(player.selection.CanSwap({0, 0}, {1, 0})) << what;
        // Read after prepare(), which may have removed pieces: "rgb" is then "..b".
        const std::string rows = player.Rows();
        GestureRecorder gestures(player);
        player.Swipe({0, 0}, {1, 0});
        player.Run(10);
        EXPECT_THAT(gestures.TakeEvents(), ElementsAre("refused [0, 0]")) << what;
        player.Run(500);
        EXPECT_EQ(player.Rows(), rows) << what;
    }
}

TEST(SelectionTest, MovesAPieceIntoAnEmptyCell) {
    Player player({"g.g", "bgb"});
    player.Swipe({2, 1}, {1, 1});
    // Stops at tick 11 of 21, when the piece is half a cell to the left of (2, 1) but still
    // belongs to that cell.
    player.Run(110);
    EXPECT_EQ(player.At(2, 1).FindObjectComponent<IMoveCellObjectComponent>()->Offset(), FixedVector2(Fixed(-1, 2), 0));
    player.Settle();
    EXPECT_EQ(player.Rows(), "g.g/bgb") << "without a match, the piece has to return";
}

TEST(SelectionTest, NoPieceCanMoveOntoALargeElement) {
    const Player player(ReadLevelText("a = artifact\nk = rocket across\nmoves 5\nboard\nk.\n..\na."));
    // The artifact is written at (0, 0) but covers (0, 1) as well, which looks empty in the text.
    // The swap with (1, 2) shows that the rocket itself can move.
    EXPECT_FALSE(player.selection.CanSwap({0, 2}, {0, 1}));
    EXPECT_TRUE(player.selection.CanSwap({0, 2}, {1, 2}));
}

TEST(SelectionTest, SpecialPiecesReactToSwapsAndMerge) {
    Player player({"r!g!!"});
    player.Swipe({0, 0}, {1, 0});
    // The cracker goes off at (0, 0) when the swap ends, while the chip stays at (1, 0). This
    // costs a move although no colours match.
    player.Run(220);
    EXPECT_EQ(player.Rows(), ".rg!!");
    EXPECT_EQ(player.MovesLeft(), 4);

    player.Settle();
    GestureRecorder gestures(player);
    // Two crackers fuse: one tick removes both, for a single move and without a swipe event.
    player.Swipe({3, 0}, {4, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), ".rg..") << "the cracker has to go off without a swap";
    EXPECT_EQ(player.MovesLeft(), 3);
    EXPECT_THAT(gestures.TakeEvents(), IsEmpty());
}

TEST(SelectionTest, TapsTriggerOnlySpecialPieces) {
    Player player({"r!"});
    GestureRecorder gestures(player);
    player.Tap({0, 0});
    player.Run(10);
    EXPECT_THAT(gestures.TakeEvents(),
                ElementsAre("before [0, 0]", "tapped [0, 0]", "tapped [0, 0]", "double [0, 0]", "touch [0, 0]"));
    EXPECT_FALSE(player.selection.IsAllowDoubleTap({0, 0}));
    EXPECT_TRUE(player.selection.IsAllowDoubleTap({1, 0}));
    EXPECT_EQ(player.MovesLeft(), 5);

    player.Tap({1, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), "r.");
    EXPECT_EQ(player.MovesLeft(), 4);

    // Drops the events of the cracker's tap. The taps on an empty cell and off the board get no
    // further than "before".
    gestures.TakeEvents();
    player.Tap({1, 0});
    player.Tap({7, 7});
    player.Run(10);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("before [1, 0]", "before [7, 7]"));
}

TEST(SelectionTest, SwipeToADistantCellIsATap) {
    Player player({"rg!"});
    // The cells are two apart, so the pieces don't swap. The tap lands on the end of the swipe,
    // where it sets off the cracker.
    player.Swipe({0, 0}, {2, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), "rg.");
}

TEST(SelectionTest, DragTouchesEachPieceOnce) {
    Player player({"!r!"});
    GestureRecorder gestures(player);
    for (const int x : {0, 0, 1, 0, 2, 2, 0}) player.Drag({x, 0});
    player.Drag(CellPosition::Invalid);
    player.Run(20);
    EXPECT_EQ(gestures.TakeEvents().size(), 3u) << "chips must not react to drags";
    EXPECT_EQ(player.Rows(), "!r!");
}

TEST(SelectionTest, NextSwapWaitsForTheRunningOne) {
    Player player({"gbgb", "rrbg", "bgrb"});
    GestureRecorder gestures(player);
    player.Swipe({2, 0}, {2, 1});
    player.Run(100);
    // Comes in the middle of the first swap and is held back until that is over: no event of its
    // own at 200 ms, but one by 230 ms.
    player.Swipe({2, 0}, {3, 0}); // one of these pieces is still moving
    player.Run(100);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("swap [2, 0]"));
    player.Run(30);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("swap [2, 0]"))
        << "the second swap is tried only after the first one";
}

TEST(SelectionTest, CanBeDisabledAndReset) {
    Player player({"gb", "rg"});
    GestureRecorder gestures(player);
    player.selection.SetSelectionActivity(false, false);
    player.Swipe({0, 0}, {1, 0});
    player.Tap({0, 0});
    player.Run(500);
    EXPECT_THAT(gestures.TakeEvents(), ElementsAre("before [0, 0]"));

    player.selection.SetSelectionActivity(true, false);
    // Goes to the selection directly, without a command. No tick runs before the next change of
    // activity, and the swipe leaves no piece displaced and the pair free to swap.
    player.selection.Swipe({0, 0}, {1, 0});
    player.selection.SetSelectionActivity(true, true);
    player.Run(500);
    EXPECT_EQ(player.Rows(), "gb/rg");
    EXPECT_TRUE(player.selection.CanSwap({0, 0}, {1, 0}));
}

TEST(SelectionTest, SwapCostsAMoveDespiteOtherTouches) {
    Player player({"gbg", "rrb", "bgr"});
    const auto swipeAndTouch = [&](CellPosition from, CellPosition to, std::shared_ptr<ICommand> touch) {
        player.Swipe(from, to);
        // Sends the touch while both pieces are still on their way. The result has to be that of
        // the swap alone: 5 moves left after a failed one, 4 after a match.
        player.Run(100);
        player.game.Action(std::move(touch));
        player.Settle();
        return player.MovesLeft();
    };
    EXPECT_EQ(swipeAndTouch({0, 0}, {1, 0}, std::make_shared<UIClickCommand>("settings")), 5);
    EXPECT_EQ(player.Rows(), "gbg/rrb/bgr") << "without a match, the pieces have to return";
    const BoosterChoice hammer{InGameBoosterType::Single};
    EXPECT_EQ(swipeAndTouch({2, 0}, {2, 1}, std::make_shared<SelectBoosterCommand>(hammer)), 4);
}

TEST(SelectionTest, RespectsFiltersAndInputLocks) {
    Player player({"!!!!"});
    // The tap at (0, 0) is outside the first filter. The swipe fails although (2, 0) is in the
    // second one, as (3, 0) isn't: both cells have to be listed.
    player.selection.SetTapFilter(std::make_shared<SelectionFilter>(std::vector<CellPosition>{{1, 0}}));
    player.selection.SetSwapFilter(std::make_shared<SelectionFilter>(std::vector<CellPosition>{{1, 0}, {2, 0}}));
    player.Tap({0, 0});
    player.Run(10);
    player.Swipe({2, 0}, {3, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), "!!!!");

    const auto lock = std::make_shared<ReleasableLock>();
    auto& inputLock = *player.board.GetComponent<IUserInputLockBoardComponent>();
    // The same lock is accepted just once, so one release is enough. While it is held, even the
    // tap that the filter allows does nothing.
    EXPECT_TRUE(inputLock.TryAddLock(lock));
    EXPECT_FALSE(inputLock.TryAddLock(lock));
    player.Tap({1, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), "!!!!");
    lock->Release();
    player.Tap({1, 0});
    player.Run(10);
    EXPECT_EQ(player.Rows(), "!.!!");
}

TEST(SelectionTest, SwapEndsWhenBothPiecesAreRemoved) {
    Player player({"rg"});
    player.Swipe({0, 0}, {1, 0});
    player.Run(100);
    // Until the swap ends, the pieces belong to their old cells, so At() still finds them. They go
    // at 100 and 150 ms, and the swap must still finish and unlock the cell.
    player.At(0, 0).FindTopObject()->Release();
    player.Run(50);
    player.At(1, 0).FindTopObject()->Release();
    player.Settle();
    EXPECT_EQ(player.Rows(), "..");
    EXPECT_FALSE(player.At(0, 0).IsLocked());
}

TEST(SwipeCommandTest, SwipeBesideAHoleTakesTheNearestPiece) {
    struct Case {
        std::string row;
        bool isEnabled;
        float start;
        CellPosition from;
    };
    // A swipe from the hole at (0, 0) starts at (1, 0) instead if the correction is on, the offset
    // is 0.4 rather than 0.0, and (2, 0) isn't a hole as well. "brg" needs no correction, as its
    // first cell has a piece.
    for (const auto& [row, isEnabled, start, from] :
         {Case{"#rg", true, 0.4f, {1, 0}}, Case{"#rg", false, 0.4f, {0, 0}}, Case{"#rg", true, 0.0f, {0, 0}},
          Case{"#r#", true, 0.4f, {0, 0}}, Case{"brg", true, 0.4f, {0, 0}}}) {
        auto rules = MakeRules();
        auto& feature = const_cast<SwipeCommandFeature&>(*rules->FindFeature<SwipeCommandFeature>());
        feature.IsBorderCorrectionEnabled = isEnabled;
        feature.BorderCorrectionThreshold = 0.5f;
        Player player(MakeLevel({row}), rules);
        CellPosition swiped;
        const auto connection =
            player.selection.BeforeSwap.Subscribe([&](CellPosition begin, CellPosition) { swiped = begin; });
        player.game.Action(
            std::make_shared<SwipeCommand>(CellPosition{0, 0}, CellPosition{1, 0}, SwipeOffset{start, 0}));
        player.Run(10);
        EXPECT_EQ(swiped, from) << row << " from " << start;
    }
}

TEST(SelectThenSwapTest, SecondTapSwapsOrTriggers) {
    const auto standard = MakeRules();
    auto rules = std::make_shared<GameRules>(*standard);
    // Clears the list in the copy alone, then refills it in the order of the standard rules.
    // Entries taken over share ownership of the standard set and so keep it alive.
    rules->BoardComponentFeatures = {};
    for (const auto* feature : standard->BoardComponentFeatures)
        if (feature->Id().Name == SelectionTypeABoardComponentData::Name)
            rules->Add<SelectionTypeABoardComponentFeature>().SwapTime = DeltaTime(100);
        else
            rules->Register(
                std::shared_ptr<IBoardComponentFeature>(standard, const_cast<IBoardComponentFeature*>(feature)));
    Player player(MakeLevel({"bgr!", "rrg!"}), rules);
    std::vector<CellPosition> selected;
    const auto connection =
        player.selection.SelectionChanged.Subscribe([&](CellPosition position) { selected.push_back(position); });
    const auto tap = [&](CellPosition position) {
        player.Tap(position);
        player.Run(20);
    };

    tap({0, 0});
    tap({2, 0}); // too far: selected instead
    EXPECT_THAT(selected, ElementsAre(CellPosition{0, 0}, CellPosition{2, 0}));
    // (2, 1) is next to the selected (2, 0), so this tap swaps r and g. The bottom row starts with
    // rrr, which vanishes, and bgg falls into its place.
    tap({2, 1});
    player.Settle();
    EXPECT_EQ(player.Rows(), "...!/bgg!");
    EXPECT_EQ(player.MovesLeft(), 4);

    // The first tap just selects the cracker; the second sets it off for one move. The cracker
    // above then falls to (3, 0).
    tap({3, 0});
    EXPECT_EQ(player.Rows(), "...!/bgg!");
    tap({3, 0});
    EXPECT_EQ(player.MovesLeft(), 3);
    tap({0, 0});
    tap({1, 0}); // matches nothing
    player.Settle();
    EXPECT_EQ(player.Rows(), "..../bgg!");
    EXPECT_EQ(player.MovesLeft(), 3);
}

} // namespace
} // namespace Play
