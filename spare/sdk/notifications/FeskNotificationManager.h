#pragma once

#include "base/DateTime.h"
#include "base/Math.h"
#include "sdk/singletons/AssetSingleton.h"

#include <optional>

/// For games that were written before the NotificationManager: notifications in groups, with a look of their own, which
/// the device gets at once. This game has none.
namespace Modules::Notification::Obsolete {

struct NotificationData {
    std::string Key; // of the group
    std::string Id, Title, Description;
    Base::DateTime FireDate; // local time
    int DaysRepeat = 0;
    std::string CustomViewFactoryClassName; // of the device's library; empty: the usual look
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
    /// Throws without a key, an id and a title.
    NotificationData Build() const;

private:
    template <class T>
    NotificationDataBuilder& Set(T& field, T value) {
        field = std::move(value);
        return *this;
    }
    NotificationData data{.DaysRepeat = 1};
};

/// The names of pictures that the device's library has.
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

    /// What the device was told, with the look that `Init` has found. Colours are numbers: alpha, red, green, blue.
    struct Scheduled {
        NotificationData data;
        std::string notificationIcon, viewIcon, viewBackground;
        std::int32_t titleColor = 0, descriptionColor = 0;
        void Describe(Base::Fields& f) {
            FIELDS(f, data, notificationIcon, viewIcon, viewBackground, titleColor, descriptionColor);
        }
    };
    /// Also in earlier runs: they come while the game is away.
    std::vector<Scheduled> All;

    void Init();
    void ScheduleLocalNotification(NotificationData data);
    void CancelAllLocalNotification(const std::string& key);

private:
    Scheduled look;
};

} // namespace Modules::Notification::Obsolete
