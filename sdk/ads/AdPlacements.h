#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"

#include <string>
#include <vector>

namespace Modules::General {

/// The kinds of ads; settings combine them.
enum class AdModule { None = 0, RewardedVideo = 1, Interstitial = 2, Banner = 4 };
ENUM_NAMES(AdModule, None, RewardedVideo, Interstitial, Banner);

/// How it went. Who leaves a rewarded video before its end has skipped it.
enum class AdActionResultType { Error, Success, Skip, NoInternet, NotAvailable };
ENUM_NAMES(AdActionResultType, Error, Success, Skip, NoInternet, NotAvailable);

/// A named condition under which ads of a kind may be shown. Those with smaller numbers are asked first.
struct AdAvailabilityParameter {
    AdModule ParameterModule = AdModule::None;
    std::string ParameterName;
    std::function<bool(const std::string& placement)> IsAvailable;
    int Priority = 0;
};

/// A place of the game where ads may be shown. It names its conditions, and another placement whose conditions it
/// takes, too.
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

/// The conditions that there are from the start.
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

/// Why there is no ad. Analysts read it behind `BlockedBy`, where the place itself would have allowed one.
namespace AdAvailabilityErrorType {

inline constexpr auto NoAdAvailable = "NoAdAvailable";
inline constexpr auto AdIsShowing = "AdIsShowing";
inline constexpr auto NoAdServiceAvailable = "NoAdServiceAvailable";
inline constexpr auto NoInternet = "NoInternet";
inline constexpr auto BlockedBy = "BlockedBy_";

} // namespace AdAvailabilityErrorType

} // namespace Modules::General
