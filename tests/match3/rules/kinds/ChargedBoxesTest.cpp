/*
 * Strikes boxes that hold several charges, cell by cell, in a tiny level. BoxPlayer writes the
 * level text, Strike deals one unit of damage and lets the game run briefly, and GoalLeft shows
 * how many pieces are still to be collected. Row 0 is the lowest one, so it is the last row in the
 * board text.
 */
#include "match3/rules/kinds/ChargedBoxes.h"

#include "tests/match3/rules/pieces/Blasts.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

struct BoxPlayer : Player {
    // The first word of the box text also names the goal. For "dynamite" find returns npos, so
    // substr keeps the whole word. The letter b stands at (1, 1), and the x cells complete the
    // square up to (2, 2).
    explicit BoxPlayer(const std::string& box, int goal)
        : Player(ReadLevelText("seeds 1\nmoves 9\ngoal " + std::to_string(goal) + " " + box.substr(0, box.find(' ')) +
                               "\nb = " + box + "\n. = sculpture 3\nx = chip\nboard\n.....\n.xx..\n.bx..\n.....\n")) {}

    /// Hits one cell of the box. Returns whether that had an effect.
    bool Strike(DamageType type, CellPosition cell = {2, 2}, Color color = {}) {
        const bool isHit = Hit(&At(cell.X, cell.Y), Damage(game, type, 1, nullptr, {.Color = color}));
        Run(20);
        return isHit;
    }
    int GoalLeft() { return objectives.ObjectivesToWin()[0]->Progress(); }
};

constexpr auto Match = DamageType::MatchSibling;

} // namespace

TEST(ChargedBoxes, GivePiecesOfTheMatchedColour) {
    BoxPlayer player("fridge red red blue green", 4);
    auto& fridge = *player.At(1, 1).GetFirstObject<IFridgeCellObject>();
    EXPECT_FALSE(player.Strike(Match, {1, 2}, ColorEnum::Yellow));
    EXPECT_TRUE(player.Strike(Match, {1, 2}, ColorEnum::Red));
    EXPECT_TRUE(player.Strike(Match, {2, 1}, ColorEnum::Red));
    EXPECT_FALSE(player.Strike(Match, {2, 1}, ColorEnum::Red)) << "no red drink is left";
    EXPECT_EQ(player.GoalLeft(), 2);
    // The explosion carries no colour, so it can take either of the two drinks left, blue or
    // green.
    EXPECT_TRUE(player.Strike(DamageType::Explosion));
    EXPECT_EQ(fridge.Colors().size(), 1u);
    EXPECT_TRUE(player.Strike(DamageType::Explosion));
    EXPECT_EQ(player.GoalLeft(), 0);
    EXPECT_TRUE(fridge.IsReleased());
}

TEST(ChargedBoxes, GetTheColoursOfTheLevelByDefault) {
    BoxPlayer player("fridge red", 4);
    for (const Color color : player.At(1, 1).GetFirstObject<IFridgeCellObject>()->Colors())
        EXPECT_FALSE(color.IsColorless());
}

TEST(ChargedBoxes, EmptyDynamiteBoxHitsTheWholeBoard) {
    BoxPlayer player("dynamite", 8);
    auto& box = *player.At(1, 1).GetFirstObject<IDynamiteBoxCellObject>();
    for (int i = 0; i < 8; ++i) EXPECT_TRUE(player.Strike(DamageType::Explosion));
    EXPECT_EQ(player.GoalLeft(), 0);
    EXPECT_FALSE(box.IsReleased()) << "the box has to stay until its explosion is over";
    player.Settle();
    EXPECT_TRUE(box.IsReleased());
    // The corner (4, 3) does not touch the box. Its sculpture began with a health of 3, so 2 means
    // that the final blast hit it once.
    EXPECT_EQ(
        player.At(4, 3).GetFirstObject<ISculptureCellObject>()->GetComponent<IHealthCellObjectComponent>()->Health(),
        2);
}
