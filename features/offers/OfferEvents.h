#pragma once

#include "engine/content/Json.h"

#include <span>

namespace Dodi {

class MainManager;
struct RewardInfo;

/// Tells statistics of an offer, with the level and the quest that the player is at.
void TellOfOffer(const MainManager& game, const std::string& event, const std::vector<Engine::Json::Member>& values);

/// That the player sees it: where, and for which product and how many coins.
void TellOfferIsDisplayed(const MainManager& game, const std::string& offerId, const std::string& productId,
                          std::span<const RewardInfo> rewards, const std::string& screen);

} // namespace Dodi
