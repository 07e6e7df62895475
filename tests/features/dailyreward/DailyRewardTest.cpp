/*
 * Tests the daily reward from the player's side: the tests come home, touch the window and compare
 * coins and save with the config. Many steps go through Take, which reports whether there was a
 * reward, so that a test mainly has to move the clock between two takings. Two saved indices carry
 * the state, both counted from 0: one for the day in the calendar, one for the progress towards
 * the chests. Tests that write to them do so after a real taking, whose date decides what the next
 * day means. The later tests watch the open window while time runs in small steps.
 */
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/base/DeviceZone.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/tutorials/Tips.h"

using namespace Dodi;

namespace {

// A test begins at home with the first reward waiting in its open window. The level is set before
// the first visit home, because the choice of the calendar depends on it.
struct DailyReward : PlayerWithFingers {
    DailyReward() : PlayerWithFingers({"DailyRewardEventConfig"}) {
        game->progress.SetLevelNumber(8); // always the same calendar, which begins with coins
        ComeHome();
    }
    // This name hides the template Save of the base class, which therefore has to be called with
    // its qualified name. The reference lets tests write to the save as well as read it.
    DailyRewardStorage& Save() { return GameWithFeatures::Save<DailyRewardStorage>(); }
    const DailyRewardEventConfig& Config() { return *DailyRewardEventConfig::Instance(); }

    /// Comes home and takes the reward. Returns false if there was none.
    bool Take() {
        // A window that is already open is kept, so a test can play some time with it before it
        // calls this.
        if (!Window<DailyRewardWindow>("DailyRewardWindow")) ComeHome();
        auto* window = Window<DailyRewardWindow>("DailyRewardWindow");
        if (!window) return false;
        Touch("claimButton");
        // The second touch follows without any time in between, as from an impatient player. It
        // may find nothing to touch, hence TryTouch.
        TryTouch("claimButton");
        // Touches the rewards away, one step every 2 seconds. The limit of 9 touches lets a chain
        // that never ends fail in the check below instead of hanging the test.
        for (int touch = 0; touch < 9 && game->CurrentHome->IsRewardsChainShowing(); ++touch) Play(2), TryTouch("Dim");
        EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing()) << "after the reward the player must be free";
        return true;
    }
    // Returns the coins that the saved calendar promises for a day, counted from 0, or 0 if no
    // currency is found. The calendar is read from the save at the time of the call, so call this
    // after the taking that may have changed it. A day beyond the end of the calendar throws.
    int CoinsOf(int day) {
        for (auto& calendar : Config().dayRewardsCollections)
            if (calendar.id == Save().DayRewardsCollectionId)
                for (auto& reward : calendar.dayRewards.at(static_cast<std::size_t>(day)).rewards)
                    if (reward.Type == "Currency") return reward.Amount;
        return 0;
    }
};

TEST_F(DailyReward, CanBeTakenOncePerDay) {
    const int coins = game->currencies.GetHardCurrency();
    EXPECT_TRUE(Take());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + CoinsOf(0)) << "two quick touches must pay only one reward";
    EXPECT_FALSE(Take());
    PassDays(1);
    EXPECT_TRUE(Take());
    // The index counts from 0, so 1 stands for the second day in a row.
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, 1);
    Open();
    ComeHome();
    EXPECT_FALSE(Window<DailyRewardWindow>("DailyRewardWindow")) << "the taken reward must be in the save";
    // The clock now shows the day before the first taking.
    PassDays(-2);
    EXPECT_FALSE(Take()) << "a clock that is set back must bring no reward";
}

TEST_F(DailyReward, ReturnsAfterTheClockWasFarAhead) {
    EXPECT_TRUE(Take());
    PassDays(300);
    EXPECT_TRUE(Take());
    PassDays(-300);
    EXPECT_FALSE(Take());
    // This date is still 299 days before the last taking. If the game waited until the clock had
    // passed that taking, the player would get nothing for most of a year.
    PassDays(1);
    EXPECT_TRUE(Take());
}

/// After its battery was empty, a device may show a date long ago until it reaches a network.
TEST_F(DailyReward, CalendarGoesOnAfterALostDate) {
    EXPECT_TRUE(Take());
    // Kept as an absolute time, because the next line replaces the clock and leaves nothing to
    // count from.
    const Base::DateTime today = app.clock.UtcNow();
    SetClock(Base::DateTime(1970, 1, 1, 12));
    EXPECT_FALSE(Take());
    SetClock(today + Base::TimeSpan::FromDays(1));
    EXPECT_TRUE(Take());
    // An index of 0 would mean that the visit in 1970 had made the game forget the first day or
    // see a missed one.
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, 1);
}

