#pragma once

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// Where the attribution service hears of it. Without an address nobody is told.
class CrossPromotionSettings final : public AssetSingleton<CrossPromotionSettings> {
public:
    std::string clickEndpoint, impressionEndpoint;
    void Describe(Base::Fields& f) override { FIELDS(f, clickEndpoint, impressionEndpoint); }
};

/// For games that show ads of each other: the attribution service learns who has seen one and who has touched it. This
/// game has none.
namespace CrossPromotion {

/// The campaign that has brought the player, as the service's conversion data say.
std::string GetCampaignName(const AnalyticsParameters& conversionData);

using Done = std::function<void(bool isTold)>;
/// Of the game with this id in its store. Parameters stand in the address as they are.
void TrackCrossPromoClick(const std::string& appId, const AnalyticsParameters& parameters, Done done = {});
void TrackCrossPromoImpression(const std::string& appId, const AnalyticsParameters& parameters, Done done = {});

} // namespace CrossPromotion

} // namespace Modules::General
