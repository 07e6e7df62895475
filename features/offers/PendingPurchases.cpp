#include "features/offers/PendingPurchases.h"

#include "ui/rewards/RewardsWindow.h"

#include <algorithm>

namespace Dodi {

void PendingPurchasesConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f("ShowPriority", ShowPriority, {.remote = "ShowPriority"});
}

PendingPurchasesController::PendingPurchasesController(MainManager& game, const PendingPurchasesConfig& config)
    : FeatureController("PendingPurchasesController", config), game(game), config(config) {
    delivering = game.shop.purchases.OnDelivering.Subscribe([this](const ShopItem& item, bool isLate) {
        if (isLate) std::ranges::copy(item.RewardInfos, std::back_inserter(arrived));
    });
}

/// What had no place before may have one now.
void PendingPurchasesController::Show(GameState, Engine::Completion<Shown> done) {
    game.shop.purchases.FinishPendingPurchases();
    if (arrived.empty()) return done(Shown::Nothing);
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    RewardsWindow::Open(game, {"pending.title", std::exchange(arrived, {}), "features/dailyreward/ChestGold"},
                        [answer] { (*answer)(Shown::Something); });
}

} // namespace Dodi
