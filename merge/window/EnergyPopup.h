#pragma once

#include "merge/window/Offers.h"

namespace MergeGame {

/// Window with ways to get more energy (frame "MergeEnergyPopup").
class EnergyPopup final : public MergePopup {
public:
    Base::Signal<> BankRequested, PlayRequested, PremiumRequested;
    /// Raised when the player has closed the window with its close button.
    Base::Signal<> Refused;

    void Show(MergeController& newGame);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;
    void Close() override;

private:
    void Refresh(bool isOpening);

    Engine::Ref<Engine::Text> amountText, priceText;
    Engine::Ref<Engine::Button> playButton, buyButton;
    Engine::Ref<SpecialOffer> specialOffer;
    Engine::Ref<PassOffer> passOffer;
    Engine::Ref<Engine::RectTransform> panel, plates;
    float height = 1500, heightWithoutOffers = 1240; // of the panel
    /// Seconds until the buttons react, so that quick taps on the board don't press them.
    float ButtonPlayM3Delay = 0.4f, ButtonPurchaseEnergyDelay = 0.4f, ButtonOfferDelay = 0.4f;
    float untilRefresh = 0, secondsShown = 0;
    int closeCrossButtonShowingUpdatesDelay = 4; // frames until it appears for the first time
};

/// Offer of energy and coins for real money, for players without energy (frame "MergeOfferEnergy"). The host uses it
/// for its own offer, too (frame "MergeOfferWindow").
class EnergyOfferPopup final : public MergePopup {
public:
    Base::Signal<> OnBuyPressed;

    SpecialOffer& Offer() const { return *offer; }
    /// Called twice a second, as the store may deliver the price late.
    std::function<std::string()> Price;
    /// Called in each frame. If not set, there is no timer.
    std::function<Base::TimeSpan()> TimeLeft;

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Close(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void Update() override;

private:
    Engine::Ref<SpecialOffer> offer;
    Engine::Ref<Engine::SceneObject> panel; // plays the animation when the window opens
    float appearAnimationSpeed = 0.7f, untilRefresh = 0;
};

} // namespace MergeGame
