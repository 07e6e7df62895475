#include "features/offers/PendingPurchases.h"

#include "app/shop/Shop.h"
#include "engine/content/Content.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>

namespace Dodi {

void PendingPurchasesConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("ShowPriority", ShowPriority);
}

PendingPurchasesController::PendingPurchasesController(MainManager& game, const PendingPurchasesConfig& config)
    : GameFeature("PendingPurchasesController", game, config) {
    delivering = game.shop.purchases.OnDelivering.Subscribe([this](const ShopItem& item, bool isLate) {
        const auto icons = Engine::App().content.Load<RewardIconsConfig>("Records/RewardIcons");
        const auto hasPicture = [&](const RewardInfo& reward) { return !icons || icons->Find(reward); };
        // What has none, as a golden pass, is shown by those to whom it belongs.
        if (isLate) std::ranges::copy_if(item.RewardInfos, std::back_inserter(arrived), hasPicture);
    });
}

/// What had no place before may have one now.
void PendingPurchasesController::Show(GameState, Engine::Completion<Shown> done) {
    game.shop.purchases.FinishPendingPurchases();
    if (arrived.empty()) return done(Shown::Nothing);
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    RewardsWindow::Open(game,
                        {.titleTerm = "pending.title",
                         .rewards = std::exchange(arrived, {}),
                         .chest = "features/dailyreward/ChestGold",
                         .window = "PendingPurchasesWindow"},
                        [answer] { (*answer)(Shown::Something); });
}

} // namespace Dodi
