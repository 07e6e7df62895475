#pragma once

#include <span>
#include <string>

namespace Dodi {

class MainManager;
struct RewardInfo;

/// Reports to analytics that the player sees an offer: on which screen, and with which product and how many coins.
void ReportOfferDisplayed(const MainManager& game, const std::string& offerId, const std::string& productId,
                          std::span<const RewardInfo> rewards, const std::string& screen);

} // namespace Dodi
