#pragma once

#include "app/shop/PurchaseManager.h"
#include "features/merge/MergeEvent.h"

/// What the store sells for merge events. All of it is a reward, so that it is delivered whatever happens in between.
namespace Dodi {

constexpr const char* MergePurchaseReward = "MergePurchase";

ShopItem MergeProduct(const std::string& id, const MergeGame::PurchasePendingData& data);
/// The golden pass of an event.
ShopItem MergePremium(const EventConfig& config);
/// What a product brings of which no order is known. The event that runs is asked first.
std::optional<ShopItem> FindMergeProduct(const MergeFeatureConfig::ConfigData& config, const EventConfig* running,
                                         const std::string& id);

} // namespace Dodi
