/*
 * Checks the boxes that release goal pieces when hit, the pieces themselves, and the goal that the
 * editor derives from the boxes. The same steps run for three kinds of box, since they differ in
 * their yield but follow the same rules. Released pieces reach the goal only after a short time,
 * so counts are read after a Run.
 */
#include "match3/rules/mechanisms/DonutsBoxes.h"

#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

Player LevelWith(const std::string& element) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 " + element + "\nx = " + element +
                                "\nboard\n****\n....\nx...\n....\n"));
}

// Progress counts down from 99, so this is the total since the start of the level.
int RunAndCountCollected(Player& player) {
    player.Run(20);
    return 99 - player.objectives.ObjectivesToWin()[0]->Progress();
}

// Hits a cell beside the box's own position (0, 1). It belongs to the box as well, as the box
// covers more than one cell.
void Strike(Player& player, DamageType type = DamageType::Explosion, int value = 1) {
    Hit(&player.At(1, 1), Damage(player.game, type, value));
}

} // namespace

TEST(DonutsBoxes, ReleaseAGoalPieceForEachHitAfterTheFirst) {
    for (const char* element : {"donuts", "targets", "dishwasher"}) {
        SCOPED_TRACE(element);
        Player player = LevelWith(element);
        const auto& box = *player.At(0, 1).GetFirstObject<IDonutsBoxCellObject>();
        Strike(player, DamageType::Match);
        // A direct match does no harm. The health is one above the yield because the first
        // effective hit only opens the box.
        EXPECT_EQ(box.Health(), box.GoalYield() + 1);
        Strike(player);
        EXPECT_EQ(RunAndCountCollected(player), 0);
        Strike(player, DamageType::MatchSibling);
        EXPECT_EQ(RunAndCountCollected(player), 1);
        // Far more than the health that is left: the box still releases no more than its yield.
        Strike(player, DamageType::Explosion, 99);
        EXPECT_TRUE(box.IsDead());
        EXPECT_EQ(RunAndCountCollected(player), box.GoalYield());
        player.Settle();
        EXPECT_TRUE(player.At(0, 1).GetFirstObject<IChipCellObject>());
    }
}

TEST(DonutsBoxes, DonutsNeverStayOnABoardAndDartsOnlyInTheEditor) {
    const auto level = ReadLevelText("moves 9\ngoal 9 red\nboard\n...\n");
    for (const bool isEdited : {false, true}) {
        Game game(MakeRules(), level, {.IsEditorMode = isEdited});
        game.Start();
        // Puts a piece into a cell and tells whether it is still there after one tick of 20 ms.
        // The search goes by type, so other objects in the cell do not matter.
        const auto stays = [&](auto data) {
            Cell& cell = *game.Board().GetCell({0, 0});
            cell.Attach(*game.Factory().Build(data));
            game.Tick(DeltaTime(20));
            return cell.FindCellObject(data.EntityTypeId()) != nullptr;
        };
        EXPECT_FALSE(stays(DonutCellObjectData()));
        EXPECT_EQ(stays(BoxTargetDartCellObjectData()), isEdited);
    }
}

TEST(DonutsBoxes, HitThatOpensTheBoxTakesNoDonut) {
    Player player = LevelWith("donuts");
    // Both have the same type and value, but they are separate hits. The box has to tell them
    // apart by the object, not by its content.
    const Damage opening(player.game, DamageType::Explosion, 1), other(player.game, DamageType::Explosion, 1);
    const auto hitTwoCells = [&](const Damage& hit) {
        Hit(&player.At(0, 1), hit);
        Hit(&player.At(1, 2), hit);
    };
    hitTwoCells(opening);
    EXPECT_EQ(RunAndCountCollected(player), 0);
    // Four calls of Hit follow on the open box, yet only two donuts may come out. The opening hit
    // is sent again to show that it is still recognised later.
    hitTwoCells(other);
    hitTwoCells(opening);
    EXPECT_EQ(RunAndCountCollected(player), 2);
}

TEST(DonutsBoxes, GoalFollowsTheBoxesInTheEditor) {
    const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 1 dishwasher\nboard\n....\n....\n");
    Game game(MakeRules(), level, {.IsEditorMode = true});
    const auto goal = [&] {
        const auto found = game.Board()
                               .GetComponent<ILevelObjectivesBoardComponent>()
                               ->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(
                                   DishWasherTargetDartCellObjectData::Name);
        return found ? found->NumberToCollect : 0;
    };
    const auto tool = DishWasherCellObjectFeature().GetEditorControls(game).at(0).CellActions;
    EXPECT_TRUE(tool->Increment(*game.Board().GetCell({0, 0})));
    EXPECT_TRUE(tool->Increment(*game.Board().GetCell({2, 0})));
    // Each box adds 10 to the goal, which replaces the 1 given in the level.
    EXPECT_EQ(goal(), 20);
    // The first box was placed at (0, 0) and can be removed through its opposite corner, too.
    EXPECT_TRUE(tool->Decrement(*game.Board().GetCell({1, 1})));
    EXPECT_EQ(goal(), 10);
    EXPECT_TRUE(tool->Decrement(*game.Board().GetCell({2, 0})));
    EXPECT_EQ(goal(), 0);
}
