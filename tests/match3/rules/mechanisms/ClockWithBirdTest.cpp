/*
 * Checks how hits raise the grade of a clock, how it breaks at the end, and how it falls back
 * after a turn without a hit. ClockLevel starts a game from a small text level and hits the
 * clock's cell directly, so no match is needed. The grade can be read right after a hit, while
 * breaking and falling back need game time to pass.
 */
#include "match3/rules/mechanisms/ClockWithBird.h"

#include "match3/rules/boosters/Hammers.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

/// Level with a clock beside a possible match of red chips, and with another possible match far from the clock.
struct ClockLevel : Player {
    explicit ClockLevel(const std::string& clock = "clock")
        : Player(ReadLevelText("seeds 1\nmoves 9\ngoal 1 clock\nc = " + clock +
                               "\nr = chip red\ng = chip green\nb = chip blue\n"
                               "y = chip yellow\nboard\nrgybgr\ncbgyrg\nrgbrgr\nyrrgbb\nbygrrg\ngbyygy\n")) {}

    const IClockWithBirdCellObject& clock = *At(0, 4).GetFirstObject<IClockWithBirdCellObject>();

    void Strike(const IDamageCustomData* customData = nullptr) {
        Match3::Hit(&At(0, 4), Damage(game, DamageType::Explosion, 1, customData));
    }
};

} // namespace

TEST(ClockWithBird, BreaksAfterTwoHits) {
    for (const char* clock : {"clock", "clock 0"}) { // whatever health the level gives to it
        ClockLevel player(clock);
        player.Strike();
        EXPECT_EQ(player.clock.Grade(), 1);
        player.Strike();
        // The third hit leaves the grade at 2. The clock then breaks between 150 and 250 ms later.
        player.Strike();
        EXPECT_EQ(player.clock.Grade(), 2);
        player.Run(150);
        EXPECT_FALSE(player.clock.IsDead());
        player.Run(100);
        EXPECT_TRUE(player.clock.IsDead());
        EXPECT_EQ(player.objectives.ObjectivesToWin()[0]->Progress(), 0);
    }
}

TEST(ClockWithBird, ResetsAfterATurnWithoutAHit) {
    ClockLevel player;
    const auto* hammer = player.board.GetComponent<IHammerBoosterBoardComponent>();
    player.Strike(player.game.Make<SkipChipAnimationDamageCustomData>(hammer));
    EXPECT_EQ(player.clock.Grade(), 1);
    const int moves = player.MovesLeft();
    // Swaps the red chip with the yellow one below it, so that row 2 starts with three red chips.
    // None of them is next to the clock at (0, 4).
    player.Swipe({0, 3}, {0, 2});
    player.Settle();
    player.Run(100);
    ASSERT_EQ(player.MovesLeft(), moves - 1);
    EXPECT_EQ(player.clock.Grade(), 0);
}
