#pragma once

#include "app/economy/LivesManager.h"
#include "base/EnumNames.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/notifications/NotificationManager.h"

#include <optional>

namespace Dodi {

class FeaturesManager;

enum class PushNotificationType : std::int32_t {
    None,
    Daily,
    LivesFull,
    LifeRecovery,
    Event,
    StartEvent,
    DailyActiveEvent,
    LastDayEvent,
    LastHalfHourEvent,
    BankRoulette,
    DailyAds,
    CleaningUpRoom
};
ENUM_NAMES(PushNotificationType, None, Daily, LivesFull, LifeRecovery, Event, StartEvent, DailyActiveEvent,
           LastDayEvent, LastHalfHourEvent, BankRoulette, DailyAds, CleaningUpRoom);

/// Texts of a notification. One of `textLocalizationIds` is chosen each time.
struct PushNotificationInfo {
    PushNotificationType type = PushNotificationType::None;
    std::string titleLocalizationId;
    std::vector<std::string> textLocalizationIds;
    void Describe(Base::Fields& f);
};

class PushNotificationsData final : public Engine::Config {
public:
    std::vector<PushNotificationInfo> notifications;

    /// Returns null if there is none.
    const PushNotificationInfo* GetNotificationInfo(PushNotificationType type) const;
    void Describe(Base::Fields& f) override { FIELDS(f, notifications); }
};

/// Hours at which players may get notifications.
struct PushNotificationConstraints {
    std::int32_t MaxNotificationHour = 22, MinNotificationHour = 10; // none from MaxNotificationHour on
    float MinHoursBetweenNotifications = 2;
    void Describe(Base::Fields& f);
};

class PushNotificationsConfig final : public ZephOnline::RemoteConfigWithInstance<PushNotificationsConfig> {
public:
    PushNotificationConstraints Data;
    void Describe(Base::Fields& f) override;
};

class PushNotificationsManager;

/// Notifications of a feature, as a part of its config.
struct FeaturePushNotificationsConfig {
    struct PushNotificationData {
        std::string NotificationKey, TitleKey, TextKey; // NotificationKey is the id, too
        void Describe(Base::Fields& f) { FIELDS(f, NotificationKey, TitleKey, TextKey); }
    };
    std::vector<PushNotificationData> PushNotifications;

    /// Returns null if there is none.
    const PushNotificationData* Find(std::string_view key) const;
    /// Registers the notification if there is one with this key.
    void Register(PushNotificationsManager& notifications, const std::string& key, Base::DateTime fire,
                  Base::DateTime tooLate = Base::DateTime::Latest) const;
    void Describe(Base::Fields& f) { FIELDS(f, PushNotifications); }
};

/// Reminds players who are away of their lives, of the features and of the game itself. All notifications are planned
/// when the player leaves, and cleared when they return.
class PushNotificationsManager {
public:
    /// Returns how long the player has to wait for an ad at a place, or nullopt if there is no wait.
    using AdsWait = std::function<std::optional<Base::TimeSpan>(const std::string& placement)>;

    PushNotificationsManager(const LivesManager& lives, FeaturesManager& features, AdsWait adsWait);
    PushNotificationsManager(const PushNotificationsManager&) = delete;

    /// Switches notifications on. Called at each start: if the player switches them off, this holds for one session.
    void Initialize();
    bool IsInitialized() const { return isInitialized; }

    bool IsNotificationsEnabled() const { return isInitialized && notifications.AreNotificationsEnabled; }
    void SetNotificationsEnabled(bool isOn);

    // --- for features, while they are asked (see IPushNotificationRegister)

    /// Registers a notification. `fireDate` may be local or UTC. It is moved out of the night, and away from other
    /// notifications. From then on the notification is shown on `notificationShowCount` days. It is refused if the date
    /// is `tooLate` or later, or a year away.
    void Register(const std::string& id, const std::string& title, const std::string& text, Base::DateTime fireDate,
                  int notificationShowCount = 1, Base::DateTime tooLate = Base::DateTime::Latest);
    /// Like Register(), with the keys of localized texts. If one of them has no text, only an error is logged.
    void RegisterTerms(const std::string& id, const std::string& titleTerm, const std::string& textTerm,
                       Base::DateTime fireDate, Base::DateTime tooLate = Base::DateTime::Latest);
    /// Removes a notification that has become pointless.
    void Unregister(const std::string& id) { notifications.UnregisterLocalNotification(id); }

private:
    void RegisterLocalNotifications();
    void RemindOfTheGame();
    void RemindOfLives();
    void RemindOfAds();
    void Register(PushNotificationType type, const std::string& id, Base::DateTime fireDate, int showCount = 1);

    bool IsFree(Base::DateTime time) const;
    Base::DateTime VerifyDate(Base::DateTime date) const;
    Base::DateTime FindEmptyDateTime(Base::DateTime date) const;

    const LivesManager& lives;
    FeaturesManager& features;
    const AdsWait adsWait;
    Modules::General::NotificationManager& notifications;
    std::shared_ptr<const PushNotificationsData> data;
    PushNotificationConstraints constraints;
    std::vector<Base::DateTime> notificationDates; // planned for this absence
    bool isInitialized = false;
    Base::Connections events;
};

} // namespace Dodi
