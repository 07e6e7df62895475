/*
 * Reads the campaign name from attribution data and reports clicks and impressions of cross
 * promotion ads. Both reports go through Track(), which differs only in the endpoint taken from
 * CrossPromotionSettings.
 */
#include "spare/sdk/analytics/CrossPromotion.h"

#include "sdk/http/HttpClient.h"

namespace Modules::General {

namespace CrossPromotion {

std::string GetCampaignName(const AnalyticsParameters& conversionData) {
    const auto valueOf = [&](const char* key) {
        const auto found = conversionData.find(key);
        return found == conversionData.end() ? "" : found->second;
    };
    // A missing status counts like an organic install. An empty campaign name also ends in the
    // default below.
    const std::string campaign = valueOf("af_status") == "Non-organic" ? valueOf("campaign") : "";
    return campaign.empty() ? "CommonxPromo" : campaign;
}

static void Track(const std::string& endpoint, const std::string& appId, const AnalyticsParameters& parameters,
                  Done done) {
    if (endpoint.empty()) {
        // Here the callback runs before Track() returns, so callers must be ready for an immediate
        // answer.
        if (done) done(false);
        return;
    }
    Http::HttpRequest request = Http::EngineHttpClient(endpoint).Get("/" + appId);
    for (const auto& [key, value] : parameters) request.SetParameter(key, value);
    // The callback is moved into the lambda because the answer arrives after this function has
    // returned. Only status 200 counts as reported; 204, for example, gives false.
    Http::SendAsync(request, [done = std::move(done)](const Engine::WebAnswer& answer) {
        if (done) done(answer.status == 200);
    });
}

void TrackCrossPromoClick(const std::string& appId, const AnalyticsParameters& parameters, Done done) {
    Track(CrossPromotionSettings::Instance().clickEndpoint, appId, parameters, std::move(done));
}

void TrackCrossPromoImpression(const std::string& appId, const AnalyticsParameters& parameters, Done done) {
    Track(CrossPromotionSettings::Instance().impressionEndpoint, appId, parameters, std::move(done));
}

} // namespace CrossPromotion
} // namespace Modules::General
