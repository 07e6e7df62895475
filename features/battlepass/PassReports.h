#pragma once

#include "engine/content/Json.h"

#include <initializer_list>
#include <span>
#include <string>

/// What statistics learn of passes, be it that of the month or that of a merge event.
namespace Dodi {

class BattlePassController;
class MainManager;
struct RewardInfo;

/// What has happened to a pass, with how far the player is in it.
void TellOfPass(MainManager& game, const BattlePassController& pass, const std::string& name,
                std::initializer_list<Engine::Json::Member> more = {});
/// The player has bought the golden half of it.
void TellOfPurchase(MainManager& game, const BattlePassController& pass, const char* fromScreen,
                    const std::string& offerId);
/// He has taken these.
void TellOfClaim(MainManager& game, const BattlePassController& pass, std::span<const RewardInfo> rewards);

} // namespace Dodi
