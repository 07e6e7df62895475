#pragma once

#include <span>
#include <string>

namespace Dodi {

class MainManager;
struct RewardInfo;

/// The player sees an offer: where, and for which product and how many coins.
void TellOfferIsDisplayed(const MainManager& game, const std::string& offerId, const std::string& productId,
                          std::span<const RewardInfo> rewards, const std::string& screen);

} // namespace Dodi
