#include "ui/shop/PurchaseActivity.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "sdk/ads/AdvertisingManager.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

using Engine::App;

namespace {

constexpr auto Frame = "PurchaseActivityScreen";
constexpr double MaxWait = 60; // seconds
// After the player has returned, in seconds. An ad is over then, but the store may still have to confirm the payment.
constexpr double WaitForAd = 3, WaitForStore = 20;
const std::vector<std::string> Thanks{"vo_voice_victor_inapp_biscotti", "vo_voice_victor_inapp_eccelente",
                                      "vo_voice_victor_inapp_gelato", "vo_voice_victor_inapp_grazie"};

MessageType MessageFor(PurchaseResult result, PurchaseFailureReason reason) {
    using enum MessageType;
    if (result == PurchaseResult::Success) return PurchaseSuccess;
    if (result == PurchaseResult::NoInternet) return NoInternetConnection;
    if (result == PurchaseResult::Pending || reason == PurchaseFailureReason::ExistingPurchasePending)
        return PurchasePending;
    return reason == PurchaseFailureReason::UserCancelled ? PurchaseCanceled : PurchaseFailed;
}

} // namespace

void PurchaseActivityScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, appear);
}

void PurchaseActivityScreen::OnShow() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    group.SetAlpha(0);
    appearing = appear.Fade(group, 1);
    closeButton->Object().SetActive(false);
    closableAt = App().clock.UnscaledNow() + MaxWait;
    for (auto* signal : {&App().Resumed, &App().FocusGained})
        returnEvents += signal->Subscribe([this] { closableAt = App().clock.UnscaledNow() + WaitAfterReturn; });
}

void PurchaseActivityScreen::OnHide() {
    appearing.Complete();
    returnEvents.Clear();
}

void PurchaseActivityScreen::Update() { closeButton->Object().SetActive(App().clock.UnscaledNow() >= closableAt); }

std::function<void()> PurchaseActivityScreen::OnCloseRequestedByBackButton() {
    return [this] {
        if (closeButton->Object().IsActive()) OnAborted.Raise();
    };
}

PurchaseActivity::PurchaseActivity(UiManager& ui, Shop& shop) : ui(ui), shop(shop) {
    adEvents = shop.ads.OnShowing.Subscribe([this](bool isShowing, bool isMissed) {
        if (isShowing)
            Show(WaitForAd, true); // at once, because home may just be appearing below it
        else
            Hide();
        if (isMissed) MessageWindow::Open(MessageType::NoAdsAvailable);
    });
    ui.Popups->Prewarm(Frame, {}); // the first ad begins as the player comes home, and must be covered at once
}

void PurchaseActivity::Show(double waitAfterReturn, bool isAtOnce) {
    isCovering = true;
    const auto fill = [this, waitAfterReturn, isAtOnce](PurchaseActivityScreen* cover) {
        if (!isCovering) return ui.HideActiveFrame(Frame); // loaded too late
        if (!cover) return;
        cover->WaitAfterReturn = waitAfterReturn;
        if (isAtOnce) cover->AppearAtOnce();
        abortEvent = cover->OnAborted.Subscribe([this] {
            shop.purchases.StopWaiting();
            shop.ads.StopWaiting();
        });
    };
    ui.Popups->Show<PurchaseActivityScreen>(Frame, ShowingQueueType::OutOfQueue, fill);
}

void PurchaseActivity::Hide() {
    isCovering = false;
    ui.HideActiveFrame(Frame);
}

void PurchaseActivity::Buy(Purchase purchase) {
    if (running.IsRunning()) {
        for (const Done& callback : {purchase.onAnswered, purchase.onMessageClosed})
            if (callback) callback(PurchaseResult::Fail);
        return;
    }
    running.Start([this, purchase = std::move(purchase)] { return Run(purchase); });
}

Engine::Routine PurchaseActivity::Run(Purchase purchase) {
    // An ad must not cover the purchase when the player comes back from the page of the store or the bank.
    const auto lock = std::make_shared<const Modules::General::AdLock>(AdModule::Interstitial, "purchase");
    Show(WaitForStore);
    // Loads the message in advance, or the window below would be seen until it appears.
    (purchase.keepsWindow ? *ui.Popups : *ui.Windows).Prewarm("MessageWindow", {});
    co_await Engine::RealSeconds(purchase.wait);
    const auto response = co_await Engine::Ask<PurchaseResult, PurchaseFailureReason>(
        [&](auto done) { shop.purchases.PurchaseAction(purchase.item, done); });
    const auto [result, reason] = response.value_or(std::tuple(PurchaseResult::Fail, PurchaseFailureReason::Unknown));
    // The store may answer at the moment of the return, and the ad would follow in the next frame.
    keepingAdsAway.Start([lock]() -> Engine::Routine { co_await Engine::RealSeconds(1); });
    FailureReason = reason;
    Engine::Log::Message(Base::Format("BankOnPurchase {0} {1} {2}", result, reason, purchase.item.Id));
    Hide();
    if (result == PurchaseResult::Success || result == PurchaseResult::Pending)
        ui.SoundManager().Play(App().random.Pick(Thanks));
    if (purchase.onAnswered) purchase.onAnswered(result);
    const auto finish = [result, closed = purchase.onMessageClosed] {
        if (closed) closed(result);
    };
    if (result == PurchaseResult::Success && !purchase.showsSuccess) co_return finish();
    MessageWindow::Open(MessageFor(result, reason), finish, purchase.keepsWindow);
}

} // namespace Dodi
