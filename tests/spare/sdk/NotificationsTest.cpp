/*
 * Tests the older notification manager with a device whose calls are recorded. It covers building,
 * scheduling before and after Init, and cancelling a single key from a second manager that takes
 * over the stored notifications.
 */
#include "engine/app/Device.h"
#include "spare/sdk/notifications/FeskNotificationManager.h"
#include "tests/sdk/notifications/NotificationsFixture.h"

using namespace Modules::General;

namespace {

TEST_F(NotificationsTest, OldNotificationsCanBeGrouped) {
    using namespace Modules::Notification::Obsolete;
    NotificationDataBuilder builder;
    // An id alone is not enough to build a notification; the same builder works once it has a key
    // and a title.
    EXPECT_THROW(builder.SetId("a").Build(), std::invalid_argument);
    auto& old = FeskNotificationManager::Instance();
    old.ScheduleLocalNotification(builder.SetKey("garden").SetTitle("Water!").Build());
    old.Init();
    old.ScheduleLocalNotification(builder.SetKey("kitchen").Build());
    // The first notification was scheduled before Init and keeps the colour 0, while the second
    // one gets a colour.
    EXPECT_EQ(old.ScheduledNotifications.front().titleColor, 0);
    EXPECT_EQ(old.ScheduledNotifications.back().titleColor, -16777216);
    EXPECT_EQ(old.ScheduledNotifications.back().data.DaysRepeat, 1);
    std::string scheduledTitles;
    // Cancelling on the device clears everything, so the manager has to schedule the remaining
    // notifications again.
    app.device.cancelNotifications = [&] { scheduledTitles.clear(); };
    app.device.scheduleNotification = [&](auto&, const std::string& title, auto&) { scheduledTitles += title; };
    FeskNotificationManager next; // as after a restart of the game
    next.ScheduleLocalNotification({.Key = "hall", .Title = "Sweep!", .DaysRepeat = 0});
    EXPECT_EQ(scheduledTitles, "Sweep!");
    // "Water!" comes from "kitchen" here, because the builder still held the title that was set
    // for "garden".
    next.CancelAllLocalNotification("garden");
    EXPECT_EQ(scheduledTitles, "Water!Sweep!") << "only the notification of this group is cancelled";
}

} // namespace
