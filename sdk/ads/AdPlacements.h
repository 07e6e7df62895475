#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"

#include <string>
#include <vector>

namespace Modules::General {

/// Kinds of ads, as flags that can be combined.
enum class AdModule { None = 0, RewardedVideo = 1, Interstitial = 2, Banner = 4 };
ENUM_NAMES(AdModule, None, RewardedVideo, Interstitial, Banner);

/// Result of an ad. Skip: the ad was closed before its end, or its network has reported no result.
enum class AdActionResultType { Error, Success, Skip, NoInternet, NotAvailable };
ENUM_NAMES(AdActionResultType, Error, Success, Skip, NoInternet, NotAvailable);

/// Named condition for showing ads of one kind. Conditions with a lower priority number are checked first.
struct AdAvailabilityParameter {
    AdModule ParameterModule = AdModule::None;
    std::string ParameterName;
    std::function<bool(const std::string& placement)> IsAvailable;
    int Priority = 0;
};

/// Placement: a moment of the game at which ads may be shown, with its conditions. It can inherit the conditions of
/// another placement (ExistedPlacementName).
struct AdPlacementModel {
    AdModule PlacementModule = AdModule::None;
    std::string PlacementName;
    std::string ExistedPlacementName;
    std::vector<std::string> AvailabilityParametersKeys;
    std::function<bool(const std::string& placement)> PlacementAvailabilityChecker;
};

namespace AdPlacementType {

inline constexpr auto GalleryOpen = "GalleryOpen";
inline constexpr auto GalleryClose = "GalleryClose";
inline constexpr auto SettingsOpen = "SettingsOpen";
inline constexpr auto SettingsClose = "SettingsClose";
inline constexpr auto Background = "Background";
inline constexpr auto Inactivity = "Inactivity";
inline constexpr auto BeforeResult = "BeforeResult";
inline constexpr auto AfterResult = "AfterResult";
inline constexpr auto InGameRestart = "InGameRestart";
inline constexpr auto NineChests = "9ChestInterstitial";
inline constexpr auto NextLevelSegment = "NextLevelSegment";
inline constexpr auto DefaultPlacement = "Default";
inline constexpr auto DefaultPlacementWithoutTimeAndMinLevelLimit = "Default_WithoutTimeAndMinLevelLimit";
inline constexpr auto DefaultCrossPromoPlacement = "DefaultCrossPromo";

} // namespace AdPlacementType

// Names of the built-in conditions.
namespace AdAvailabilityParameterType {

inline constexpr auto Default = "Default";
inline constexpr auto PersonalDataNotDeleted = "PersonalDataNotDeleted";
inline constexpr auto NoActiveSubscription = "NoActiveSubscription";
inline constexpr auto NoActiveNoAds = "NoActiveNoAds";
inline constexpr auto NoShowingSubscription = "NoShowingSubscription";
inline constexpr auto MinLevelForBannerShowing = "MinLevelForBannerShowing";
inline constexpr auto MinLevelForIntestitialShowing = "MinLevelForIntestitialShowing";
inline constexpr auto DelayBetweenInterstitials = "DelayBetweenInterstitials";
inline constexpr auto InactivityInterstitialAvailable = "InactivityInterstitialAvailable";
inline constexpr auto DelayBetweenInactivityInterstitials = "DelayBetweenInactivityInterstitials";
inline constexpr auto UpdateCrossPromoDailyData = "UpdateCrossPromoDailyData";
inline constexpr auto CrossPromoAbTestDataExist = "CrossPromoAbTestDataExist";
inline constexpr auto CrossPromoPresentationOffset = "CrossPromoPresentationOffset";
inline constexpr auto CrossPromoDailyLimit = "CrossPromoDailyLimit";
inline constexpr auto DefaultCrossPromoAvailability = "DefaultCrossPromoAvailability";
inline constexpr auto GalleryOpenInterstitialAvailable = "GalleryOpenInterstitialAvailable";
inline constexpr auto GalleryCloseInterstitialAvailable = "GalleryCloseInterstitialAvailable";
inline constexpr auto SettingsOpenInterstitialAvailable = "SettingsOpenInterstitialAvailable";
inline constexpr auto SettingsCloseInterstitialAvailable = "SettingsCloseInterstitialAvailable";
inline constexpr auto NineChestInterstitialAvailable = "NineChestInterstitialAvailable";
inline constexpr auto AfterBackgroundInterstitialAvailable = "AfterBackgroundInterstitialAvailable";
inline constexpr auto BeforeResultInterstitialAvailable = "BeforeResultInterstitialAvailable";
inline constexpr auto AfterResultInterstitialAvailable = "AfterResultInterstitialAvailable";
inline constexpr auto InGameRestartInterstitialAvailable = "InGameRestartInterstitialAvailable";
inline constexpr auto InterstitialBetweenLevelSegmentsAvailable = "InterstitialBetweenLevelSegmentsAvailable";

} // namespace AdAvailabilityParameterType

// Reasons for not showing an ad, in analytics events. `BlockedBy` comes before the reason if the conditions of the
// placement are met.
namespace AdAvailabilityErrorType {

inline constexpr auto NoAdAvailable = "NoAdAvailable";
inline constexpr auto AdIsShowing = "AdIsShowing";
inline constexpr auto NoAdServiceAvailable = "NoAdServiceAvailable";
inline constexpr auto NoInternet = "NoInternet";
inline constexpr auto BlockedBy = "BlockedBy_";

} // namespace AdAvailabilityErrorType

} // namespace Modules::General