TEST_F(DailyReward, WaitsWhenThePlayerReturnsOnAnotherDay) {
    // Ten minutes before midnight, so that an absence of 9 hours ends at 8:50 on the next date,
    // although no full day has passed.
    SetClock(Base::DateTime(2026, 12, 24, 23, 50, 0));
    EXPECT_TRUE(Take());
    CloseWindows();
    // Completes quests, so that the player is no newcomer
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front());
    // Moves the clock between pause and resume, so that the time passes as an absence within the
    // same run of the game and without a new visit home. The hours may be fractions of a day: 9
    // hours are 0.375 days.
    const auto isShownAfter = [this](double hours) {
        app.Pause();
        PassDays(hours / 24);
        app.Resume();
        Play(1);
        return Window<DailyRewardWindow>("DailyRewardWindow") != nullptr;
    };
    EXPECT_FALSE(isShownAfter(9)) << "the window must not interrupt a player who comes back to the game";
    ComeHome();
    EXPECT_TRUE(Window<DailyRewardWindow>("DailyRewardWindow")) << "the window must open when the player comes home";
}

TEST_F(DailyReward, CanBeExplainedFirst) {
    Play(2);
    auto& window = *Window<DailyRewardWindow>("DailyRewardWindow");
    int closed = 0;
    window.ShowTutorial([&] { ++closed; });
    Play(1);
    EXPECT_EQ(closed, 0) << "the explanation must wait for a touch";
    // Raises the touch event of the explanation directly, so the result doesn't depend on where a
    // finger would land.
    window.Object().GetBelow<Tips>()->Touched.Raise(true);
    Play(1);
    EXPECT_EQ(closed, 1);
    // The index is -1 as long as no reward was taken.
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, -1) << "the explanation must not take the reward";
    EXPECT_TRUE(Take());
}

TEST_F(DailyReward, MissedDayResetsTheCalendarButNotTheProgress) {
    EXPECT_TRUE(Take());
    // A copy, since the next taking overwrites the id in the save.
    const std::string first = Save().DayRewardsCollectionId;
    // The new calendar is chosen by level. At the old level the same one could come again, and the
    // comparison of the ids would prove nothing.
    game->progress.SetLevelNumber(40);
    PassDays(2);
    EXPECT_TRUE(Take());
    EXPECT_NE(Save().DayRewardsCollectionId, first) << "after a missed day there must be another calendar";
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, 0);
    // The progress goes on from 0 to 1 although the calendar has started again.
    EXPECT_EQ(Save().SuperRewardLastCollectedDayIndex, 1);
}

TEST_F(DailyReward, ProgressLeadsToChests) {
    const auto& chest = Config().progressRewardsCollections.at(0).progressRewards.at(0);
    EXPECT_TRUE(Take());
    // Pretends that two days were taken, so the next taking pays day index 2, and puts the
    // progress one day before the first chest. The real taking above keeps the date valid, so that
    // tomorrow counts as the following day and not as a missed one.
    Save().DailyRewardLastCollectedDayIndex = 1;
    Save().SuperRewardLastCollectedDayIndex = chest.day - 1;
    PassDays(1);
    const int coins = game->currencies.GetHardCurrency();
    const int bombs = game->boosters.GetStartBoostersCount(StartBoosterType::Bomb);
    EXPECT_TRUE(Take());
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + CoinsOf(2) + chest.rewards.RewardInfos.at(0).Amount);
    EXPECT_GT(game->boosters.GetStartBoostersCount(StartBoosterType::Bomb), bombs);

    Save().SuperRewardLastCollectedDayIndex = Config().progressRewardsCollections.at(0).progressRewards.back().day;
    PassDays(1);
    EXPECT_TRUE(Take());
    EXPECT_EQ(Save().SuperRewardLastCollectedDayIndex, 0) << "after the last chest the progress must begin again";
}

TEST_F(DailyReward, TouchOutsideOfLaterDaysTakesIt) {
    Play(2);
    const int coins = game->currencies.GetHardCurrency();
    const auto& window = Window<DailyRewardWindow>("DailyRewardWindow")->Object();
    Press(*window.FindDescendant("Day 3"));
    Play(5);
    // The 5 seconds before this check give a wrong payment time to arrive.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins) << "a touch on a later day must not take the reward";
    Press(*window.FindDescendant("Day 1"));
    Play(5);
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
}

TEST_F(DailyReward, ClosingWaitsForTheProgressBarOnly) {
    Play(2);
    const auto canBeTouched = [this](const char* day) {
        const auto& window = Window<DailyRewardWindow>("DailyRewardWindow")->Object();
        return window.FindDescendant(day)->Get<Engine::Button>()->CanBeUsed();
    };
    EXPECT_TRUE(canBeTouched("Day 1"));
    EXPECT_FALSE(canBeTouched("Day 2")) << "a later day must not be a button";
    Touch("Dim");
    Play(1.2);
    Touch("Dim");
    EXPECT_FALSE(game->ui.FindActiveFrame("DailyRewardCloseWindow")) << "a touch must not skip the movement of the bar";
    Play(1.2);
    // No third touch is needed: 2.4 seconds after the first one the bar has finished and the
    // question about closing is there.
    EXPECT_TRUE(game->ui.FindActiveFrame("DailyRewardCloseWindow"));
}

