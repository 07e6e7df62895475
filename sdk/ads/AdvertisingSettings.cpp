/*
 * Lists the fields of the ad configs, answers questions about the player through the services, and
 * finds the rewarded video offer of a level. The default answers look up their service at each
 * call, so they can be created before the services exist; until then they are false, or -1 for the
 * level. Follow() forwards purchases, data deletion and level changes to the signals of the same
 * object.
 */
#include "sdk/ads/AdvertisingSettings.h"

#include "sdk/player/StatisticsManager.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/Services.h"
#include "sdk/store/Store.h"

#include <stdexcept>

namespace Modules::General {

void InGameAdvertisingAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, advertisingAvailabilityEventInfo, minLevelForBannerShowing, minLevelForInterstitialShowing,
           delayBetweenInterstitials, delayBetweenInactivityInterstitials, isNeedShowInactivityInterstitial,
           maxWaterfallKeywords);
}

void InterstitialForGameStateAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, isNeedShowInterstitialBeforeResult, isNeedShowInterstitialAfterResult,
           isNeedShowInterstitialAfterBackground, isNeedShowInterstitialAfterSegment,
           isNeedShowInGameRestartInterstitial);
}

void InterstitialForPlacementsAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, isNeedShowSettingsOpenInterstitials, isNeedShowSettingsCloseInterstitials,
           isNeedShowGalleryOpenInterstitials, isNeedShowGalleryCloseInterstitials, isNeedShow9ChestInterstitial);
}

void CrossPromoAdvertisingAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, xPromoFirstInterstitialShowNumber, xPromoIntersititalPresentationOffset, xPromoInterstitialMaxPerDay);
}

AdvertisingNecessaryInfo::AdvertisingNecessaryInfo(std::string noAdsIdentifier)
    : IsSubscriptionActive([] {
          const auto* store = Services::StoreManager();
          return store && store->HasAnyActiveSubscription();
      }),
      IsNoAdsActive([id = std::move(noAdsIdentifier)] {
          const auto* store = Services::StoreManager();
          // An empty identifier means that no such product was given, so the store isn't asked
          // about it.
          return store && !id.empty() && store->IsStoreItemPurchased(id);
      }),
      IsPersonalDataDeleted([] {
          const auto* privacy = Services::PrivacyManager();
          return privacy && privacy->WasPersonalDataDeleted();
      }),
      CurrentPlayerLevel([] {
          const auto* statistics = Services::StatisticsManager();
          return statistics ? statistics->CurrentLevelNumber() : -1;
      }) {}

void AdvertisingNecessaryInfo::Follow() {
    // Drops the earlier subscriptions, or a second call would raise the signals twice per event.
    connections.Clear();
    connections += EventDispatcher::Subscribe<PurchasesListUpdated>([this](auto&) { OnPurchasesListUpdate.Raise(); });
    connections += EventDispatcher::Subscribe<PrivacyPersonalDataDeletingDetected>(
        [this](auto&) { OnPersonalDataDeletingDetect.Raise(); });
    // Listeners get the value of CurrentPlayerLevel() instead of the one in the event, because the
    // game may have replaced that function. Without the manager, level changes aren't forwarded
    // until a later Follow() finds it.
    if (auto* statistics = Services::StatisticsManager())
        connections += statistics->OnCurrentLevelChanged.Subscribe(
            [this](int) { OnPlayerLevelUpdate.Raise(CurrentPlayerLevel()); });
}

RewardedVideoPlacementSettings AbTestRvSettings::ForLevel(int level) const {
    // Checked before the cast, which would turn level 0 into a huge index.
    if (level <= 0) throw std::invalid_argument("The settings of rewarded videos begin with level 1");
    const auto index = static_cast<std::size_t>(level - 1), first = RewardedMain.size();
    if (index < first) return {RewardedMain[index], RewardValue};
    // With the default lists, level 5 has index 4 and takes loop entry (4 - 4) % 2 = 0, Rewarded;
    // level 6 takes entry 1, None. An empty loop needs its own case, as a remainder by 0 is
    // undefined.
    return {RewardedLoop.empty() ? None : RewardedLoop[(index - first) % RewardedLoop.size()], RewardValue};
}

} // namespace Modules::General
