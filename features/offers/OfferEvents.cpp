#include "features/offers/OfferEvents.h"

#include "app/storage/CommonStorage.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

using Engine::Json;

void TellOfOffer(const MainManager& game, const std::string& event, const std::vector<Json::Member>& values) {
    const int level = game.progress.GetActiveBranchLevelNumber();
    const auto* common = Storage::Get<CommonStorage>();
    Json json = Json::Object({{"lvl_nm", level},
                              {"lvl_uid", game.match3.GetLevelUid(level)},
                              {"quest_id", common ? common->AnalyticsQuestId : ""}});
    for (auto& [name, value] : values) json.Set(name, value);
    game.analytics.SendEvent(event, json);
}

void TellOfferIsDisplayed(const MainManager& game, const std::string& offerId, const std::string& productId,
                          std::span<const RewardInfo> rewards, const std::string& screen) {
    const auto coins = std::ranges::find_if(
        rewards, [](const RewardInfo& reward) { return reward.Type == "Currency" && reward.Subtype == "Hard"; });
    TellOfOffer(game, "offer_displayed",
                {{"hard_value", coins == rewards.end() ? 0 : coins->Amount},
                 {"offer_type", offerId},
                 {"product_id", productId},
                 {"screen_id", screen}});
}

} // namespace Dodi
