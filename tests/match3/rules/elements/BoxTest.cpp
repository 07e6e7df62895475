/*
 * Follows a box of health 2 from covering a red piece to its break, and checks what it holds and
 * when it lets go. The colour lock and the pin end with the box, while the gravity lock of the
 * cell outlasts it.
 */
#include "tests/match3/rules/elements/Things.h"

#include <gtest/gtest.h>

namespace {

using namespace Things;

TEST(Box, HoldsAPieceUntilItBreaks) {
    TestBoard testBoard;
    Thing& piece = testBoard.Put(2, 2, 0, {With<IColorCellObjectComponent>(ColorEnum::Red)});
    const auto& color = *piece.GetComponent<IColorCellObjectComponent>();
    IBoxCellObject& box = testBoard.Put<IBoxCellObject>(2, 2, BoxCellObjectData(2));
    const auto& flow = *testBoard.At(2, 2).GetComponent<IGravityFlowCellComponent>();
    const auto& target = *box.GetComponent<IRichSeekerTargetCellObjectComponent>();
    EXPECT_TRUE(color.IsLocked());
    EXPECT_TRUE(flow.IsPinned());
    EXPECT_TRUE(IsHiddenObject(&piece));
    // The layer counts the hits left beyond the next one: 1 at health 2, and 0 at health 1.
    EXPECT_EQ(target.Layer(), 1);

    int shakes = 0;
    const auto shaked =
        box.GetComponent<IShakableCellObjectComponent>()->Shaked.Subscribe([&](const ShakeInfo&) { ++shakes; });
    testBoard.At(2, 2).GetComponent<IShakerCellComponent>()->Shake({.Cause = {"Test"}});
    EXPECT_EQ(shakes, 1);

    EXPECT_FALSE(testBoard.Hit(2, 2, DamageType::Match));
    EXPECT_TRUE(testBoard.Hit(2, 2, DamageType::MatchSibling));
    EXPECT_EQ(target.Layer(), 0);
    EXPECT_TRUE(testBoard.Hit(2, 2, DamageType::Explosion));

    EXPECT_TRUE(box.IsReleased());
    EXPECT_FALSE(color.IsLocked());
    EXPECT_FALSE(flow.IsPinned());
    // The cell has to be still locked 320 ms after the break and free at 340 ms.
    testBoard.Run(320);
    EXPECT_TRUE(flow.IsLocked());
    testBoard.Run(20);
    EXPECT_FALSE(flow.IsLocked());
}

} // namespace
