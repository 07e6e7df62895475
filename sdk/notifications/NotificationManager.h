#pragma once

#include "base/Signal.h"
#include "sdk/notifications/NotificationData.h"
#include "sdk/singletons/AssetSingleton.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

#include <vector>

namespace Modules::General {

/// How a phone shows notifications, for whoever connects one.
class SystemNotificationSettings final : public AssetSingleton<SystemNotificationSettings> {
public:
    static constexpr auto ChannelId = "default_channel", ChannelName = "Application Notifications",
                          ChannelDescription = "All application android notifications";

    bool defaultEnabledNotifications = true; // until the player says something else
    std::string smallIconName = "app_icon_small", largeIconName = "app_icon_large";
    bool showInForeground = true, autoSendRequest = true;
    void Describe(Base::Fields& f) override {
        FIELDS(f, defaultEnabledNotifications, smallIconName, largeIconName, showInForeground, autoSendRequest);
    }
};

/// What the device is to show while the game is away.
class SystemNotifications {
public:
    static SystemNotifications& Instance();

    /// Each once, at its fire date.
    std::vector<NotificationData> Scheduled;
    /// While the game is minimized it shows them itself, when it is asked now and then.
    void ShowDue();
    /// The game ends: others show them.
    void HandOver() const;
};

/// Reminds players of the game while they are away: at decent hours, and not of everything at once.
class NotificationManager {
public:
    using InQueue = InitQueueService<6, NotificationManager>;

    NotificationManager();

    /// The player's own choice. It counts from the next time he leaves.
    CustomPref<bool> AreNotificationsEnabled{"are_notifications_enabled",
                                             SystemNotificationSettings::Instance().defaultEnabledNotifications};

    /// Local hours in which notifications may come; the last one is too late already.
    int MinNotificationHour = 10, MaxNotificationHour = 22;
    Base::TimeSpan BetweenNotifications = Base::TimeSpan::FromHours(1);

    /// The last moment to register something for this absence.
    Base::Signal<> PlayerLeaves;

    /// One for the night comes in the morning.
    Base::DateTime VerifyDate(Base::DateTime wanted) const;
    /// False when none of its days has room for it, or when there is one with this id already.
    bool RegisterLocalNotification(NotificationData data);
    void UnregisterLocalNotification(const std::string& id);
    void ClearAllNotifications() { registered.clear(), taken.clear(); }

private:
    bool IsTaken(Base::DateTime time) const;
    bool CanRegisterNotificationForDate(Base::DateTime time, const std::string& id) const;
    /// Takes those of its days that are free, and answers which they are: 0 is the first.
    std::vector<int> Reserve(const NotificationData& data);
    void Schedule();

    std::vector<NotificationData> registered;
    std::vector<Base::DateTime> taken;
    Base::Connections connections;
};

} // namespace Modules::General
