#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "sdk/ads/AdService.h"
#include "sdk/ads/RewardedVideoRecords.h"

#include <optional>

namespace Modules::General {

// What A/B tests may set. A group that nobody sets has no placements of its own: they are like any other.

struct InGameAdvertisingAbTestData {
    std::map<AdModule, float> advertisingAvailabilityEventInfo{
        {AdModule::RewardedVideo, 10}, {AdModule::Interstitial, 15}, {AdModule::Banner, 5}}; // nobody asks yet
    int minLevelForBannerShowing = 0, minLevelForInterstitialShowing = 0;                    // the last ones without
    float delayBetweenInterstitials = 30, delayBetweenInactivityInterstitials = 60;          // seconds
    bool isNeedShowInactivityInterstitial = true;
    std::vector<std::string> maxWaterfallKeywords;
    void Describe(Base::Fields& f);
};

struct InterstitialForGameStateAbTestData {
    bool isNeedShowInterstitialBeforeResult = true, isNeedShowInterstitialAfterResult = false;
    bool isNeedShowInterstitialAfterBackground = true, isNeedShowInterstitialAfterSegment = true;
    bool isNeedShowInGameRestartInterstitial = false;
    void Describe(Base::Fields& f);
};

struct InterstitialForPlacementsAbTestData {
    bool isNeedShowSettingsOpenInterstitials = false, isNeedShowSettingsCloseInterstitials = false;
    bool isNeedShowGalleryOpenInterstitials = false, isNeedShowGalleryCloseInterstitials = false;
    bool isNeedShow9ChestInterstitial = true;
    void Describe(Base::Fields& f);
};

/// Which interstitials of a run are about other games: one of them first, then each so many.
struct CrossPromoAdvertisingAbTestData {
    int xPromoFirstInterstitialShowNumber = 0, xPromoIntersititalPresentationOffset = 0;
    int xPromoInterstitialMaxPerDay = 0;
    void Describe(Base::Fields& f);
};

/// What ads depend on. The game replaces what it knows better than the services.
struct AdvertisingNecessaryInfo {
    std::function<bool()> IsSubscriptionActive, IsNoAdsActive, IsPersonalDataDeleted;
    std::function<int()> CurrentPlayerLevel; // -1 while nobody knows
    /// When the answers are others now.
    Base::Signal<> OnPurchasesListUpdate, OnPersonalDataDeletingDetect;
    Base::Signal<int /*level*/> OnPlayerLevelUpdate;

    /// Asks the services. The item of the store is the one that ends all ads but films with a reward.
    explicit AdvertisingNecessaryInfo(std::string noAdsIdentifier = {});
    /// From now on it hears of changes from them, and stays where it is.
    void Follow();

private:
    Base::Connections services;
};

/// What a game registers before its services are started.
struct AdvertisingManagerSettings {
    std::vector<std::shared_ptr<AdService>> AdServices; // the first one that has an ad shows it
    AdvertisingNecessaryInfo AdvertisingInfo;

    InGameAdvertisingAbTestData InGame;
    std::optional<InterstitialForGameStateAbTestData> ForGameState;
    std::optional<InterstitialForPlacementsAbTestData> ForPlacements;
    std::optional<CrossPromoAdvertisingAbTestData> CrossPromo;
    std::vector<RvPlacementAbTestData> RewardsSettings;

    std::vector<AdAvailabilityParameter> AdAvailabilityParameters; // replace those of the same name
    std::vector<AdPlacementModel> AdvertisingPlacements;
    bool ShouldSendMarketingOptimizationEvents = false;
};

} // namespace Modules::General
