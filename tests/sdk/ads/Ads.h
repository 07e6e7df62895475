#pragma once

#include "sdk/ads/AdvertisingManager.h"
#include "sdk/ads/LocalAdNetwork.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "tests/TestApplication.h"

namespace Modules::General {

/// Fixture: advertising manager with a simulated network of ads, and a service that records its analytics. Add settings
/// first, then call Start().
struct Ads : testing::Test {
    TestApplication app;
    LocalAdNetwork* network = nullptr;
    std::shared_ptr<LocalAnalyticsService> analyticsService = std::make_shared<LocalAnalyticsService>("analysts");
    std::vector<AdActionResultType> results; // of RequestAd(), also those given when the game ends
    ServiceRoot root;
    AdvertisingManagerSettings settings;
    AnalyticsManagerSettings analytics{{analyticsService}};
    AdvertisingManager* ads = nullptr;
    int mutes = 0; // 1 while an ad mutes the game
    Base::Connection soundListener =
        EventDispatcher::Subscribe<ChangeSoundStateEvent>([this](auto& event) { mutes += event.IsMuted ? 1 : -1; });

    LocalAdNetwork& AddService(const AdServiceSettings& serviceSettings) {
        auto added = std::make_unique<LocalAdNetwork>(
            LocalAdNetwork::Settings{.LoadSeconds = 1, .FilmSeconds = 10, .CloseSeconds = 3});
        auto& result = *added;
        settings.AdServices.push_back(std::make_shared<AdService>(serviceSettings, std::move(added)));
        return result;
    }
    Ads() {
        app.RunFrame(0);
        network = &AddService({.SdkKey = "key", .InterstitialId = "inter", .RewardedId = "film"});
    }
    void Start() {
        bool isStarted = false;
        root.services.AddSingletonService<AnalyticsManagerSettings>(analytics);
        root.services.AddSingletonService<AdvertisingManagerSettings>(settings);
        root.queue.SetOnComplete([&] { isStarted = true; });
        root.queue.AddService<AnalyticsManager>()
            .AddService<StatisticsManager>()
            .AddService<AnalyticsProcessor>()
            .AddService<AdvertisingManager>()
            .Apply();
        app.RunUntil([&] { return isStarted; });
        ads = Services::AdvertisingManager();
        Services::StatisticsManager()->SetCurrentLevelNumber(5);
        Wait(1.5);
        analyticsService->events.clear();
    }
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.25) app.RunFrame(0.25);
    }
    void RequestAd(AdModule module, const char* placement = "shop") {
        ads->TryShowAdByModule(
            module, placement,
            AdvertisingManager::Done([this](auto result) { results.push_back(result); }, AdActionResultType::Error));
    }
    /// Returns and forgets the result of the last RequestAd(). Fails the test unless there is exactly one since the
    /// last call.
    AdActionResultType TakeResult() {
        if (results.size() != 1) ADD_FAILURE() << results.size() << " results instead of one";
        const auto result = results.empty() ? AdActionResultType::Error : results.back();
        results.clear();
        return result;
    }
    /// Returns a parameter of the latest analytics event with this name, or "nothing" if there is no such event.
    std::string SentParameter(const char* name, const char* parameter) {
        for (auto event = analyticsService->events.rbegin(); event != analyticsService->events.rend(); ++event)
            if (event->name == name) return event->parameters[parameter];
        return "nothing";
    }
};

} // namespace Modules::General
