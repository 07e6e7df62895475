#include "ui/shop/Interstitials.h"

#include "app/shop/Shop.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

Engine::Routine ShowInterstitial(UiManager& ui, Shop& shop, Currencies& currencies, std::string placementId) {
    if (!shop.ads.IsAdsFullyAvailable(placementId)) co_return;
    const auto isOver = std::make_shared<bool>(false);
    shop.ads.TryShowAds(placementId, [&, placementId, isOver](AdActionResultType result) {
        std::optional<std::vector<RewardInfo>> rewards;
        if (result == AdActionResultType::Success) rewards = shop.ads.TryApplyRewardsByPlacement(placementId, false);
        RewardsWindow::Open(ui, currencies, {"rewards.title", rewards.value_or(std::vector<RewardInfo>())},
                            [isOver] { *isOver = true; });
    });
    co_await Engine::Until([isOver] { return *isOver; });
}

} // namespace Dodi
