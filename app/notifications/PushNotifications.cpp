/*
 * Plans local notifications when the player leaves and clears them when the app resumes.
 * Initialize() has to succeed first: it loads the texts and the limits and subscribes to both
 * events. RegisterLocalNotifications() then starts with no dates, adds the reminders of the game,
 * of lives and of ads, and lets the features add theirs. They end in the public Register(), which
 * moves a date out of the night and away from those in `notificationDates`. The order matters,
 * because a date gives way only to dates registered before it.
 */
#include "app/notifications/PushNotifications.h"

#include "app/configs/GameConfigs.h"
#include "app/configs/Shipped.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/Advertisement.h"
#include "base/Find.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "sdk/services/Services.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

namespace {

int HourOf(DateTime time) { return time.TimeOfDay().Hours(); }

// One of the differences is negative unless the times are equal, so both are compared. Times
// exactly one gap apart are not near: with two hours, 12:00 and 14:00 may both stay. With a gap of
// zero nothing is near, not even an equal time.
bool IsNear(DateTime a, DateTime b, TimeSpan gap) { return a - b < gap && b - a < gap; }

} // namespace

void PushNotificationInfo::Describe(Base::Fields& f) { FIELDS(f, type, titleLocalizationId, textLocalizationIds); }

const PushNotificationInfo* PushNotificationsData::GetNotificationInfo(PushNotificationType type) const {
    return Base::FindBy(notifications, type, &PushNotificationInfo::type);
}

void PushNotificationConstraints::Describe(Base::Fields& f) {
    // With 24 no evening is cut off, because each hour of a day is below it.
    f("MaxNotificationHour", MaxNotificationHour, {.atLeast = 0, .atMost = 24});
    f("MinNotificationHour", MinNotificationHour, {.atLeast = 0, .atMost = 24});
    f("MinHoursBetweenNotifications", MinHoursBetweenNotifications, {.atLeast = 0, .atMost = 24});
}

void PushNotificationsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("Data", Data, {.required = true});
}

auto FeaturePushNotificationsConfig::Find(std::string_view key) const -> const PushNotificationData* {
    return Base::FindBy(PushNotifications, key, &PushNotificationData::NotificationKey);
}

void FeaturePushNotificationsConfig::Register(PushNotificationsManager& notifications, const std::string& key,
                                              DateTime fire, DateTime tooLate) const {
    // A key without an entry is passed over silently, so the config decides which notifications a
    // feature has.
    if (const auto* texts = Find(key)) notifications.RegisterTerms(key, texts->TitleKey, texts->TextKey, fire, tooLate);
}

// --- switching notifications on and off

PushNotificationsManager::PushNotificationsManager(const LivesManager& lives, FeaturesManager& features,
                                                   AdsWait adsWait)
    : lives(lives), features(features), adsWait(std::move(adsWait)),
      notifications(Modules::General::Services::GetOrCreateService<Modules::General::NotificationManager>()) {}

/// Notifications stay off if the config lacks texts for one of these types.
void PushNotificationsManager::Initialize() {
    using enum PushNotificationType;
    // A second run would subscribe to the events twice. After a failed run the flag is still
    // false, so that a later call tries again.
    if (isInitialized) return;
    data = LoadOrDefault<PushNotificationsData>("Records/PushNotificationsData");
    // These are the types that the reminders below use. The private Register() relies on this
    // check and uses the texts without looking for null, so a type that is added there belongs in
    // this list, too.
    for (const auto type : {Daily, LivesFull, LifeRecovery, BankRoulette, DailyAds})
        if (!data->GetNotificationInfo(type))
            return Engine::Log::Error(
                Base::Format("Notification type of {0} is not exists in PushNotificationsData!", type));
    isInitialized = true;
    notifications.AreNotificationsEnabled = true;
    // Without the remote config the defaults of the struct hold: from 10 to 22 o'clock, two hours
    // apart.
    if (const auto* config = PushNotificationsConfig::Instance()) constraints = config->Data;
    notifications.MinNotificationHour = constraints.MinNotificationHour;
    notifications.MaxNotificationHour = constraints.MaxNotificationHour;
    notifications.BetweenNotifications = TimeSpan::FromHours(constraints.MinHoursBetweenNotifications);
    events += notifications.PlayerLeaves.Subscribe([this] { RegisterLocalNotifications(); });
    events += App().Resumed.Subscribe([this] { notifications.ClearAllNotifications(); });
}

