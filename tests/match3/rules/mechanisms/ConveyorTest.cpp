/*
 * Checks how parcels on a conveyor open, move and count for the goal, and how the editor draws
 * belts. The fixture's level has a belt over three cells, and its tests hit parcels by column and
 * compare the grades as a string, such as "212". A hit changes a grade at once, while a move of
 * the belt and the collection of open parcels need game time.
 */
#include "match3/rules/mechanisms/Conveyor.h"

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

/// Level with a conveyor to the right in the lowest row, and a possible match above it.
struct ConveyorTest : testing::Test {
    Player player = Player(ReadLevelText("seeds 1\nmoves 9\ngoal 3 conveyor\ncolors green blue\nr = chip red\n"
                                         "y = chip yellow\nv = chip violet\nc = conveyor right right right\n"
                                         "s = chip\nboard\nryrv\nyryv\nvyvy\ncsss\n"));

    // Looks the belt up anew on each call and returns null once it has gone, so Grades must not be
    // called after that.
    const IConveyorCellObject* Belt() { return player.At(0, 0).GetFirstObject<IConveyorCellObject>(); }
    /// Returns how many hits each parcel still needs until it is open.
    std::string Grades() {
        std::string grades;
        for (auto& parcel : Belt()->Parcels()) grades += static_cast<char>('0' + parcel.Grade);
        return grades;
    }
    bool Explode(int x) { return Hit(&player.At(x, 0), Damage(player.game, DamageType::Explosion, 1)); }
    int GoalLeft() { return player.objectives.ObjectivesToWin().front()->Progress(); }
};

TEST_F(ConveyorTest, MovesItsParcelsWithEachMove) {
    EXPECT_TRUE(Explode(1));
    EXPECT_EQ(Grades(), "212");
    // The swap completes three red chips in row 3 and three yellow ones in row 2. The move carries
    // each parcel one cell to the right and the last one back to the start: "212" becomes "221".
    player.Swipe({1, 3}, {1, 2});
    player.Run(2000);
    EXPECT_EQ(player.MovesLeft(), 8);
    EXPECT_EQ(Grades(), "221");
    EXPECT_FALSE(Belt()->IsMoving());
    EXPECT_FALSE(Belt()->IsLooped());
}

TEST_F(ConveyorTest, HammerIsOnlyUsedUpByClosedParcels) {
    int uses = 0;
    const Base::Connection applied =
        player.game.EventBus().Subscribe<BoosterApplyEvent>([&](const BoosterApplyEvent&) { ++uses; });
    // Two hits open the middle parcel, giving "202". The move then takes it to the last cell:
    // "220".
    for (int i = 0; i < 2; ++i) Explode(1);
    player.Swipe({1, 3}, {1, 2});
    player.Run(2000);
    EXPECT_EQ(Grades(), "220");
    // The hammer first hits the closed parcel at 1, which lowers its grade and counts as a use. At
    // 2 it meets the open parcel, so neither the grades nor the number of uses change. The belt
    // also stays where it is, as a hammer is not a move.
    for (const int x : {1, 2}) {
        player.game.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{InGameBoosterType::Single}));
        player.Run(10);
        player.Tap({x, 0});
        player.Settle();
        // A command without a choice ends the selection, so that the next round starts without a
        // leftover hammer.
        player.game.Action(std::make_shared<SelectBoosterCommand>());
        player.Run(10);
        EXPECT_EQ(Grades(), "210");
        EXPECT_EQ(uses, 1);
    }
}

TEST_F(ConveyorTest, DisappearsWhenAllParcelsAreOpen) {
    for (int x : {0, 1, 2}) {
        EXPECT_TRUE(Explode(x));
        EXPECT_TRUE(Explode(x));
    }
    EXPECT_FALSE(Belt());
    player.Run(700);
    EXPECT_EQ(GoalLeft(), 0);
}

TEST_F(ConveyorTest, OpenParcelIsCountedOnce) {
    // The first two hits open the parcel; the other three must not count it again.
    for (int i = 0; i < 5; ++i) Explode(2);
    EXPECT_EQ(Grades(), "220");
    int leaving = 0;
    // The parcel was opened in column 2, but the object that counts for the goal is found in the
    // first cell of the belt.
    for (const ICellObject* object : player.At(0, 0).Objects())
        leaving += object->TypeId().Id == ConveyorParcelObjectiveCellObjectData::Name;
    EXPECT_EQ(leaving, 1) << "only one open parcel may be counted";
    player.Run(700);
    EXPECT_EQ(GoalLeft(), 2);
}

TEST(ConveyorTool, DrawsBeltsAndUpdatesTheGoal) {
    Game game(MakeRules(), ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nboard\n......\n......\n"),
              {.IsEditorMode = true});
    game.Start();
    const auto& feature = *game.Rules().CellObjectFeatures.Find("Conveyor");
    const auto tool = feature.GetEditorControls(game).at(0).CellActions;
    const auto at = [&](int x, int y) -> Cell& { return *game.Board().GetCell({x, y}); };
    const auto goal = [&] {
        const auto& goals = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
        const auto found = goals.GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>("ConveyorParcel");
        return found ? found->NumberToCollect : 0;
    };
    tool->Connect(at(0, 0), at(1, 0));
    EXPECT_EQ(goal(), 2);
    tool->Connect(at(1, 0), at(1, 1));
    tool->Connect(at(1, 1), at(0, 1));
    // Leading the belt back to its first cell closes the loop and adds no fifth segment.
    tool->Connect(at(0, 1), at(0, 0));
    const auto* belt = at(0, 0).GetFirstObject<IConveyorCellObject>();
    ASSERT_TRUE(belt);
    EXPECT_EQ(belt->Segments().size(), 4u);
    EXPECT_TRUE(belt->IsLooped());
    EXPECT_EQ(goal(), 4);
    // Both calls at this cell succeed, but the goal loses only one parcel.
    EXPECT_TRUE(tool->Decrement(at(1, 1)));
    EXPECT_TRUE(tool->Decrement(at(1, 1)));
    EXPECT_EQ(goal(), 3);
    EXPECT_FALSE(tool->Decrement(at(3, 1)));

    // This belt leads to (3, 0), a cell which the line drawn from (4, 0) to (2, 0) has to cross.
    at(2, 0).Attach(*game.Factory().Build(ConveyorCellObjectData({Direction::Right})));
    tool->Connect(at(4, 0), at(2, 0));
    EXPECT_EQ(at(2, 0).GetFirstObject<IConveyorCellObject>()->Segments().size(), 2u)
        << "the conveyor must not lead back onto itself";
}

} // namespace
