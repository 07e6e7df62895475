#pragma once

#include "engine/content/Json.h"

#include <initializer_list>
#include <span>
#include <string>

// Analytics events about passes: that of the month, and those of merge events.
namespace Dodi {

class BattlePassController;
class MainManager;
struct RewardInfo;

/// Sends an analytics event with the id and state of the pass, and `extraValues`.
void SendPassAnalytics(MainManager& game, const BattlePassController& pass, const std::string& name,
                       std::initializer_list<Engine::Json::Member> extraValues = {});
/// Reports the purchase of the golden pass.
void ReportPurchase(MainManager& game, const BattlePassController& pass, const char* fromScreen,
                    const std::string& offerId);
/// Reports rewards that the player has claimed.
void ReportClaim(MainManager& game, const BattlePassController& pass, std::span<const RewardInfo> rewards);

} // namespace Dodi