void PushNotificationsManager::SetNotificationsEnabled(bool isOn) {
    // If this fails, IsNotificationsEnabled() still returns false, as it asks for `isInitialized`,
    // too.
    if (isOn) Initialize();
    notifications.AreNotificationsEnabled = isOn;
    if (!isOn) notifications.ClearAllNotifications();
}

// --- what the player is reminded of

void PushNotificationsManager::RegisterLocalNotifications() {
    if (!IsNotificationsEnabled()) return;
    // The service and the list of dates are emptied together. Otherwise dates of an earlier
    // absence would push the new ones away.
    notifications.ClearAllNotifications();
    notificationDates.clear();
    RemindOfTheGame();
    RemindOfLives();
    RemindOfAds();
    features.ForeachReadyFeature<IPushNotificationRegister>([](auto& feature) {
        // A feature that is ready is still skipped if it isn't a FeatureController or the player's
        // level doesn't allow it.
        const auto* controller = dynamic_cast<const FeatureController*>(&feature);
        if (controller && controller->IsAvailableByLevel()) feature.RegisterPushNotifications();
    });
}

/// Reminds the player on each day for a week, and then less and less often for most of a year.
void PushNotificationsManager::RemindOfTheGame() {
    const DateTime now = App().clock.LocalNow();
    // The suffix keeps the ids apart where several notifications share a number.
    const auto schedule = [&](int idNumber, const std::string& suffix, int days, int showCount = 1) {
        Register(PushNotificationType::Daily, Base::Format("notification.daily.{0}.key", idNumber) + suffix,
                 now + TimeSpan::FromDays(days), showCount);
    };
    // One registration covers days 1 to 7, as it is shown on seven days. Only its first date is
    // kept in `notificationDates`.
    schedule(7, "", 1, 7);
    schedule(14, "", 14);
    schedule(21, "", 21);
    // Eleven notifications, on days 28, 56 and so on up to 308, with ids that end in "key0" to
    // "key10".
    for (int i = 0; i <= 10; ++i) schedule(28, std::to_string(i), 28 * (i + 1));
}

void PushNotificationsManager::RemindOfLives() {
    if (lives.IsInfinityLives() || lives.IsMaxLives()) return;
    const DateTime next = App().clock.LocalNow() + lives.NextLifeRecoveryTimeLeft();
    const auto* config = BaseDataConfig::Instance();
    const int restoreSeconds = config ? config->LivesRestoreTime : BaseDataConfig().LivesRestoreTime;
    const int missing = lives.MaxLivesCount() - lives.CurrentLivesCount();
    // For example, with 3 of 5 lives, 30 minutes for each life and 10 minutes until the next one,
    // the lives are full after 40 minutes. Here `missing` is 2, so the date is 10 + 3 * 30 = 100
    // minutes away.
    Register(PushNotificationType::LivesFull, "notification.lives.full.key",
             // Later than necessary, by the time that two lives take.
             next + TimeSpan::FromSeconds(restoreSeconds) * (missing + 1));
    if (lives.CurrentLivesCount() == 0)
        Register(PushNotificationType::LifeRecovery, "notification.life.recovery.key", next);
}

void PushNotificationsManager::RemindOfAds() {
    const auto schedule = [this](PushNotificationType type, const char* id, const char* placement) {
        // No wait means that there is nothing to announce, so nothing is registered.
        if (const auto wait = adsWait(placement)) Register(type, id, App().clock.LocalNow() + *wait);
    };
    schedule(PushNotificationType::BankRoulette, "notification.bankRoulette.available.key",
             RewardedPlacements::RouletteBank);
    schedule(PushNotificationType::DailyAds, "notification.dailyAds.available.key",
             RewardedPlacements::RewardTaskButton);
}

