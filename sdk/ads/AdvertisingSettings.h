#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "sdk/ads/AdService.h"
#include "sdk/ads/RewardedVideoRecords.h"

#include <optional>

namespace Modules::General {

// Configs of A/B tests. Placements without a config are like all others.

struct InGameAdvertisingAbTestData {
    std::map<AdModule, float> advertisingAvailabilityEventInfo{
        {AdModule::RewardedVideo, 10}, {AdModule::Interstitial, 15}, {AdModule::Banner, 5}}; // not used yet
    int minLevelForBannerShowing = 0, minLevelForInterstitialShowing = 0;           // ads are shown after these levels
    float delayBetweenInterstitials = 30, delayBetweenInactivityInterstitials = 60; // seconds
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

/// Which interstitials advertise other games of the developers. Counted from the start of the game: the one with the
/// number xPromoFirstInterstitialShowNumber, then every xPromoIntersititalPresentationOffset-th. There is a limit per
/// day.
struct CrossPromoAdvertisingAbTestData {
    int xPromoFirstInterstitialShowNumber = 0, xPromoIntersititalPresentationOffset = 0;
    int xPromoInterstitialMaxPerDay = 0;
    void Describe(Base::Fields& f);
};

/// Facts about the player on which ads depend. By default the services are asked; the game can replace these functions.
struct AdvertisingNecessaryInfo {
    std::function<bool()> IsSubscriptionActive, IsNoAdsActive, IsPersonalDataDeleted;
    std::function<int()> CurrentPlayerLevel; // -1 if unknown
    /// Raised when the functions above return new values.
    Base::Signal<> OnPurchasesListUpdate, OnPersonalDataDeletingDetect;
    Base::Signal<int /*level*/> OnPlayerLevelUpdate;

    /// `noAdsIdentifier` is the product of the store that removes all ads except rewarded videos.
    explicit AdvertisingNecessaryInfo(std::string noAdsIdentifier = {});
    /// Subscribes to changes. The object must not be moved afterwards.
    void Follow();

private:
    Base::Connections connections;
};

/// Registered by the game before the services start.
struct AdvertisingManagerSettings {
    std::vector<std::shared_ptr<AdService>> AdServices; // the first one with a loaded ad is used
    AdvertisingNecessaryInfo AdvertisingInfo;

    InGameAdvertisingAbTestData InGame;
    std::optional<InterstitialForGameStateAbTestData> ForGameState;
    std::optional<InterstitialForPlacementsAbTestData> ForPlacements;
    std::optional<CrossPromoAdvertisingAbTestData> CrossPromo;
    std::vector<RvPlacementAbTestData> RewardsSettings;

    std::vector<AdAvailabilityParameter> AdAvailabilityParameters; // replace built-in ones of the same name
    std::vector<AdPlacementModel> AdvertisingPlacements;
    bool ShouldSendMarketingOptimizationEvents = false;
};

} // namespace Modules::General
