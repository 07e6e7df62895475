#pragma once

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// Addresses of the attribution service. Nothing is sent to an empty one.
class CrossPromotionSettings final : public AssetSingleton<CrossPromotionSettings> {
public:
    std::string clickEndpoint, impressionEndpoint;
    void Describe(Base::Fields& f) override { FIELDS(f, clickEndpoint, impressionEndpoint); }
};

// Reports to an attribution service which players have seen or clicked an ad for another game of the same company. The
// game has no such ads.
namespace CrossPromotion {

/// Returns the name of the campaign that brought the player, according to the service's conversion data, or
/// "CommonxPromo" if there was none.
std::string GetCampaignName(const AnalyticsParameters& conversionData);

using Done = std::function<void(bool isReported)>;
/// `appId` is the store id of the advertised game. Parameters are added to the address without escaping.
void TrackCrossPromoClick(const std::string& appId, const AnalyticsParameters& parameters, Done done = {});
void TrackCrossPromoImpression(const std::string& appId, const AnalyticsParameters& parameters, Done done = {});

} // namespace CrossPromotion

} // namespace Modules::General
