/*
 * Builds the analytics event for a displayed offer on top of the common values and sends it at
 * once.
 */
#include "features/offers/OfferEvents.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

void ReportOfferDisplayed(const MainManager& game, const std::string& offerId, const std::string& productId,
                          std::span<const RewardInfo> rewards, const std::string& screen) {
    // The first hard currency reward counts: amounts of 50 and 20 report 50, and a pack without
    // coins reports 0.
    const auto coins = std::ranges::find_if(rewards, &RewardInfo::IsHardCurrency);
    Engine::Json json = game.analytics.CommonValues({.uid = false, .quest = false});
    json.Append("hard_value", coins == rewards.end() ? 0 : coins->Amount);
    json.Append("offer_type", offerId);
    json.Append("product_id", productId);
    json.Append("screen_id", screen);
    game.analytics.SendEvent("offer_displayed", json);
}

} // namespace Dodi
