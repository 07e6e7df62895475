#include "features/offers/PendingPurchases.h"

#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "engine/content/Content.h"
#include "engine/time/Clock.h"
#include "meta/home/Home.h"
#include "ui/rewards/RewardView.h"

#include <algorithm>

namespace Dodi {

void PendingPurchasesConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ShowPriority);
}

PendingPurchasesController::PendingPurchasesController(MainManager& game, const PendingPurchasesConfig& config)
    : GameFeature("PendingPurchasesController", game, config) {
    game.shop.purchases.MayDeliverQuietly = [this] { return !IsNeedToBeActive() || IsSettledAtHome(this->game); };
}

PendingPurchasesController::~PendingPurchasesController() { game.shop.purchases.MayDeliverQuietly = {}; }

void PendingPurchasesController::Update() {
    const double now = Engine::App().clock.UnscaledNow();
    if (now < nextCheck || !IsSettledAtHome(game)) return;
    nextCheck = now + 1;
    game.shop.purchases.FinishPendingPurchases();
}

/// Delivers all waiting purchases, and presents them.
void PendingPurchasesController::Show(GameState, Engine::Completion<Shown> done) {
    std::vector<PaidRewards> arrived; // one entry for each purchase
    {
        const auto delivering = game.shop.purchases.OnDelivering.Subscribe([&](const ShopItem& item, bool isLate) {
            if (PaidRewards window = WindowFor(item); isLate && !window.rewards.empty())
                arrived.push_back(std::move(window));
        });
        game.shop.purchases.FinishPendingPurchases(true);
    }
    if (arrived.empty()) return done(Shown::Nothing);
    // Each purchase has a window of its own. All are queued at once, so that the counters wait for the coins of all.
    while (!arrived.empty()) {
        PaidRewards next = std::move(arrived.back());
        arrived.pop_back();
        const bool isLast = arrived.empty();
        RewardsWindow::Open(game, std::move(next), [done, isLast] {
            if (isLast) done(Shown::Something);
        });
    }
}

PaidRewards PendingPurchasesController::WindowFor(const ShopItem& item) const {
    PaidRewards window{.titleTerm = "pending.title",
                       .rewards = item.RewardInfos,
                       .chest = "features/dailyreward/ChestGold",
                       .window = "PendingPurchasesWindow"};
    game.features.ForeachActiveFeatures<ILatePurchaseWindow>([&](const ILatePurchaseWindow& seller) {
        if (auto sellerWindow = seller.WindowFor(item)) window = *std::move(sellerWindow);
    });
    const auto icons = Engine::App().content.Load<RewardIconsConfig>("Records/RewardIcons");
    // Rewards without an icon, such as a golden pass, are presented by the features that they belong to.
    std::erase_if(window.rewards, [&](const RewardInfo& reward) { return icons && !icons->Find(reward); });
    return window;
}

} // namespace Dodi
