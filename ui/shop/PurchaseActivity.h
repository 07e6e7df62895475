#pragma once

#include "app/shop/Shop.h"
#include "engine/text/Text.h"
#include "engine/time/OwnRoutine.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Dodi {

/// Covers the screen while the store or an ad is on its way. Nobody can leave, unless there is no answer for a minute,
/// or when he has been elsewhere and is back.
class PurchaseActivityScreen final : public BaseFrame {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester, Engine::CanvasGroup>;

    /// It gets dark as behind a window, unless this asks for all of it at once.
    void AppearAtOnce() { appearing.Complete(); }

    std::function<void()> OnCloseRequestedByBackButton() override;
    /// The player doesn't wait any longer.
    Base::Signal<> OnLeft;
    void Describe(Base::Fields& f) override;

protected:
    void OnShow() override;
    void OnHide() override;
    void Update() override;

private:
    TweenConfig appear{0.2f, "Linear"};
    Engine::Tween appearing;
    double end = 0; // of his patience
    Base::Connections returning;
};

/// Takes purchases and ads past the player's eyes: he sees that something happens, and learns how it came out.
class PurchaseActivity {
public:
    PurchaseActivity(UiManager& ui, Shop& shop);

    using Done = std::function<void(PurchaseResult)>;
    /// Why the last one has failed, if it has.
    PurchaseFailureReason FailureReason = PurchaseFailureReason::Unknown;
    struct Purchase {
        ShopItem item;
        Done answered = {};       // by the store
        Done messageClosed = {};  // the player has read how it came out, if he is told
        double wait = 3;          // seconds until the store is asked: he sees what he has touched
        bool tellsAll = true;     // else only that it has failed
        bool keepsWindow = false; // the message lies over the window from which he buys, and else takes its place
    };
    /// Always answers; another one during the first fails at once.
    void Buy(Purchase purchase);
    bool IsPurchaseInProgress() const { return running.IsRunning(); }

private:
    Engine::Routine Run(Purchase purchase);
    void Show(bool isAtOnce = false);
    void Hide();

    UiManager& ui;
    Shop& shop;
    bool isCovering = false;
    Engine::OwnRoutine running;
    Base::Connection ads, leaving;
};

} // namespace Dodi
