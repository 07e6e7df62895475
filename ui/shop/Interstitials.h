#pragma once

#include "engine/time/Routine.h"

#include <string>

namespace Dodi {

class Currencies;
class Shop;
class UiManager;

/// Shows the ad between two screens, if one is due, and the rewards for it. The routine ends after that.
Engine::Routine ShowInterstitial(UiManager& ui, Shop& shop, Currencies& currencies, std::string placementId);

/// For a `game` that has all of these.
Engine::Routine ShowInterstitial(auto& game, std::string placementId) {
    return ShowInterstitial(game.ui, game.shop, game.currencies, std::move(placementId));
}

} // namespace Dodi
