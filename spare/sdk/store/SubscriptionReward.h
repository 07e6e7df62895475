#pragma once

#include "sdk/log/BuildInfo.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/store/Store.h"

namespace Modules::General {

/// From where the player subscribes, for statistics.
struct SubscriptionPurchasePlacement {
    static constexpr const char *ApplicationStart = "application_first_launch",
                                *ApplicationEnteredBackground = "application_entered_background",
                                *ApplicationSettings = "application_settings",
                                *ApplicationMainMenu = "application_main_menu",
                                *ConditionalPurposeAfterLevel = "conditional_purpose_after_level",
                                *ConditionalPurposeDaily = "conditional_purpose_daily",
                                *Default = "no_placement_specified";
};

struct SubscriptionUtilities {
    /// Those that ran then.
    static std::vector<SubscriptionInfo> GetSubscriptionsForDate(const IStoreManager& storeManager,
                                                                 Base::DateTime date);
    /// That he has bought last, also when it has ended.
    static std::optional<SubscriptionInfo> GetLastSubscription(const IStoreManager& storeManager);
};

/// Subscribers get a reward for each day of their subscription, however late they come for it. In a debug build a day
/// has two minutes. Where the server's time is known, it is that which counts.
class SubscriptionRewardManager {
public:
    static constexpr auto DayOfThisBuild =
        BuildInfo::IsDebugBuild ? Base::TimeSpan::FromMinutes(2) : Base::TimeSpan::FromDays(1);

    explicit SubscriptionRewardManager(const IStoreManager& store, Base::TimeSpan day = DayOfThisBuild)
        : store(store), day(day) {}

    bool IsRewardPopupAvailable() const { return store.HasAnyActiveSubscription() && SubscriptionDaysForReward() >= 1; }
    /// That were not rewarded yet. The first one counts at once.
    int SubscriptionDaysForReward() const;
    void ClaimReward();

private:
    std::optional<SubscriptionInfo> ActiveAt(Base::DateTime time) const;
    int Days(Base::TimeSpan time) const;

    const IStoreManager& store;
    const Base::TimeSpan day;
    CustomPref<Base::DateTime> rewardedUntil{"subscription_reward_date"};
};

} // namespace Modules::General
