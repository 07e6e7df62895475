#include "features/merge/MergeProducts.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/rules/MainConfig.h"

#include <algorithm>

namespace Dodi {

ShopItem MergeProduct(const std::string& id, const MergeGame::PurchasePendingData& data) {
    return {id, {{MergePurchaseReward, id, 1, Engine::ToJson(data).ToText()}}, "merge_" + id};
}

ShopItem MergePremium(const EventConfig& config) {
    const BattlePassEventConfig& pass = config.BattlePass;
    ShopItem item{pass.InAppId, pass.PackForBuyers().RewardInfos, "merge_" + config.Id};
    item.RewardInfos.insert(item.RewardInfos.begin(), {MergeFeatureController::PremiumReward, "Premium", 1});
    return item;
}

/// For who has no energy left.
static MergeGame::OutOfEnergyOfferConfig EnergyOfferOf(const EventConfig& config) {
    if (config.OutOfEnergyOffer) return *config.OutOfEnergyOffer;
    const auto main = Engine::App().content.Load<MergeGame::MainConfig>(
        config.MergeMainConfig.empty() ? "merge/MainConfig" : config.MergeMainConfig);
    return main && main->Bank ? main->Bank->OutOfEnergyOffer : MergeGame::OutOfEnergyOfferConfig();
}

static std::optional<ShopItem> FindProduct(const EventConfig& config, const std::string& id) {
    if (config.BattlePass.InAppId == id) return MergePremium(config);
    if (const auto offer = config.Offer.Find(id))
        return MergeProduct(id, {.IsMergeOffer = true, .Id = id, .GroupId = "", .Bundle = {}, .Offer = offer});
    for (const auto& offer : EnergyOfferOf(config).segments)
        if (offer.storeId == id) return MergeProduct(id, {.Id = id, .GroupId = "", .EnergyOffer = offer});
    return {};
}

std::optional<ShopItem> FindMergeProduct(const MergeFeatureConfig::ConfigData& config, const EventConfig* running,
                                         const std::string& id) {
    for (const auto& offers : config.Bank.BigBundleOffers)
        for (const auto& bundle : offers.offers)
            if (bundle.id == id)
                return MergeProduct(id, {.IsBigBundle = true, .Id = id, .GroupId = id, .Bundle = bundle});
    if (running)
        if (auto item = FindProduct(*running, id)) return item;
    for (const EventConfig& one : config.EventsConfigs)
        if (auto item = FindProduct(one, id)) return item;
    return {};
}

} // namespace Dodi
