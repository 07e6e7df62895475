#pragma once

#include "engine/time/Clock.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/TestApplication.h"

namespace Modules::General {

/// Starts on 2026-05-01 at midnight. The tests write times as "02 10:30": the day of May, hour and minute.
struct NotificationsTest : testing::Test {
    TestApplication app;
    NotificationManager manager;
    const Base::DateTime today{2026, 5, 1};
    int lastId = 0;

    NotificationsTest() {
        app.RunFrame(0);
        app.clock.SetLocalOffset(0);
        app.clock.SetUtcTicks(today.Ticks());
    }
    /// Registers a notification, repeated at the same time on `days` days. Returns whether a time was found for it.
    bool Register(const char* time, int days = 1) {
        const Base::DateTime date = *Base::DateTime::FromText(time, "dd HH:mm");
        const Base::DateTime fireDate = today + Base::TimeSpan::FromDays(date.Day() - 1) + date.TimeOfDay();
        return manager.RegisterLocalNotification({std::to_string(++lastId), "", "text", fireDate, days});
    }
    /// Pauses the game, and returns the times of the notifications that the phone will show: all, or those with this
    /// id.
    std::string TimesAfterPause(const std::string& id = "") {
        app.Pause();
        std::string times;
        for (auto& notification : SystemNotifications::Instance().Scheduled)
            if (id.empty() || notification.notificationId == id)
                times += (times.empty() ? "" : ", ") + notification.fireDate.ToText("dd HH:mm");
        app.Resume();
        return times;
    }
};

} // namespace Modules::General
