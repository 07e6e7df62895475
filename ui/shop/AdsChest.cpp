#include "ui/shop/AdsChest.h"

#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/AdsChestPopup.h"

namespace Dodi {

AdsChest::AdsChest(UiManager& ui, Shop& shop, Currencies& currencies) : ui(ui), shop(shop), currencies(currencies) {
    events += shop.ads.OnChestFilled.Subscribe([this](int before, int now, int full) { Fill(before, now, full); });
    events += ui.Windows->OnFrameShowed.Subscribe([this](const std::string&) {
        AdsChestView* chest = InTasks();
        const int count = this->shop.ads.WatchedAdsForChestCount(), full = this->shop.ads.AdsForFullChest();
        if (!chest) return;
        chest->Object().SetActive(full > 0);
        if (full == 0) return;
        Follow(*chest);
        chest->SetData(count, count, full);
    });
}

/// Where the player sees the chest anyway, it fills there.
void AdsChest::Fill(int before, int now, int full) {
    if (AdsChestView* chest = InTasks()) {
        chest->SetData(before, now, full);
        return;
    }
    const auto fill = [=, this](AdsChestPopup* popup) {
        if (!popup) return;
        const bool isOpened = shop.ads.WatchedAdsForChestCount() < now;
        if (isOpened || InTasks()) return ui.HideActiveFrame(*popup); // meanwhile
        Follow(popup->Chest());
        clicks += popup->Chest().OnClaimPressed.Subscribe([this, popup] { ui.HideActiveFrame(*popup); });
        popup->ShowAdsChest(before, now, full);
    };
    ui.Popups->Show<AdsChestPopup>("AdsChestPopup", ShowingQueueType::EndOfQueue, fill, [this] { OnSeen.Raise(); });
}

AdsChestView* AdsChest::InTasks() const {
    const BaseFrame* tasks = ui.FindActiveFrame("TasksWindow");
    return tasks ? tasks->Object().GetBelow<AdsChestView>(Engine::Inactive::Too) : nullptr;
}

void AdsChest::Follow(AdsChestView& chest) {
    clicks.Clear();
    clicks += chest.OnClaimPressed.Subscribe([this, &chest] {
        Open(chest.ChestPlace());
        AdsChestView* const shown = InTasks();
        const int full = shop.ads.AdsForFullChest(); // none for who has paid since then
        if (shown && full > 0) shown->SetData(0, 0, full);
        if (shown) shown->Object().SetActive(full > 0);
    });
    clicks += chest.OnInfoPressed.Subscribe([this] {
        const auto fill = [this](BaseFrame* frame) {
            if (auto* window = dynamic_cast<AdsChestInfoWindow*>(frame))
                window->SetProgress(shop.ads.WatchedAdsForChestCount(), shop.ads.AdsForFullChest());
        };
        ui.Windows->Show("AdsChestInfoWindow", ShowingQueueType::OutOfQueue, fill, [this] {
            if (!InTasks()) OnTasksWanted.Raise(); // there the player can watch more
        });
    });
}

void AdsChest::Open(std::optional<Base::Vector3> from) {
    const int full = shop.ads.AdsForFullChest();
    if (full == 0 || shop.ads.WatchedAdsForChestCount() < full) return; // a window still shows how full it was
    shop.ads.ClaimChestPlacement();
    auto rewards = shop.ads.TryApplyRewardsByPlacement(RewardedPlacements::GeneralChestForWatchingAds, false);
    RewardsWindow::Open(ui, currencies,
                        {.titleTerm = "rewards.title",
                         .rewards = rewards.value_or(std::vector<RewardInfo>()),
                         .chest = "GoldChest",
                         .from = from,
                         .window = "AdsRewardWindow"});
}

} // namespace Dodi
