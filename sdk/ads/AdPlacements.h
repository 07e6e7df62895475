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

} // namespace Modules::General
