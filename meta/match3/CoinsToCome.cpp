#include "meta/match3/CoinsToCome.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "meta/MainManager.h"
#include "meta/match3/DodiMetaGame.h"

#include <algorithm>

namespace Dodi {

int CoinsToCome(const MainManager& game) {
    int coins = game.match3.LastRewardToPay.Coins();
    for (const auto* payer : game.features.GetActiveFeatures<IPayerInLevels>()) coins += payer->CoinsToCome();
    return std::min(coins, game.currencies.GetHardCurrency()); // some may be spent already
}

} // namespace Dodi