TEST_F(DailyReward, TakenRewardRisesInFrontOfTheProgressBar) {
    Play(2);
    const auto& window = Window<DailyRewardWindow>("DailyRewardWindow")->Object();
    Touch("claimButton");
    Play(0.5);
    const auto* reward = window.FindDescendant("FlyingReward(Clone)");
    ASSERT_TRUE(reward);
    while (reward->Parent() != &window) reward = reward->Parent();
    // Sibling indices can be compared only between children of the same parent, so the loop above
    // first climbs to the ancestor directly below the window. A higher index means further in
    // front.
    EXPECT_GT(reward->SiblingIndex(), window.FindChild("Way")->SiblingIndex());
}

TEST_F(DailyReward, ProgressBarAppearsWithItsWindow) {
    Play(2);
    const auto& window = Window<DailyRewardWindow>("DailyRewardWindow")->Object();
    const auto& panel = *window.FindDescendant("Panel")->Get<Engine::CanvasGroup>();
    const auto& bar = *window.FindDescendant("Way");
    Touch("claimButton");
    for (int frame = 0; frame < 300 && !game->ui.FindActiveFrame("DailyRewardCloseWindow"); ++frame) {
        Play(1 / 60.0);
        // The bar may be ahead of the fading panel by 0.2 at most: with the bar at a scale of 0.8,
        // the panel needs an alpha of at least 0.6.
        EXPECT_GE(panel.Alpha() + 0.1f, bar.LocalScale().x - 0.1f) << "in frame " << frame;
    }
    EXPECT_LE(bar.LocalScale().x, 0);
}

TEST_F(DailyReward, MissingCalendarIsReplaced) {
    EXPECT_TRUE(Take());
    Save().DayRewardsCollectionId = "of last year";
    // The clock hasn't moved, so this second reward on one day comes only from the unknown
    // calendar being replaced and begun at day 0.
    EXPECT_TRUE(Take());
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, 0);
    Save().DailyRewardLastCollectedDayIndex = -5; // as in a damaged save
    EXPECT_TRUE(Take());
    EXPECT_EQ(Save().DailyRewardLastCollectedDayIndex, 0);
}

TEST_F(DailyReward, PlayerIsRemindedOnTheLastEvening) {
    EXPECT_TRUE(Take());
    Open(); // the first visit schedules no notifications
    // In summer, the device is one hour ahead of the time zone in which the player has first started the game.
    for (const char* zone : {"UTC", "UTC-1"}) {
        // In POSIX notation the sign is reversed: UTC-1 is one hour east of UTC.
        const DeviceZone deviceZone(zone);
        app.Pause();
        std::string delay;
        for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
            if (notification.notificationId == "daily_reward.pushnotification.fast")
                delay = (notification.fireDate - Save().LastDailyRewardAchievedDate).ToText();
        // One day and 23 hours after the last taking, an hour before two full days are over. The
        // text stays empty, and the check fails, if no such notification was scheduled.
        EXPECT_EQ(delay, "1.23:00:00") << zone;
        app.Resume();
    }
}

TEST_F(DailyReward, ProgressBarReachesEachChestOnItsDay) {
    auto& window = *Window<DailyRewardWindow>("DailyRewardWindow");
    const DayRewardsCollection calendar;
    // The chests stand on day indices 6, 13 and 27, which are reached after 7, 14 and 28 days.
    // After 10 days the bar is 3 of 7 days past the first chest, so it fills 1/3 plus 3/7 of the
    // next third, about 0.476.
    const ProgressRewardsCollection progressRewards{"", {{6, {}}, {13, {}}, {27, {}}}};
    window.Show(calendar, progressRewards, 0, 0);
    EXPECT_FLOAT_EQ(window.FillAfter(0), 0);
    EXPECT_FLOAT_EQ(window.FillAfter(7), 1 / 3.f);
    EXPECT_FLOAT_EQ(window.FillAfter(10), 1 / 3.f + 3 / 7.f / 3);
    EXPECT_FLOAT_EQ(window.FillAfter(40), 1);
    auto& second = *window.Object().FindDescendant("Chest 2");
    const auto distance = window.Object().FindDescendant("Chest 3")->LocalPosition() - second.LocalPosition();
    // Moves the second chest back by half the gap to the third: from 2/3 to 2/3 - 1/6 = 1/2.
    second.SetLocalPosition(second.LocalPosition() - distance / 2);
    EXPECT_FLOAT_EQ(window.FillAfter(14), 0.5f) << "the bar must end at the chest, wherever the template has it";
}

TEST_F(DailyReward, Pictures) {
    TakePictures({{"explain", [this] { Window<DailyRewardWindow>("DailyRewardWindow")->ShowTutorial({}); }},
                  {"today", [this] { Touch("Day 1"); }},
                  {"chest", [this] {
                       Take();
                       // Prepares the sixth calendar day as taken, so that the visit one day later
                       // shows the seventh, with the progress about to go from 12 to 13.
                       Save().DailyRewardLastCollectedDayIndex = 5;
                       Save().SuperRewardLastCollectedDayIndex = 12;
                       PassDays(1);
                       ComeHome();
                   }}});
}

} // namespace
