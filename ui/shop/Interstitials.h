#pragma once

#include "engine/time/Routine.h"

#include <string>

namespace Dodi {

class Currencies;
class Shop;
class UiManager;

/// Shows the ad that comes between two screens, if it is time for one, and what the player gets for it. The routine
/// ends when all of that is over.
Engine::Routine ShowInterstitial(UiManager& ui, Shop& shop, Currencies& currencies, std::string placementId);

/// In a whole game.
Engine::Routine ShowInterstitial(auto& game, std::string placementId) {
    return ShowInterstitial(game.ui, game.shop, game.currencies, std::move(placementId));
}

} // namespace Dodi