void PushNotificationsManager::Register(PushNotificationType type, const std::string& id, DateTime fireDate,
                                        int showCount) {
    const auto* info = data->GetNotificationInfo(type);
    auto& languages = App().languages;
    // The text is picked anew at each registration, so that the same reminder can read differently
    // after the next absence.
    Register(id, languages.GetLocalizedText(info->titleLocalizationId),
             languages.GetLocalizedText(App().random.Pick(info->textLocalizationIds)), fireDate, showCount);
}

void PushNotificationsManager::RegisterTerms(const std::string& id, const std::string& titleTerm,
                                             const std::string& textTerm, DateTime fireDate, DateTime tooLate) {
    const auto *title = App().languages.Find(titleTerm), *text = App().languages.Find(textTerm);
    if (title && text) return Register(id, *title, *text, fireDate, 1, tooLate);
    Engine::Log::Error(Base::Format("Push key {0} have not translation for {1}", id, App().languages.Current()));
}

// --- dates of notifications

void PushNotificationsManager::Register(const std::string& id, const std::string& title, const std::string& text,
                                        DateTime fireDate, int notificationShowCount, DateTime tooLate) {
    const TimeSpan gap = TimeSpan::FromHours(constraints.MinHoursBetweenNotifications);
    // The limits are hours of the player's day, so a UTC date is converted first. The dates in the
    // list are local for the same reason.
    fireDate = VerifyDate(fireDate.ToLocal());
    // Doubles the distance to notifications that are too near. If this isn't enough, the service refuses the new one:
    // of two at the same time only the first is shown.
    for (const DateTime other : notificationDates)
        if (IsNear(fireDate, other, gap)) fireDate += fireDate - other;
    // The service's date serves only for this comparison; `fireDate` itself is passed on.
    // Returning before the date is stored keeps a dropped notification from taking up a time.
    if (notifications.VerifyDate(fireDate) >= tooLate.ToLocal()) return; // the loop may have moved it into the night
    notificationDates.push_back(fireDate);
    notifications.RegisterLocalNotification({id, title, text, fireDate, notificationShowCount, ""});
}

bool PushNotificationsManager::IsFree(DateTime time) const {
    const TimeSpan gap = TimeSpan::FromHours(constraints.MinHoursBetweenNotifications);
    return std::ranges::none_of(notificationDates, [&](DateTime other) { return IsNear(time, other, gap); });
}

/// Moves a date at night to the next morning.
DateTime PushNotificationsManager::VerifyDate(DateTime date) const {
    const int hour = HourOf(date), morning = constraints.MinNotificationHour;
    // Whole hours are added, so the minutes stay: with limits of 10 and 22, 08:20 becomes 10:20.
    // At 23:20 the last line adds 10 - 23 + 24 = 11 hours, which gives 10:20 on the next day.
    if (hour < morning) return FindEmptyDateTime(date + TimeSpan::FromHours(morning - hour));
    // A date by day is returned even if its time is taken, since Register() sees to the distance
    // afterwards.
    if (hour < constraints.MaxNotificationHour) return date;
    return FindEmptyDateTime(date + TimeSpan::FromHours(morning - hour + 24));
}

/// Returns the first free time on this day, or `date` if there is none.
DateTime PushNotificationsManager::FindEmptyDateTime(DateTime date) const {
    const TimeSpan gap = TimeSpan::FromHours(constraints.MinHoursBetweenNotifications);
    DateTime time = date;
    while (!IsFree(time)) {
        // At least a minute is added, so that a tiny gap doesn't lead to a huge number of steps.
        time += std::max(gap, TimeSpan::FromMinutes(1));
        // The hour alone isn't enough: a step past midnight gives a small hour again. With a gap
        // of two hours, 10:20 is followed by 12:20 and so on to 20:20; 22:20 is too late, so 10:20
        // is returned although it is taken.
        if (time.Date() != date.Date() || HourOf(time) >= constraints.MaxNotificationHour) return date;
    }
    return time;
}

} // namespace Dodi
