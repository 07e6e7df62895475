#pragma once

#include "app/shop/Shop.h"
#include "engine/text/Text.h"
#include "engine/time/OwnRoutine.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Dodi {

/// Covers the screen while the game waits for the store or an ad. The player can only leave if there is no answer for a
/// minute, or some time after they have returned from another application.
class PurchaseActivityScreen final : public BaseFrame {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester, Engine::CanvasGroup>;

    /// Seconds until the player can leave after they have returned.
    double WaitAfterReturn = 3;

    /// Ends the fade in at once.
    void AppearAtOnce() { appearing.Complete(); }

    std::function<void()> OnCloseRequestedByBackButton() override;
    /// Raised when the player doesn't want to wait any longer.
    Base::Signal<> OnAborted;
    void Describe(Base::Fields& f) override;

protected:
    void OnShow() override;
    void OnHide() override;
    void Update() override;

private:
    TweenConfig appear{0.2f, "Linear"};
    Engine::Tween appearing;
    double closableAt = 0; // time from which the player can leave
    Base::Connections returnEvents;
};

/// Covers the screen during purchases and ads, and tells the player the result.
class PurchaseActivity {
public:
    PurchaseActivity(UiManager& ui, Shop& shop);

    using Done = std::function<void(PurchaseResult)>;
    /// Why the last purchase has failed, if it has.
    PurchaseFailureReason FailureReason = PurchaseFailureReason::Unknown;
    struct Purchase {
        ShopItem item;
        Done onAnswered = {};      // called when the store has answered
        Done onMessageClosed = {}; // called when the message is closed, or if there is none
        double wait = 3;           // seconds until the store is asked
        bool showsSuccess = true;  // a message after a success; all other results always have one
        bool keepsWindow = false;  // the message appears above the window; otherwise in its place
    };
    /// The callbacks are always called. Fails at once during another purchase.
    void Buy(Purchase purchase);
    bool IsPurchaseInProgress() const { return running.IsRunning(); }

private:
    Engine::Routine Run(Purchase purchase);
    void Show(double waitAfterReturn, bool isAtOnce = false);
    void Hide();

    UiManager& ui;
    Shop& shop;
    bool isCovering = false;
    Engine::OwnRoutine running, keepingAdsAway;
    Base::Connection adEvents, abortEvent;
};

} // namespace Dodi
