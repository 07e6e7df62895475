/*
 * Links the number of watched ads to what the player sees: a popup with the progress, a window
 * that explains the chest, and the rewards once it is opened. Each report from the ads starts a
 * routine that waits until the tasks window is gone and then queues the popup. Presses in the
 * popup lead back to Explain() and Open(), which ask `shop.ads` for the current numbers instead of
 * relying on those shown.
 */
#include "ui/shop/AdsChest.h"

#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/AdsChestPopup.h"

namespace Dodi {

// Names the window both for prewarming and for opening, so the two always match.
static constexpr const char* RewardWindow = "AdsRewardWindow";

AdsChest::AdsChest(UiManager& ui, Shop& shop, Currencies& currencies) : ui(ui), shop(shop), currencies(currencies) {
    events += shop.ads.OnChestFilled.Subscribe(
        [this](int countBefore, int count, int fullCount) { ShowProgress(countBefore, count, fullCount); });
}

void AdsChest::ShowProgress(int countBefore, int count, int fullCount) {
    // Runs when the queue reaches the popup, which can be long after the ad. Hence the numbers
    // captured here are compared with the current ones first.
    const auto fill = [=, this](AdsChestPopup* popup) {
        if (!popup) return;
        // The chest was opened in the meantime.
        if (shop.ads.WatchedAdsForChestCount() < count) return ui.HideActiveFrame(*popup);
        // The handlers of an earlier showing are dropped, since a press would otherwise run them
        // as well.
        clicks.Clear();
        clicks += popup->Chest().OnInfoPressed.Subscribe([this] { Explain(); });
        clicks += popup->Chest().OnClaimPressed.Subscribe([this, popup] {
            // The place of the chest is read while the popup is still shown, so that the rewards
            // window can start from there.
            Open(popup->Chest().ChestPlace());
            ui.HideActiveFrame(*popup);
        });
        popup->ShowAdsChest(countBefore, count, fullCount, IsAtHome);
    };
    showing.Start([=, this]() -> Engine::Routine {
        co_await Engine::Until([this] { return !ui.FindActiveFrame("TasksWindow"); });
        ui.Popups->Show<AdsChestPopup>("AdsChestPopup", ShowingQueueType::EndOfQueue, fill);
        if (count >= fullCount) ui.Popups->Prewarm(RewardWindow, {}); // a chest that is opened must stay visible
    });
}

/// When the player closes the explanation, the tasks window opens, where they can watch more ads.
void AdsChest::Explain() {
    const auto fill = [this](BaseFrame* frame) {
        if (auto* window = dynamic_cast<AdsChestInfoWindow*>(frame))
            window->SetProgress(shop.ads.WatchedAdsForChestCount(), shop.ads.AdsForFullChest());
    };
    ui.Windows->Show("AdsChestInfoWindow", ShowingQueueType::OutOfQueue, fill, [this] {
        if (!ui.FindActiveFrame("TasksWindow")) OnTasksWanted.Raise();
    });
}

void AdsChest::Open(std::optional<Base::Vector3> from) {
    if (!shop.ads.IsChestFull()) return; // the window with the button that was pressed may have old numbers
    shop.ads.ClaimChestPlacement();
    auto rewards = shop.ads.TryApplyRewardsByPlacement(RewardedPlacements::GeneralChestForWatchingAds, false);
    // If no rewards come back, the list is empty and the window has nothing to show.
    RewardsWindow::Open(ui, currencies,
                        {.titleTerm = "rewards.title",
                         .rewards = rewards.value_or(std::vector<RewardInfo>()),
                         .chest = "GoldChest",
                         .from = from,
                         .window = RewardWindow});
}

} // namespace Dodi
