/*
 * Checks how a colour bar loses its glasses and how the editor places and counts bars. BarLevel
 * sends hits over the bar's area, then lets a little time pass and reads from the goal how many
 * glasses have been collected. The counts in the first test add up from step to step, so its order
 * matters.
 */
#include "match3/rules/mechanisms/ColorBar.h"

#include "match3/rules/spawning/ColorProvider.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

struct BarLevel : Player {
    BarLevel()
        : Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 colorbar\ncolors red blue green\nx = colorbar red\n"
                               "board\n****\n....\n....\nx...\n")) {}

    IColorBarCellObject& bar = *At(0, 0).GetFirstObject<IColorBarCellObject>();

    // Progress counts down from the goal of 99, so the difference is the number of glasses
    // collected since the start, not since the last call.
    int RunAndCountCollected() {
        Run(20);
        return 99 - objectives.ObjectivesToWin()[0]->Progress();
    }
    // Sends one and the same Damage to nine cells. The bar takes it once: a value of 1 costs one
    // glass, not nine.
    void HitAll(DamageType type, Color color, int value = 1) {
        const Damage hit(game, type, value, nullptr, {.Color = color});
        for (int x = 0; x < 3; ++x)
            for (int y = 0; y < 3; ++y) Match3::Hit(&At(x, y), hit);
    }
};

} // namespace

TEST(ColorBar, LosesAGlassPerHitOfItsColour) {
    BarLevel player;
    player.HitAll(DamageType::MatchSibling, ColorEnum::Blue);
    EXPECT_EQ(player.RunAndCountCollected(), 0);
    player.HitAll(DamageType::MatchSibling, ColorEnum::Red);
    EXPECT_EQ(player.RunAndCountCollected(), 1);
    player.HitAll(DamageType::Explosion, {}, 2);
    EXPECT_EQ(player.RunAndCountCollected(), 3);

    // From here on the red hit has no effect and the blue one takes the fourth glass.
    player.board.GetComponent<IGlobalColorBoardComponent>()->ColorChange.Raise(player.bar.TypeId(), ColorEnum::Blue);
    player.HitAll(DamageType::MatchSibling, ColorEnum::Red);
    player.HitAll(DamageType::MatchSibling, ColorEnum::Blue);
    EXPECT_EQ(player.RunAndCountCollected(), 4);
    // Only 5 of the 9 glasses are left, so the surplus is lost and the total ends at 9, not 13.
    player.HitAll(DamageType::Explosion, {}, 9);
    EXPECT_TRUE(player.bar.IsDead());
    EXPECT_EQ(player.RunAndCountCollected(), 9);
    player.Settle();
    EXPECT_TRUE(player.At(1, 1).GetFirstObject<IChipCellObject>());
}

TEST(ColorBar, BarsInTheEditorShareTheLatestColour) {
    const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 1 colorbar\nboard\n......\n......\n......\n");
    Game game(MakeRules(), level, {.IsEditorMode = true});
    const auto tools = ColorBarCellObjectFeature().GetEditorControls(game);
    ASSERT_EQ(tools.size(), 6u);
    EXPECT_TRUE(tools[1].CellActions->Increment(*game.Board().GetCell({0, 0})));
    EXPECT_TRUE(tools[4].CellActions->Increment(*game.Board().GetCell({3, 0})));
    EXPECT_EQ(game.Board().GetCell({0, 0})->GetFirstObject<IColorBarCellObject>()->Color(), Color(ColorEnum::Blue));
    const auto goal = game.Board()
                          .GetComponent<ILevelObjectivesBoardComponent>()
                          ->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>("ColorBigBoxTarget");
    EXPECT_EQ(goal->NumberToCollect, 18); // two bars with 9 glasses each
    // The bar was placed at (3, 0) and is removed through that cell; (4, 1) is refused. The tool
    // need not be the one that placed the bar.
    EXPECT_FALSE(tools[0].CellActions->Decrement(*game.Board().GetCell({4, 1})));
    EXPECT_TRUE(tools[0].CellActions->Decrement(*game.Board().GetCell({3, 0})));
}
