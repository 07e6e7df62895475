#pragma once

#include "sdk/ads/AdPlacements.h"
#include "sdk/analytics/AnalyticsService.h"

// Analytics events that all games have in common. Most of them contain the id of the current session.
namespace Modules::General::CommonEvents {

void Send(std::string name, AnalyticsParameters parameters = {});

// --- sessions

/// Begins a new session.
void SendSessionStart();
void SendSessionFinish(int seconds);
/// `minutes` is the total of all sessions.
void SendPlaytime(int minutes);

// --- ads

struct AdEvent {
    std::string serviceName, adModule; // such as "max" and "video"
    std::string adIdentifier, placement;
    int adCounter = 0;
    int delay = 0; // milliseconds since the request, or since the ad was loaded
    std::string status, errorDescription;
};

void SendAdRequest(const AdEvent& ad);
void SendAdRespond(const AdEvent& ad);
void SendAdShow(const AdEvent& ad);
void SendAdClick(const AdEvent& ad);
void SendAdExpire(const AdEvent& ad);
void SendAdAvailabilityCheck(const AdEvent& ad, bool isAvailable);

/// Reports the revenue of an ad in dollars; below 0 if it is unknown. `impressionJsonData` is the ad service's
/// description of the ad.
void SendImpressionData(const std::string& serviceName, const std::string& impressionJsonData,
                        const std::string& adIdentifier, float revenue);
/// Counts the shown ads, and reports some of these numbers.
void SendAdShowOptimizationEvent(AdModule adModule);

// --- levels and progress

enum class LevelResult { Complete, Fail, Exit, Reload, Skip };
ENUM_NAMES(LevelResult, Complete, Fail, Exit, Reload, Skip);
enum class UnlockType { Free, InApp, Ads, Progress, Roulette, DailyGift, Other };
ENUM_NAMES(UnlockType, Free, InApp, Ads, Progress, Roulette, DailyGift, Other);

void SendLevelStart(int levelNumber, const std::string& levelId = {}, const AnalyticsParameters& extraParameters = {});
void SendLevelFinish(int levelNumber, int seconds, LevelResult result, const std::string& levelId = {},
                     const AnalyticsParameters& extraParameters = {});
void SendSubLevelStart(int levelNumber, int subLevelNumber, const std::string& levelId = {});
void SendSubLevelFinish(int levelNumber, int subLevelNumber, int seconds, LevelResult result,
                        const std::string& levelId = {});
/// Sends the number of the level as the count, but only for some levels.
void SendMatchesCount(int levelNumber);

void SendUnlockContent(int levelNumber, UnlockType type, const std::string& category, const std::string& name);
void SendSkinUnlocking();
void SendMiniGameUnlock();
/// Count all currency that was ever earned or spent, and send an event when the total has passed a full thousand.
void SendEarnedSoftCurrency(int amount);
void SendSpentSoftCurrency(int amount);

} // namespace Modules::General::CommonEvents
