/*
 * Checks that a charged coil picks the second most common colour, announces the repainting of its
 * chips first and changes them only at the end.
 */
#include "match3/rules/mechanisms/TeslaCoil.h"

#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(TeslaCoil, RecoloursTheSecondMostCommonColour) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 blue\nt = tesla 2\nr = chip red\ng = chip green\n"
                                "b = chip blue\nboard\nrr..gg\nbgt.bg\nrgrbrr\ngrrgrg\n"));
    const std::string before = player.Rows();
    ITeslaCoilCellObject& coil = *player.At(2, 2).GetFirstObject<ITeslaCoilCellObject>();
    std::vector<Color> chosen;
    int repainted = 0;
    const auto distribution = coil.OnStartDistribution.Subscribe([&](Color color) { chosen.push_back(color); });
    const auto repainting = coil.OnStartRepaintCellObject.Subscribe([&](auto&, DeltaTime duration) {
        ++repainted;
        EXPECT_EQ(duration, DeltaTime(2000));
    });

    // The coil covers this cell, too. The board has 9 red, 8 green and 3 blue chips, so green is
    // chosen and eight chips are announced.
    Hit(&player.At(3, 3), Damage(player.game, DamageType::Explosion, 2));
    // After 3000 ms the rows still show the old colours; the chips change within the next 250 ms.
    player.Run(3000);
    EXPECT_EQ(player.Rows(), before);
    EXPECT_FALSE(player.stability.IsStable()) << "the board has to wait for the coil";
    EXPECT_EQ(chosen, std::vector<Color>{ColorEnum::Green});
    EXPECT_EQ(repainted, 8);
    player.Run(250);
    EXPECT_TRUE(coil.IsReleased());
    EXPECT_EQ(player.Rows().find('g'), std::string::npos);
}
