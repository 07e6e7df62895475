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
    auto all = storeManager.GetSubscriptions();
    std::erase_if(all, [date](auto& subscription) { return !subscription.IsActiveAt(date); });
    return all;
}

std::optional<SubscriptionInfo> SubscriptionUtilities::GetLastSubscription(const IStoreManager& storeManager) {
    const auto all = storeManager.GetSubscriptions();
    const auto last = std::ranges::max_element(all, {}, &SubscriptionInfo::PurchaseDate);
    return last == all.end() || last->PurchaseDate == DateTime() ? std::nullopt : std::optional(*last);
}

int SubscriptionRewardManager::Days(TimeSpan time) const { return static_cast<int>(time.Ticks() / day.Ticks()); }

std::optional<SubscriptionInfo> SubscriptionRewardManager::ActiveAt(DateTime time) const {
    const auto running = SubscriptionUtilities::GetSubscriptionsForDate(store, time);
    return running.empty() ? std::nullopt : std::optional(running.front());
}

int SubscriptionRewardManager::SubscriptionDaysForReward() const {
    const DateTime time = CheckedNow(), last = rewardedUntil;
    const auto current = ActiveAt(time);
    if (!current) return 0;
    if (last == DateTime()) { // never rewarded: counts from the last purchase
        const auto bought = SubscriptionUtilities::GetLastSubscription(store);
        return Days(time - bought.value_or(*current).PurchaseDate) + 1;
    }
    const auto first = ActiveAt(last);
    if (!first) return Days(time - current->PurchaseDate) + 1; // the player has subscribed again after a break
    if (first->ProductId == current->ProductId) return Days(time - last);
    // without the days between the two subscriptions
    return Days(first->ExpirationDate - last + (time - current->PurchaseDate));
}

void SubscriptionRewardManager::ClaimReward() {
    const DateTime time = CheckedNow();
    const auto current = ActiveAt(time);
    if (!current) return void(rewardedUntil = time);
    const DateTime last = ActiveAt(rewardedUntil) ? DateTime(rewardedUntil) : current->PurchaseDate;
    rewardedUntil = std::max(last + day * Days(time - last), current->PurchaseDate);
}

} // namespace Modules::General
