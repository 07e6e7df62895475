#pragma once

#include "sdk/ads/AdPlacements.h"
#include "sdk/analytics/AnalyticsService.h"

/// The events that games have in common. Most carry the id of the present session.
namespace Modules::General::CommonEvents {

void Send(std::string name, AnalyticsParameters parameters = {});

// --- sessions

/// Begins a new session.
void SendSessionStart();
void SendSessionFinish(int seconds);
/// Of all sessions.
void SendPlaytime(int minutes);

// --- ads

struct AdEvent {
    std::string serviceName, adModule; // "max" and "video"
    std::string adIdentifier, placement;
    int adCounter = 0;
    int delay = 0; // since the request, or since it was loaded
    std::string status, errorDescription;
};

void SendAdRequest(const AdEvent& ad);
void SendAdRespond(const AdEvent& ad);
void SendAdShow(const AdEvent& ad);
void SendAdClick(const AdEvent& ad);
void SendAdExpire(const AdEvent& ad);
void SendAdAvailabilityCheck(const AdEvent& ad, bool isAvailable);

/// What a shown ad has brought, in dollars; below 0 when that is not known. `impressionJsonData` is what the ad service
/// says about it.
void SendImpressionData(const std::string& serviceName, const std::string& impressionJsonData,
                        const std::string& adIdentifier, float revenue);
/// Counts the ads that were shown.
void SendAdShowOptimizationEvent(AdModule adModule);

// --- levels and what they bring

enum class LevelResult { Complete, Fail, Exit, Reload, Skip };
ENUM_NAMES(LevelResult, Complete, Fail, Exit, Reload, Skip);
enum class UnlockType { Free, InApp, Ads, Progress, Roulette, DailyGift, Other };
ENUM_NAMES(UnlockType, Free, InApp, Ads, Progress, Roulette, DailyGift, Other);

void SendLevelStart(int levelNumber, const std::string& levelId = {}, const AnalyticsParameters& more = {});
void SendLevelFinish(int levelNumber, int seconds, LevelResult result, const std::string& levelId = {},
                     const AnalyticsParameters& more = {});
void SendSubLevelStart(int levelNumber, int subLevelNumber, const std::string& levelId = {});
void SendSubLevelFinish(int levelNumber, int subLevelNumber, int seconds, LevelResult result,
                        const std::string& levelId = {});
/// Only for some levels.
void SendMatchesCount(int levelNumber);

void SendUnlockContent(int levelNumber, UnlockType type, const std::string& category, const std::string& name);
void SendSkinUnlocking();
void SendMiniGameUnlock();
/// One event for each full thousand of all that was ever earned, or spent.
void SendEarnedSoftCurrency(int amount);
void SendSpentSoftCurrency(int amount);

} // namespace Modules::General::CommonEvents
