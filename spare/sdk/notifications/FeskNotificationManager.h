#pragma once

#include "base/DateTime.h"
#include "base/Math.h"
#include "sdk/singletons/AssetSingleton.h"

#include <optional>

// Old notification manager, which passes notifications to the device at once and cancels them by group. The game uses
// NotificationManager instead.
namespace Modules::Notification::Obsolete {

struct NotificationData {
    std::string Key; // name of the group
    std::string Id, Title, Description;
    Base::DateTime FireDate; // local time
    int DaysRepeat = 0;      // on how many days in a row it is shown, at least one
    std::string CustomViewFactoryClassName; // class in the device's library; empty = default look
    void Describe(Base::Fields& f) {
        FIELDS(f, Key, Id, Title, Description, FireDate, DaysRepeat, CustomViewFactoryClassName);
    }
};

class NotificationDataBuilder {
public:
    NotificationDataBuilder& SetKey(std::string value) { return Set(data.Key, std::move(value)); }
    NotificationDataBuilder& SetId(std::string value) { return Set(data.Id, std::move(value)); }
    NotificationDataBuilder& SetTitle(std::string value) { return Set(data.Title, std::move(value)); }
    NotificationDataBuilder& SetDescription(std::string value) { return Set(data.Description, std::move(value)); }
    NotificationDataBuilder& SetFireDate(Base::DateTime value) { return Set(data.FireDate, value); }
    NotificationDataBuilder& SetDaysRepeat(int value) { return Set(data.DaysRepeat, value); }
    NotificationDataBuilder& SetCustomViewFactoryClassName(std::string value) {
        return Set(data.CustomViewFactoryClassName, std::move(value));
    }
    /// Throws if key, id or title are missing.
    NotificationData Build() const;

private:
    template <class T>
    NotificationDataBuilder& Set(T& field, T value) {
        field = std::move(value);
        return *this;
    }
    NotificationData data{.DaysRepeat = 1};
};

/// Default look of notifications. The textures are names of pictures in the device's library.
class FeskNotificationSettings final : public General::AssetSingleton<FeskNotificationSettings> {
public:
    std::string notificationIconTexture, viewIconTexture, viewBackgroundTexture;
    Base::Color titleColor = Base::Color::Black, descriptionColor = Base::Color::Black;
    void Describe(Base::Fields& f) override {
        FIELDS(f, notificationIconTexture, viewIconTexture, viewBackgroundTexture, titleColor, descriptionColor);
    }
};

class FeskNotificationManager {
public:
    FeskNotificationManager();
    static FeskNotificationManager& Instance();

    /// A notification that was passed to the device, with the style that Init() had loaded. Colours are 0xAARRGGBB.
    struct Scheduled {
        NotificationData data;
        std::string notificationIcon, viewIcon, viewBackground;
        std::int32_t titleColor = 0, descriptionColor = 0;
        void Describe(Base::Fields& f) {
            FIELDS(f, data, notificationIcon, viewIcon, viewBackground, titleColor, descriptionColor);
        }
    };
    /// Notifications that were passed to the device and not cancelled, also in earlier runs of the game. Those that
    /// were shown already stay in the list.
    std::vector<Scheduled> ScheduledNotifications;

    void Init();
    void ScheduleLocalNotification(NotificationData data);
    void CancelAllLocalNotification(const std::string& key);

private:
    Scheduled defaultStyle; // without data
};

} // namespace Modules::Notification::Obsolete
