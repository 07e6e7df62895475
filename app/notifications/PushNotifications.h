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

/// What the player reads; one of the texts each time.
struct PushNotificationInfo {
    PushNotificationType type = PushNotificationType::None;
    std::string titleLocalizationId;
    std::vector<std::string> textLocalizationIds;
    void Describe(Base::Fields& f);
};

class PushNotificationsData final : public Engine::Config {
public:
    std::vector<PushNotificationInfo> notifications;

    /// Null when there is none.
    const PushNotificationInfo* GetNotificationInfo(PushNotificationType type) const;
    void Describe(Base::Fields& f) override { FIELDS(f, notifications); }
};

/// When players may be disturbed.
struct PushNotificationConstraints {
    std::int32_t MaxNotificationHour = 22, MinNotificationHour = 10; // the first one is too late already
    float MinHoursBetweenNotifications = 2;
    void Describe(Base::Fields& f);
};

class PushNotificationsConfig final : public ZephOnline::RemoteConfigWithInstance<PushNotificationsConfig> {
public:
    PushNotificationConstraints Data;
    void Describe(Base::Fields& f) override;
};

class PushNotificationsManager;

/// What a feature says to players who are away. It stands in the feature's own config.
struct FeaturePushNotificationsConfig {
    struct PushNotificationData {
        std::string NotificationKey, TitleKey, TextKey; // the first one is the id, too
        void Describe(Base::Fields& f) { FIELDS(f, NotificationKey, TitleKey, TextKey); }
    };
    std::vector<PushNotificationData> PushNotifications;

    /// Null when there is none.
    const PushNotificationData* Find(std::string_view key) const;
    /// Nothing happens without one.
    void Register(PushNotificationsManager& notifications, const std::string& key, Base::DateTime fire,
                  Base::DateTime tooLate = Base::DateTime::Latest) const;
    void Describe(Base::Fields& f) { FIELDS(f, PushNotifications); }
};

/// Reminds players who are away: of their lives, of what features have for them, and that the game is still there. All
/// is planned anew each time they leave, and forgotten when they are back.
class PushNotificationsManager {
public:
    /// How long the player has to wait for an ad at a place; none when he need not.
    using AdsWait = std::function<std::optional<Base::TimeSpan>(const std::string& placement)>;

    PushNotificationsManager(const LivesManager& lives, FeaturesManager& features, AdsWait adsWait);
    PushNotificationsManager(const PushNotificationsManager&) = delete;

    /// From now on, at each start anew: who has switched them off has done so for this session.
    void Initialize();
    bool IsInitialized() const { return isInitialized; }

    bool IsNotificationsEnabled() const { return isInitialized && notifications.AreNotificationsEnabled; }
    void SetNotificationsEnabled(bool isOn);

    // --- for features, while they are asked (see IPushNotificationRegister)

    /// The date may be of any clock, and be moved: away from the night, and from other notifications. It may come on so
    /// many days in a row. Nobody is reminded of what lies a year ahead, nor when it is too late.
    void Register(const std::string& id, const std::string& title, const std::string& text, Base::DateTime fireDate,
                  int notificationShowCount = 1, Base::DateTime tooLate = Base::DateTime::Latest);
    /// The same with terms. Nothing happens when one has no text.
    void RegisterTerms(const std::string& id, const std::string& titleTerm, const std::string& textTerm,
                       Base::DateTime fireDate, Base::DateTime tooLate = Base::DateTime::Latest);
    /// It has become pointless.
    void Unregister(const std::string& id) { notifications.UnregisterLocalNotification(id); }

private:
    void RegisterLocalNotifications();
    void RemindOfTheGame();
    void RemindOfLives();
    void RemindOfAds();
    void Register(PushNotificationType type, const std::string& id, Base::DateTime fireDate, int showCount = 1);

    bool IsFree(Base::DateTime time) const;
    Base::DateTime VerifyDate(Base::DateTime wanted) const;
    Base::DateTime FindEmptyDateTime(Base::DateTime wanted) const;

    const LivesManager& lives;
    FeaturesManager& features;
    const AdsWait adsWait;
    Modules::General::NotificationManager& notifications;
    std::shared_ptr<const PushNotificationsData> data;
    PushNotificationConstraints constraints;
    std::vector<Base::DateTime> notificationDates; // of this absence
    bool isInitialized = false;
    Base::Connections events;
};

} // namespace Dodi
