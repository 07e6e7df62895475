#pragma once

#include "base/Signal.h"
#include "sdk/notifications/NotificationData.h"
#include "sdk/singletons/AssetSingleton.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

#include <vector>

namespace Modules::General {

/// Settings for phones that show the notifications.
class SystemNotificationSettings final : public AssetSingleton<SystemNotificationSettings> {
public:
    static constexpr auto ChannelId = "default_channel", ChannelName = "Application Notifications",
                          ChannelDescription = "All application android notifications";

    bool defaultEnabledNotifications = true; // until the player changes the setting
    std::string smallIconName = "app_icon_small", largeIconName = "app_icon_large";
    bool showInForeground = true, autoSendRequest = true;
    void Describe(Base::Fields& f) override {
        FIELDS(f, defaultEnabledNotifications, smallIconName, largeIconName, showInForeground, autoSendRequest);
    }
};

/// Notifications that the device shows while the player is away, even if the game has ended by then.
class SystemNotifications {
public:
    static SystemNotifications& Instance();

    /// Each of them is shown once, at its `fireDate`.
    std::vector<NotificationData> Scheduled;
    void Schedule(NotificationData notification);
    void CancelAll();
};

/// Reminds players of the game while they are away. Keeps a distance between notifications, and sends none at night.
class NotificationManager {
public:
    using InQueue = InitQueueService<6, NotificationManager>;

    NotificationManager();

    /// The player's setting. A change takes effect when the player leaves the game.
    CustomPref<bool> AreNotificationsEnabled{"are_notifications_enabled",
                                             SystemNotificationSettings::Instance().defaultEnabledNotifications};

    /// Hours of local time in which notifications may be shown: from the first one until the second one begins.
    int MinNotificationHour = 10, MaxNotificationHour = 22;
    /// Shortest time from one notification to the next.
    Base::TimeSpan BetweenNotifications = Base::TimeSpan::FromHours(1);

    /// Raised when the player leaves the game: the last chance to register notifications.
    Base::Signal<> PlayerLeaves;

    /// Returns `wanted`, or if it is in the night, the first free time from the next morning on.
    Base::DateTime VerifyDate(Base::DateTime wanted) const;
    /// Registers a notification. Returns false if its id exists already, or if its times on all days are taken, over,
    /// or at least a year away.
    bool RegisterLocalNotification(NotificationData data);
    void UnregisterLocalNotification(const std::string& id);
    void ClearAllNotifications() {
        registered.clear();
        takenTimes.clear();
    }

private:
    bool IsTaken(Base::DateTime time) const;
    bool CanRegisterNotificationForDate(Base::DateTime time, const std::string& id) const;
    /// Marks the times of a notification as taken, where they are free. Returns the days on which that was possible; 0
    /// is the first.
    std::vector<int> Reserve(const NotificationData& data);
    void Schedule();

    std::vector<NotificationData> registered;
    std::vector<Base::DateTime> takenTimes; // when a notification is planned; emptied when the player returns
    Base::Connections connections;
};

} // namespace Modules::General
