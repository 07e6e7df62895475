/*
 * Checks houses that give out one object per hit towards a goal of two. HouseLevel uses the same
 * word for the goal and for the element at (1, 1), and the tests strike the house and follow the
 * remaining goal over time. Mailbox and birdhouse stay on the board afterwards, while the cups
 * disappear and make room for a chip.
 */
#include "match3/rules/mechanisms/BirdHouse.h"

#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

struct HouseLevel : Player {
    explicit HouseLevel(const std::string& house, const std::shared_ptr<GameRules>& rules = MakeRules())
        : Player(ReadLevelText("seeds 1\nmoves 9\ngoal 2 " + house + "\nh = " + house + "\nboard\n***\n.h.\n...\n"),
                 rules) {}

    // Initialized after the Player base, so the board exists by then. The level text has to keep
    // the house at (1, 1), as the result is not checked for null.
    IBirdHouseCellObject& house = *At(1, 1).GetFirstObject<IBirdHouseCellObject>();

    bool Strike(DamageType type = DamageType::Explosion) { return Match3::Hit(&At(1, 1), Damage(game, type, 1)); }
    // Progress counts down, from 2 to 0.
    int GoalLeft() { return objectives.ObjectivesToWin()[0]->Progress(); }
};

} // namespace

class MailBoxAndBirdHouse : public testing::TestWithParam<std::pair<const char*, std::vector<RareElement>>> {};

INSTANTIATE_TEST_SUITE_P(, MailBoxAndBirdHouse,
                         testing::Values(std::pair("mailbox", std::vector<RareElement>()),
                                         std::pair("birdhouse", std::vector{RareElement::BirdHouse})));

TEST_P(MailBoxAndBirdHouse, ReleaseOneObjectPerHit) {
    HouseLevel player(GetParam().first, MakeRules(GetParam().second));
    int ends = 0;
    const auto watch = player.house.ScoreEnded.Subscribe([&] { ++ends; });
    // A direct match has no effect, but an explosion and a match beside the house do.
    EXPECT_FALSE(player.Strike(DamageType::Match));
    EXPECT_TRUE(player.Strike());
    EXPECT_TRUE(player.Strike(DamageType::MatchSibling));
    player.Run(900);
    // Both hits are accepted at once but worked off one after the other: one object has counted by
    // 900, and the second only between 1900 and 2900. ScoreEnded comes once, with the last.
    EXPECT_EQ(player.GoalLeft(), 1);
    player.Run(1000);
    EXPECT_EQ(player.GoalLeft(), 1);
    EXPECT_EQ(ends, 0);
    player.Run(1000);
    EXPECT_EQ(player.GoalLeft(), 0);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(player.Strike()) << "after the goal is reached, hits have no effect";
    EXPECT_FALSE(player.house.IsDead());
}

TEST(BirdHouse, SafeDisappearsWithItsLastCup) {
    HouseLevel player("cups");
    player.Strike();
    player.Strike();
    player.Run(4000);
    EXPECT_TRUE(player.house.IsDead());
    EXPECT_TRUE(player.At(1, 1).GetFirstObject<IChipCellObject>());
}
