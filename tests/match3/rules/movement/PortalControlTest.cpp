/*
 * Checks where the editor's portal tool accepts an entrance and an exit, and how it numbers them.
 * The block at (1, 1) makes (1, 2) the end of a fall and (1, 0) the beginning of another; the
 * bottom and top rows do the same at the edges of the board.
 */
#include "match3/rules/movement/Portal.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(PortalTool, ConnectsOnlyEndsAndBeginningsOfFalls) {
    Game game(MakeRules(), ReadLevelText("board\n....\n.#..\n....\n"), {.IsEditorMode = true});
    const auto tool =
        game.Rules().FindFeature<PortalBoardComponentFeature>()->GetEditorControls(game).front().CellActions;
    const auto at = [&](int x, int y) -> Cell& { return *game.Board().GetCell({x, y}); };
    EXPECT_FALSE(tool->Connect(at(0, 2), at(1, 0))) << "an entrance needs a cell from which pieces can't fall on";
    EXPECT_FALSE(tool->Connect(at(0, 0), at(2, 1))) << "an exit needs a cell that gets no pieces from above";
    EXPECT_TRUE(tool->IsAvailableConnect(at(1, 2), at(1, 0)));
    EXPECT_TRUE(tool->Connect(at(1, 2), at(1, 0)));
    EXPECT_FALSE(tool->IsAvailableConnect(at(1, 2), at(2, 2))) << "the entrance has a portal already";
    EXPECT_TRUE(tool->Connect(at(0, 0), at(3, 2)));

    const auto pairs = game.Board().GetComponent<IPortalBoardComponent>()->GetPairs();
    ASSERT_EQ(pairs.size(), 2u);
    EXPECT_EQ(pairs[1].Entrance.PortalId(), 4) << "each check uses up two ids, too";
    EXPECT_EQ(pairs[1].Exit.PortalId(), 5);
    // Removing the exit takes its entrance along.
    EXPECT_TRUE(tool->Decrement(at(1, 0)));
    EXPECT_FALSE(at(1, 2).GetFirstObject<IPortalCellObject>());
    EXPECT_TRUE(tool->Connect(at(1, 2), at(1, 0)));
    // The first pair's ids are free again, but numbering goes on after 5, the last id of the
    // second pair.
    EXPECT_EQ(at(1, 2).GetFirstObject<IPortalCellObject>()->PortalId(), 6) << "ids must not be used twice";
}
