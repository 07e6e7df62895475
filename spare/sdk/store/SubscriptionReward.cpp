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

int SubscriptionRewardManager::Days(TimeSpan time) const { return static_cast<int>(time.Ticks() / day.Ticks()); }

std::optional<SubscriptionInfo> SubscriptionRewardManager::ActiveAt(DateTime time) const {
    const auto all = store.GetSubscriptions();
    const auto found = std::ranges::find_if(all, [time](auto& subscription) { return subscription.IsActiveAt(time); });
    return found == all.end() ? std::nullopt : std::optional(*found);
}

int SubscriptionRewardManager::SubscriptionDaysForReward() const {
    const DateTime time = CheckedNow(), last = rewardedUntil;
    const auto current = ActiveAt(time);
    if (!current) return 0;
    if (last == DateTime()) { // he was never rewarded: the last one that he has bought begins
        const auto all = store.GetSubscriptions();
        const auto bought = std::ranges::max_element(all, {}, &SubscriptionInfo::PurchaseDate);
        return Days(time - bought->PurchaseDate) + 1;
    }
    const auto first = ActiveAt(last);
    if (!first) return Days(time - current->PurchaseDate) + 1; // he has come back
    if (first->ProductId == current->ProductId) return Days(time - last);
    return Days(first->ExpirationDate - last + (time - current->PurchaseDate)); // without what lay between them
}

void SubscriptionRewardManager::ClaimReward() {
    const DateTime time = CheckedNow();
    const auto current = ActiveAt(time);
    if (!current) return void(rewardedUntil = time);
    const DateTime last = ActiveAt(rewardedUntil) ? DateTime(rewardedUntil) : current->PurchaseDate;
    rewardedUntil = std::max(last + day * Days(time - last), current->PurchaseDate);
}

} // namespace Modules::General
