/*
 * Keeps a list of registered notifications, and hands them to the device when the game is paused.
 * Registration and scheduling both go through Reserve, which checks each day's time against
 * takenTimes and claims it, so earlier registrations come first when times collide. On return to
 * the game the device's notifications and the claimed times are dropped, but the registrations
 * stay and are planned again at the next pause.
 */
#include "sdk/notifications/NotificationManager.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>

namespace Modules::General {

using Base::DateTime;
using Base::TimeSpan;

static constexpr const char* DateFormat = "yyyy-MM-dd HH:mm:ss";

SystemNotifications& SystemNotifications::Instance() { return Engine::App().The<SystemNotifications>(); }

void SystemNotifications::Schedule(NotificationData notification) {
    // The device function is optional; without it the notification is still recorded in Scheduled.
    if (const auto& scheduleNotification = Engine::App().device.scheduleNotification)
        scheduleNotification(notification.fireDate.ToText(DateFormat), notification.notificationTitle,
                             notification.notificationText);
    Scheduled.push_back(std::move(notification));
}

void SystemNotifications::CancelAll() {
    Scheduled.clear();
    if (const auto& cancelNotifications = Engine::App().device.cancelNotifications) cancelNotifications();
}

NotificationManager::NotificationManager() {
    auto& application = Engine::App();
    connections += application.Paused.Subscribe([this] {
        // Raised before Schedule(), so that what listeners register now is still planned for this
        // absence.
        PlayerLeaves.Raise();
        Schedule();
    });
    connections += application.Resumed.Subscribe([this] {
        SystemNotifications::Instance().CancelAll();
        takenTimes.clear();
    });
    SystemNotifications::Instance().CancelAll(); // those of the last session
}

// Looks in both directions, and the limit itself is free: with one hour and 12:00 taken, 11:01 and
// 12:59 are refused, but 11:00 and 13:00 are not.
bool NotificationManager::IsTaken(DateTime time) const {
    return std::ranges::any_of(takenTimes, [&](DateTime other) {
        return time - other < BetweenNotifications && other - time < BetweenNotifications;
    });
}

// A time within the allowed hours comes back unchanged even if it is taken; Reserve decides about
// that later.
DateTime NotificationManager::VerifyDate(DateTime wanted) const {
    const int hour = static_cast<int>(wanted.TimeOfDay().TotalHours());
    if (hour >= MinNotificationHour && hour < MaxNotificationHour) return wanted;
    // The minutes are kept: 23:30 gives 10 - 23 + 24 = 11 hours, so 10:30 the next day, and 3:30
    // gives 7 hours, so 10:30 the same day.
    const int hoursToMorning = MinNotificationHour - hour + (hour < MinNotificationHour ? 0 : 24);
    const DateTime morning = wanted + TimeSpan::FromHours(hoursToMorning);
    const DateTime evening = morning.Date() + TimeSpan::FromHours(MaxNotificationHour);
    // The step is at least one minute, because the loop would not end if BetweenNotifications were
    // zero.
    for (DateTime time = morning; time < evening; time += std::max(BetweenNotifications, TimeSpan::FromMinutes(1)))
        if (!IsTaken(time)) return time;
    // With the whole day taken, Reserve will refuse this time for the first day, though later days
    // may still be free.
    return morning;
}

bool NotificationManager::CanRegisterNotificationForDate(DateTime time, const std::string& id) const {
    const DateTime now = Engine::App().clock.LocalNow();
    if (time <= now) {
        CustomDebug::LogWarning(Base::Format("Notification date {0} is less than {1}, notification {2} won't be set!",
                                             time.ToText(DateFormat), now.ToText(DateFormat), id));
        return false;
    }
    const auto refuse = [&id](const char* reason) {
        CustomDebug::LogWarningFormat("{0}, notification {1} won't be set!", reason, id);
        return false;
    };
    if (time >= now.AddYears(1)) return refuse("Notification date is to big");
    if (IsTaken(time)) return refuse("Time between notifications less, then minimal");
    return true;
}

bool NotificationManager::RegisterLocalNotification(NotificationData data) {
    const std::string& id = data.notificationId;
    if (std::ranges::find(registered, id, &NotificationData::notificationId) != registered.end()) {
        CustomDebug::LogWarningFormat("Notification id already exists, notification {0} won't be set!", id);
        return false;
    }
    // The moved date is stored, and Schedule() counts days from it without calling VerifyDate
    // again.
    data.fireDate = VerifyDate(data.fireDate);
    // Reserve also claims the times. One free day is enough to register; a show count of 0 yields
    // no days and is refused.
    if (Reserve(data).empty()) return false;
    registered.push_back(std::move(data));
    return true;
}

std::vector<int> NotificationManager::Reserve(const NotificationData& data) {
    std::vector<int> days;
    for (int day = 0; day < data.notificationShowCount; ++day) {
        const DateTime time = data.fireDate + TimeSpan::FromDays(day);
        // Skips just this day: with a show count of 3 and the second day taken, the result is 0
        // and 2.
        if (!CanRegisterNotificationForDate(time, data.notificationId)) continue;
        takenTimes.push_back(time);
        days.push_back(day);
    }
    return days;
}

void NotificationManager::UnregisterLocalNotification(const std::string& id) {
    const auto found = std::ranges::find(registered, id, &NotificationData::notificationId);
    if (found == registered.end()) return;
    // Reads the date through `found`, so this must come before the registration is erased.
    if (const auto firstTime = std::ranges::find(takenTimes, found->fireDate); firstTime != takenTimes.end())
        takenTimes.erase(firstTime);
    registered.erase(found);
}

/// Schedules all notifications anew, because times may have become free since they were registered.
void NotificationManager::Schedule() {
    auto& scheduler = SystemNotifications::Instance();
    scheduler.CancelAll();
    takenTimes.clear();
    // Checked after the clearing, so that a player who has turned notifications off has none left
    // planned, while the registrations remain for later.
    if (!AreNotificationsEnabled) return;
    for (const NotificationData& data : registered) {
        for (const int day : Reserve(data)) {
            // A copy for each day, because the registered entry must keep its first date and its
            // empty title for the next pause.
            NotificationData notification = data;
            notification.fireDate += TimeSpan::FromDays(day);
            CustomDebug::Log(Base::Format("Register notification '{0}_{1}' to date '{2}'", data.notificationId, day,
                                          notification.fireDate.ToText(DateFormat)));
            if (data.notificationTitle.empty())
                notification.notificationTitle = TargetSettings::Instance().applicationName;
            scheduler.Schedule(std::move(notification));
        }
    }
}

} // namespace Modules::General
