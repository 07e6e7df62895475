#include "features/films/BankRouletteFeature.h"

#include "app/shop/Shop.h"
#include "engine/app/Application.h"

namespace Dodi {

void BankRouletteFeatureController::OnRefreshMetaScreenContainers() {
    const bool isReady =
        Engine::App().web.IsOnline() && game.shop.ads.IsAdsFullyAvailable(RewardedPlacements::RouletteBank);
    button.Show(isReady ? EventButton::Look::Counting : EventButton::Look::Hidden);
}

} // namespace Dodi
