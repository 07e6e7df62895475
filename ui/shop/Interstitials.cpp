/*
 * Shows an ad if one is available for the placement, applies its rewards after a success, and
 * waits until the rewards window has reported back.
 */
#include "ui/shop/Interstitials.h"

#include "app/shop/Shop.h"
#include "engine/time/Ask.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

Engine::Routine ShowInterstitial(UiManager& ui, Shop& shop, Currencies& currencies, std::string placementId) {
    if (!shop.ads.IsAdsFullyAvailable(placementId)) co_return;
    co_await Engine::Ask<>([&](auto done) {
        shop.ads.TryShowAds(placementId, [&, placementId, done](AdActionResultType result) {
            std::optional<std::vector<RewardInfo>> rewards;
            if (result == AdActionResultType::Success)
                rewards = shop.ads.TryApplyRewardsByPlacement(placementId, false);
            // Also opened with an empty list after a failure: `done` is only passed on here, and
            // the routine waits for it.
            RewardsWindow::Open(ui, currencies,
                                {.titleTerm = "rewards.title",
                                 .rewards = rewards.value_or(std::vector<RewardInfo>()),
                                 .window = "InterstitialRewardWindow"},
                                done);
        });
    });
}

} // namespace Dodi
