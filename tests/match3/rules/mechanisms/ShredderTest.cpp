/*
 * Checks that each hit shortens a shredder by one cell from its far end, and that the cells open
 * later, one after another.
 */
#include "match3/rules/mechanisms/Shredder.h"

#include "match3/rules/movement/GravityFlow.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(Shredder, FreesItsCellsOneAfterAnother) {
    Player player(ReadLevelText("seeds 1\ngoal 1 shredder\ns = shredder right 3\nboard\n......\n.s....\n......\n"));
    const auto& shredder = *player.At(1, 1).GetFirstObject<IShrinkingLine>();
    const auto isShut = [&](int x) { return player.At(x, 1).GetComponent<IGravityFlowCellComponent>()->IsLocked(); };
    const Damage match(player.game, DamageType::MatchSibling, 1);
    Hit(&player.At(2, 1), match);
    EXPECT_FALSE(Hit(&player.At(3, 1), match)) << "one match must not free two cells";
    // This second hit counts, unlike the repeated match. The last position has gone from 4 to 2 at
    // once, while the cells 4 and 3 stay shut for a while.
    Hit(&player.At(1, 1), Damage(player.game, DamageType::Explosion, 1));
    EXPECT_EQ(shredder.GetLastSlaveObjectPosition(), CellPosition(2, 1));

    player.Run(110);
    EXPECT_FALSE(isShut(4));
    EXPECT_TRUE(isShut(3));
    player.Run(100);
    EXPECT_FALSE(isShut(3));
    EXPECT_TRUE(isShut(2));
}
