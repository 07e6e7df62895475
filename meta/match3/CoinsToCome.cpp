#include "meta/match3/CoinsToCome.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"

#include <algorithm>

namespace Dodi {

int CoinsToCome(const MainManager& game) {
    int coins = game.match3.LastRewardToPay.Coins();
    const bool isLookingAround = game.CurrentHome && game.CurrentHome->Entry().IsLookingAround();
    if (!isLookingAround) // else what had no turn this time comes with his next homecoming
        for (const auto* payer : game.features.GetActiveFeatures<IPayerInLevels>()) coins += payer->CoinsToCome();
    return std::min(coins, game.currencies.GetHardCurrency()); // some may be spent already
}

} // namespace Dodi
