#pragma once

#include "base/Function.h"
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

/// Subscribers get a reward for each day of their subscription, however late they come for it. In a debug build a day
/// has two minutes.
class SubscriptionRewardManager {
public:
    static constexpr auto DayOfThisBuild =
        BuildInfo::IsDebugBuild ? Base::TimeSpan::FromMinutes(2) : Base::TimeSpan::FromDays(1);

    SubscriptionRewardManager(const IStoreManager& store, std::function<Base::DateTime()> now,
                              Base::TimeSpan day = DayOfThisBuild)
        : store(store), now(std::move(now)), day(day) {}

    bool IsRewardPopupAvailable() const { return store.HasAnyActiveSubscription() && SubscriptionDaysForReward() >= 1; }
    /// That were not rewarded yet. The first one counts at once.
    int SubscriptionDaysForReward() const;
    void ClaimReward();

private:
    std::optional<SubscriptionInfo> ActiveAt(Base::DateTime time) const;
    int Days(Base::TimeSpan time) const;

    const IStoreManager& store;
    const std::function<Base::DateTime()> now;
    const Base::TimeSpan day;
    CustomPref<Base::DateTime> rewardedUntil{"subscription_reward_date"};
};

} // namespace Modules::General
