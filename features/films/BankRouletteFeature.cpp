/*
 * Asks for an available ad at every refresh and remembers no answer, so Update() can simply repeat
 * it.
 */
#include "features/films/BankRouletteFeature.h"

#include "app/shop/Shop.h"

namespace Dodi {

void BankRouletteFeatureController::OnRefreshMetaScreenContainers() {
    const bool isReady = game.shop.ads.IsAdsFullyAvailable(RewardedPlacements::RouletteBank);
    button.Show(isReady ? EventButton::Look::Counting : EventButton::Look::Hidden);
}

} // namespace Dodi
