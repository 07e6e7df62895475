/*
 * Imitates a slow store: a purchase shows a cover, waits and then reports success, one at a time.
 */
#include "game/TestPurchaser.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "ui/frames/UiManager.h"

using Engine::App;

void TestPurchaser::TryBuy(const std::string&, const MergeGame::PurchasePendingData&, Result result) {
    // A second purchase during the wait fails at once.
    if (buying.IsRunning()) return void(result(false));
    buying.Start([result]() -> Engine::Routine {
        constexpr auto cover = "PurchaseActivityScreen";
        Dodi::UiManager& ui = *Dodi::UiManager::Instance();
        ui.Popups->Show(cover, Dodi::ShowingQueueType::OutOfQueue);
        co_await Engine::RealSeconds(3);
        ui.HideActiveFrame(cover);
        result(true);
    });
}

std::string TestPurchaser::TryGetPrice(const std::string&) const {
    const double now = App().clock.UnscaledNow();
    // If first asked at 12, the price stays empty until 17.
    if (!firstPriceRequest) firstPriceRequest = now;
    return now < *firstPriceRequest + 5 ? "" : "$99.99";
}
