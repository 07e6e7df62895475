/*
 * Checks how the notification manager chooses times, settles conflicts between notifications and
 * hands the result to the phone. A test registers notifications, with a result that tells whether
 * a time was found, and then pauses the game, because the system's list is filled on pause and
 * emptied on resume. TimesAfterPause() does both, so one test can look at the schedule several
 * times.
 */
#include "engine/app/Device.h"
#include "engine/time/Clock.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/TestApplication.h"
#include "tests/sdk/notifications/NotificationsFixture.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;

namespace {

// The minute survives the move: 08:30 becomes 10:30 on the same day, and 23:15 on the 3rd becomes
// 10:15 on the 4th. 21:59 is late enough to test the edge and stays.
TEST_F(NotificationsTest, AreMovedOutOfTheNight) {
    for (const char* time : {"02 08:30", "03 23:15", "05 21:59"}) EXPECT_TRUE(Register(time));
    EXPECT_EQ(TimesAfterPause(), "02 10:30, 04 10:15, 05 21:59");
}

TEST_F(NotificationsTest, KeepAMinimumDistance) {
    EXPECT_TRUE(Register("02 10:30"));
    EXPECT_FALSE(Register("02 10:00"));
    // Moved out of the night, 08:00 would land too close to 10:30, so it ends up at 12:00. That in
    // turn takes the 2nd from the three-day notification below, which keeps only the 1st and 3rd.
    EXPECT_TRUE(Register("02 08:00")) << "a notification too early in the day must get another time";
    EXPECT_TRUE(Register("01 12:00", 3));
    // Fills each hour from 10:00 to 21:00, so that 07:00 finds no free time on that day and is
    // refused.
    for (int hour = 10; hour < 22; ++hour) EXPECT_TRUE(Register(("07 " + std::to_string(hour) + ":00").c_str()));
    EXPECT_FALSE(Register("07 07:00"));
    EXPECT_TRUE(TimesAfterPause().starts_with("02 10:30, 02 12:00, 01 12:00, 03 12:00, 07 10:00, 07 11:00"));
}

TEST_F(NotificationsTest, DeliveredOnesDoNotBlockNewOnes) {
    ASSERT_TRUE(Register("01 12:00"));
    app.Pause();
    // The first notification's time passes during the pause. The new one is only 40 minutes later,
    // yet must be accepted.
    app.clock.SetUtcTicks((today + TimeSpan::FromMinutes(12 * 60 + 10)).Ticks());
    app.Resume();
    EXPECT_TRUE(Register("01 12:50"));
    EXPECT_EQ(TimesAfterPause(), "01 12:50");
}

TEST_F(NotificationsTest, ReturnToADayThatBecomesFree) {
    const DateTime tomorrow = today + TimeSpan::FromHours(36);
    EXPECT_TRUE(manager.RegisterLocalNotification({"once", "", "", tomorrow, 1}));
    EXPECT_TRUE(manager.RegisterLocalNotification({"daily", "", "", tomorrow, 3}));
    EXPECT_EQ(TimesAfterPause("daily"), "03 12:00, 04 12:00");
    // The 2nd was only skipped, not forgotten: "daily" gets it back on the next pause.
    manager.UnregisterLocalNotification("once");
    EXPECT_EQ(TimesAfterPause("daily"), "02 12:00, 03 12:00, 04 12:00");
}

TEST_F(NotificationsTest, AreScheduledOnlyWhileTheGameIsPaused) {
    const DateTime noon = today + TimeSpan::FromHours(12);
    ASSERT_TRUE(manager.RegisterLocalNotification({"lives", "", "Lives!", noon, 1}));
    EXPECT_FALSE(manager.RegisterLocalNotification({"lives", "", "Lives!", noon + TimeSpan::FromHours(3), 1}));
    EXPECT_FALSE(manager.RegisterLocalNotification({"old", "", "", today - TimeSpan::FromHours(12), 1}));
    EXPECT_FALSE(manager.RegisterLocalNotification({"far", "", "", noon.AddYears(1), 1}));
    EXPECT_EQ(TimesAfterPause(), "01 12:00");
    EXPECT_TRUE(SystemNotifications::Instance().Scheduled.empty())
        << "nothing may be scheduled while the player is in the game";

    manager.AreNotificationsEnabled = false;
    EXPECT_EQ(TimesAfterPause(), "");
    manager.AreNotificationsEnabled = true;
    manager.UnregisterLocalNotification("lives");
    EXPECT_EQ(TimesAfterPause(), "");
    // Uses the very time that "lives" had.
    EXPECT_TRUE(manager.RegisterLocalNotification({"event", "", "", noon, 1}))
        << "unregistered notifications must not block others";
}

TEST_F(NotificationsTest, AreWithTheDeviceWhileThePlayerIsAway) {
    ASSERT_TRUE(manager.RegisterLocalNotification({"lives", "", "Lives!", today + TimeSpan::FromHours(12), 2}));
    std::string scheduled;
    app.device.scheduleNotification = [&](auto& time, auto&, auto& text) { scheduled += time + " " + text + "; "; };
    // Resume must call this, or the list would still hold both days.
    app.device.cancelNotifications = [&] { scheduled.clear(); };
    app.Pause(); // a phone may end the game in the background without notice
    EXPECT_EQ(scheduled, "2026-05-01 12:00:00 Lives!; 2026-05-02 12:00:00 Lives!; ");
    app.Resume();
    EXPECT_EQ(scheduled, "");
}

} // namespace
