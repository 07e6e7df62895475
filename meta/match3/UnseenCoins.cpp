#include "meta/match3/UnseenCoins.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "ui/shop/BankWindowController.h"

#include <algorithm>

namespace Dodi {

int UnseenCoins(const MainManager& game) {
    int coins = game.match3.LastRewardToPay.Coins() + game.bank.HiddenCoins();
    const bool isLookingAround = game.CurrentHome && game.CurrentHome->Entry().IsLookingAround();
    if (!isLookingAround) // features that had no turn show their coins on the next visit
        for (const auto* payer : game.features.GetActiveFeatures<ILevelCoinsPayer>()) coins += payer->UnseenCoins();
    return std::min(coins, game.currencies.GetHardCurrency()); // the player may have spent some already
}

} // namespace Dodi
