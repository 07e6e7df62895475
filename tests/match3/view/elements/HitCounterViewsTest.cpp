/*
 * Opens small levels written as text, hits or taps one cell, lets time pass and compares the
 * sprite and the recorded sounds with what the player should notice. The fixture supplies the
 * level, its views and the clock that Play advances. A recorder is put into feedback before the
 * level opens, so that it hears everything from the start.
 */
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/mechanisms/ClockWithBird.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Elements that don't lose health by hits show their progress in other ways.
struct HitCounterViewsTest : ElementsOnScreen {
    bool Shows(int x, int y, const char* sprite) {
        return ViewAt(x, y)->Object().GetBelow<Engine::SpriteRenderer>()->sprite ==
               app.content.Load<Engine::Sprite>(sprite);
    }
    // The goal is a single house, so one hit reaches it. The house has to look shut before
    // StartGameplay, open afterwards, and shut again after that hit.
    void ExpectOpenUntilItsGoalIsReached(const std::string& house, const char* shut, const char* open) {
        Open("seeds 1\nh = " + house + "\ngoal 1 " + house + "\nboard\n...\n.h.\n...\n");
        Play(0.1);
        EXPECT_TRUE(Shows(1, 1, shut));
        game->Board().StartGameplay();
        Play(3);
        EXPECT_TRUE(Shows(1, 1, open));
        Hit(1, 1);
        Play(2);
        EXPECT_TRUE(Shows(1, 1, shut));
    }
};

TEST_F(HitCounterViewsTest, MailBoxIsOpenUntilItsGoalIsReached) {
    ExpectOpenUntilItsGoalIsReached("mailbox", "match3/DamageCollector", "match3/DamageCollectorOpen");
}

TEST_F(HitCounterViewsTest, BirdHouseHasItsOwnLook) {
    rareElements = {RareElement::BirdHouse};
    ExpectOpenUntilItsGoalIsReached("birdhouse", "match3/BirdHouse", "match3/BirdHouseOpen");
}

TEST_F(HitCounterViewsTest, BirdLooksOutOfTheClockAfterAHit) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\ngoal 1 clock\nc = clock\nboard\n...\n.c.\n...\n");
    Play(0.1);
    EXPECT_TRUE(Shows(1, 1, "match3/ClockWithBird"));
    Hit(1, 1);
    Play(0.5);
    EXPECT_TRUE(Shows(1, 1, "match3/ClockWithBird1"));

    // Compares only the start of each moment, so longer names with the same beginning count as
    // well.
    const auto countHeard = [&](const std::string& moment) {
        return std::ranges::count_if(heard.moments, [&](auto& each) { return each.starts_with(moment); });
    };
    // Raised by hand, so the view sees a change of grade without a hit. With the hit before, that
    // makes two sounds.
    At(1, 1).GetFirstObject<IClockWithBirdCellObject>()->OnGradeChanged.Raise(0, 1);
    EXPECT_EQ(countHeard("ClockWithBird Damage"), 2) << "the bird has to be heard going in, too";
    ViewAt(1, 1)->Tap();
    EXPECT_EQ(countHeard("ClockWithBird Tap"), 0) << "a tap must have no effect while the bird moves";
    Play(1);
    ViewAt(1, 1)->Tap();
    EXPECT_EQ(countHeard("ClockWithBird Tap"), 1);

    // A weak look at the object: the last check accepts a destroyed clock as well as one that is
    // merely inactive.
    const Engine::Ref<Engine::SceneObject> clock(&ViewAt(1, 1)->Object());
    Hit(1, 1);
    EXPECT_EQ(countHeard("ClockWithBird Destroy"), 1);
    const auto hits = countHeard("ClockWithBird Damage");
    Hit(1, 1);
    EXPECT_EQ(countHeard("ClockWithBird Damage"), hits) << "a clock that flies to its goal must not react to hits";
    Play(0.1);
    EXPECT_EQ(view.Board().GetBoardComponent<GoalTarget>()->departed, 1)
        << "the clock has to leave before the rules remove it";
    Play(3);
    EXPECT_FALSE(clock && clock->IsActive());
}

TEST_F(HitCounterViewsTest, BirdIsHeardImmediatelyWithoutAGoal) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nc = clock\nboard\n...\n.c.\n...\n");
    Play(0.1);
    // The check comes before each hit, so the second pass proves that the first hit didn't end the
    // clock. The sound of the second hit must be there before any time passes.
    for (int hit = 0; hit < 2; ++hit) {
        EXPECT_EQ(std::ranges::count(heard.moments, "ClockWithBird Destroy"), 0);
        Play(1);
        Hit(1, 1);
    }
    EXPECT_EQ(std::ranges::count(heard.moments, "ClockWithBird Destroy"), 1);
    Play(3);
    EXPECT_EQ(std::ranges::count(heard.moments, "ClockWithBird Destroy"), 1);
}

} // namespace
