#pragma once

#include "sdk/log/BuildInfo.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/store/Store.h"

namespace Modules::General {

/// Places in the game where the player can subscribe, for analytics.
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
    /// Returns the subscriptions that are active at `date`.
    static std::vector<SubscriptionInfo> GetSubscriptionsForDate(const IStoreManager& storeManager,
                                                                 Base::DateTime date);
    /// Returns the subscription that was bought last, even if it has expired.
    static std::optional<SubscriptionInfo> GetLastSubscription(const IStoreManager& storeManager);
};

/// Counts the days of a subscription that the player has not been rewarded for yet. The caller gives the rewards. In
/// debug builds a day lasts two minutes. Uses the server's time if it is known.
class SubscriptionRewardManager {
public:
    static constexpr auto DayOfThisBuild =
        BuildInfo::IsDebugBuild ? Base::TimeSpan::FromMinutes(2) : Base::TimeSpan::FromDays(1);

    explicit SubscriptionRewardManager(const IStoreManager& store, Base::TimeSpan day = DayOfThisBuild)
        : store(store), day(day) {}

    bool IsRewardPopupAvailable() const { return store.HasAnyActiveSubscription() && SubscriptionDaysForReward() >= 1; }
    /// Returns the number of days that were not rewarded yet. The first day counts at once.
    int SubscriptionDaysForReward() const;
    /// Marks these days as rewarded.
    void ClaimReward();

private:
    std::optional<SubscriptionInfo> ActiveAt(Base::DateTime time) const;
    int Days(Base::TimeSpan time) const;

    const IStoreManager& store;
    const Base::TimeSpan day;
    CustomPref<Base::DateTime> rewardedUntil{"subscription_reward_date"};
};

} // namespace Modules::General
