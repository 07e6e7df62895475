#pragma once

#include "engine/time/Clock.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/TestApplication.h"

namespace Modules::General {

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
    bool Register(const char* time, int days = 1) {
        const Base::DateTime date = *Base::DateTime::FromText(time, "dd HH:mm");
        const Base::DateTime fire = today + Base::TimeSpan::FromDays(date.Day() - 1) + date.TimeOfDay();
        return manager.RegisterLocalNotification({std::to_string(++lastId), "", "text", fire, days});
    }
    std::string Scheduled(const std::string& id = "") {
        app.Pause();
        std::string all;
        for (auto& notification : SystemNotifications::Instance().Scheduled)
            if (id.empty() || notification.notificationId == id)
                all += (all.empty() ? "" : ", ") + notification.fireDate.ToText("dd HH:mm");
        app.Resume();
        return all;
    }
};

} // namespace Modules::General
