/*
 * Counts the subscription days for which the player hasn't been rewarded yet, and moves the mark
 * `rewardedUntil` forward when the reward is claimed. Both steps compare the subscription active
 * now with the one active at the mark. The time comes from the server time service if there is
 * one, otherwise from the application's clock.
 */
#include "spare/sdk/store/SubscriptionReward.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/services/Services.h"
#include "sdk/time/CheckServerTimeService.h"

#include <algorithm>

namespace Modules::General {

using Base::DateTime;
using Base::TimeSpan;

static DateTime CheckedNow() {
    const auto* server = Services::GetService<CheckServerTimeService>();
    return server ? server->CheckedDate() : Engine::App().clock.UtcNow();
}

std::vector<SubscriptionInfo> SubscriptionUtilities::GetSubscriptionsForDate(const IStoreManager& storeManager,
                                                                             DateTime date) {
    auto subscriptions = storeManager.GetSubscriptions();
    std::erase_if(subscriptions, [date](auto& subscription) { return !subscription.IsActiveAt(date); });
    return subscriptions;
}

std::optional<SubscriptionInfo> SubscriptionUtilities::GetLastSubscription(const IStoreManager& storeManager) {
    const auto subscriptions = storeManager.GetSubscriptions();
    const auto last = std::ranges::max_element(subscriptions, {}, &SubscriptionInfo::PurchaseDate);
    // An empty list and a latest purchase without a date both give no result.
    return last == subscriptions.end() || last->PurchaseDate == DateTime() ? std::nullopt : std::optional(*last);
}

// Drops the started day: 2.9 days give 2.
int SubscriptionRewardManager::Days(TimeSpan time) const { return static_cast<int>(time.Ticks() / day.Ticks()); }

std::optional<SubscriptionInfo> SubscriptionRewardManager::ActiveAt(DateTime time) const {
    const auto active = SubscriptionUtilities::GetSubscriptionsForDate(store, time);
    return active.empty() ? std::nullopt : std::optional(active.front());
}

int SubscriptionRewardManager::SubscriptionDaysForReward() const {
    const DateTime time = CheckedNow(), lastReward = rewardedUntil;
    const auto current = ActiveAt(time);
    if (!current) return 0;
    if (lastReward == DateTime()) { // never rewarded: counts from the last purchase
        const auto lastBought = SubscriptionUtilities::GetLastSubscription(store);
        // The day of purchase counts too: 2.5 days after it, the result is 2 + 1 = 3.
        return Days(time - lastBought.value_or(*current).PurchaseDate) + 1;
    }
    const auto rewarded = ActiveAt(lastReward);
    if (!rewarded) return Days(time - current->PurchaseDate) + 1; // the player has subscribed again after a break
    // After a change of product, the rest of the old subscription is added: 3 days from mark to
    // expiration and 2 since the new purchase give 5.
    if (rewarded->ProductId == current->ProductId) return Days(time - lastReward);
    // without the days between the two subscriptions
    return Days(rewarded->ExpirationDate - lastReward + (time - current->PurchaseDate));
}

void SubscriptionRewardManager::ClaimReward() {
    const DateTime time = CheckedNow();
    const auto current = ActiveAt(time);
    if (!current) return void(rewardedUntil = time);
    const DateTime lastReward = ActiveAt(rewardedUntil) ? DateTime(rewardedUntil) : current->PurchaseDate;
    // Moves by whole days only, so a started day isn't lost: a mark 2.5 days old moves by 2 and
    // keeps 0.5. It never ends up before the current purchase.
    rewardedUntil = std::max(lastReward + day * Days(time - lastReward), current->PurchaseDate);
}

} // namespace Modules::General
