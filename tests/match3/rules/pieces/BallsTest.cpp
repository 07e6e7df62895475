/*
 * Checks pieces that move or change by themselves: balls that change colour or fall, fireworks,
 * and seekers in flight. Most tests build a level from text, hit a cell, let the board settle and
 * look at what is left. The flight paths are also computed directly, without a board, and compared
 * at chosen points.
 */
#include "match3/rules/pieces/Balls.h"

#include "match3/rules/pieces/Firework.h"
#include "match3/rules/pieces/SeekerInstance.h"
#include "tests/match3/rules/pieces/Blasts.h"

#include <gtest/gtest.h>

using namespace Play;

TEST(Balls, BreakOnlyByTheirCurrentColour) {
    Player player(
        ReadLevelText("seeds 1\nmoves 9\ngoal 9 ball\n. = chip\n* = ball blue\nr = chip Red\ny = chip Yellow\n"
                      "colors red yellow green\nboard\n*..*\nr.ry\n.r..\n"));
    auto& ball = *player.At(0, 2).GetFirstObject<IColoredCellObject>();
    // Hits the ball at the top left with a match of the given colour beside it, and returns
    // whether the hit had an effect.
    const auto hit = [&](Color color) {
        return Hit(&player.At(0, 2), Damage(player.game, DamageType::MatchSibling, 1, nullptr, {.Color = color}));
    };
    EXPECT_FALSE(ball.Color().IsColorless());
    const Color before = ball.Color();
    // Moves the red chip up between two others, which makes a row of three at y = 1 and so a valid
    // move.
    player.Swipe({1, 0}, {1, 1});
    player.Settle();
    EXPECT_NE(ball.Color(), before) << "the ball has to change its colour with each move";
    // Both balls have to show the same colour after the move.
    EXPECT_EQ(player.At(3, 2).GetFirstObject<IColoredCellObject>()->Color(), ball.Color());
    EXPECT_FALSE(hit(before));
    EXPECT_TRUE(hit(ball.Color()));
}

TEST(Balls, FallWhenReleased) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 discoball\n. = chip\nd = discoball 2\nboard\n.\nd\n.\n"));
    auto& ball = *player.At(0, 1).GetFirstObject<IDiscoBallCellObject>();
    const auto hitPieceAt = [&](int y) {
        Hit(&player.At(0, y), Damage(player.game, DamageType::Explosion, 1));
        player.Settle();
    };
    // Removing the chip below is not enough: the ball stays at y = 1. The first hit on the ball
    // itself lets it fall to y = 0, and the second destroys it.
    hitPieceAt(0);
    EXPECT_EQ(ball.Owner()->Position().Y, 1);
    hitPieceAt(1);
    EXPECT_EQ(ball.Owner()->Position().Y, 0);
    hitPieceAt(0);
    EXPECT_TRUE(ball.IsDead());
}

TEST(Firework, RocketsHitThreeCells) {
    BlastPlayer player(".......\n.......\n...f...\n.......\n.......\n");
    player.Run(500);
    for (int hit = 0; hit < 2; ++hit) Hit(&player.At(3, 2), Damage(player.game, DamageType::Explosion, 1));
    // Shortly after the launch nothing has been hit yet, but the rockets in flight keep the board
    // unstable, so settling waits for them.
    player.Run(20);
    EXPECT_FALSE(player.stability.IsStable());
    EXPECT_EQ(player.CountHits(), 0);
    player.Settle();
    EXPECT_EQ(player.CountHits(), 3);

    const auto [path, boost, points] = FireworkPath::GetPath({}, {5, -3}, {});
    EXPECT_EQ(points.size(), 5u);
    EXPECT_GT(boost, 0);
    EXPECT_EQ(path->GetPos(0), FixedVector2(0, 0));
    EXPECT_NEAR(path->GetPos(path->GetLength()).X.ToFloat(), 5, 0.01);
    // A quarter of the way along, the path is above 1 although its end is at -3.
    EXPECT_GT(path->GetPos(path->GetLength() / 4).Y.ToFloat(), 1) << "the firework has to rise first";
}

TEST(SeekerInstance, FliesToACellAndHitsIt) {
    BlastPlayer player(".....\n.....\n.....\n");
    player.Run(500);
    auto* seeker = player.game.Factory().Build(ColorlessSeekerInstanceCellObjectData());
    player.At(2, 1).Attach(*seeker);
    player.Settle();
    EXPECT_TRUE(seeker->IsReleased());
    // A seeker placed in this form hits its target alone, not the cells around its start.
    EXPECT_EQ(player.CountHits(), 1);
}

TEST(SeekerInstance, SeekersThatLeaveTogetherSpreadOut) {
    const Fixed halfATurn(3715, 1000);
    // Corners of an equilateral triangle around the origin, at a distance of 1.91. The three
    // seekers differ only in their index, pass these points at the same position along their paths
    // and still end at the same cell.
    const std::pair<double, double> places[] = {{-1.91, 0}, {0.955, -1.654}, {0.955, 1.654}};
    for (int index = 0; auto& [x, y] : places) {
        const auto path = SeekerPath::GetPath({.To = {4, 5},
                                               .Offset = 3,
                                               .AngleStart = 45,
                                               .AngleEnd = -40,
                                               .Angular = 90,
                                               .Linear = 3,
                                               .ComboIndex = index++,
                                               .ComboCount = 3})
                              .Path;
        EXPECT_NEAR(path->GetPos(halfATurn).X.ToFloat(), x, 0.02);
        EXPECT_NEAR(path->GetPos(halfATurn).Y.ToFloat(), y, 0.02);
        EXPECT_NEAR(LastPos(*path).X.ToFloat(), 4, 0.02);
        EXPECT_NEAR(LastPos(*path).Y.ToFloat(), 5, 0.02);
    }
}
