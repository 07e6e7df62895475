/*
 * Closes and opens one border of a small level with the editor's tool, checking the border's state
 * and the returned value, which tells whether anything changed.
 */
#include "spare/match3/editor/BorderActivator.h"

#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gtest/gtest.h>

using namespace Puzzle;

TEST(BorderActivator, ClosesAndOpensABorder) {
    Game game(Match3::GameLevelRules(), Match3::ReadLevelText("moves 9\ngoal 9 red\nboard\n***\n...\n...\n"));
    Border& border = *game.Board().GetBorder(BorderPosition{1, 1});
    const auto tool = Match3::MakeBorderActivator();
    EXPECT_TRUE(tool.BorderActions->Decrement(border));
    EXPECT_FALSE(border.IsActive());
    // A repeated Decrement must return false rather than report a change that did not happen.
    EXPECT_FALSE(tool.BorderActions->Decrement(border)) << "the border is closed already";
    EXPECT_TRUE(tool.BorderActions->Increment(border));
    EXPECT_TRUE(border.IsActive());
}
