#pragma once

#include "merge/window/Offers.h"

namespace MergeGame {

/// Ways to more energy: the frame "MergeEnergyPopup".
class EnergyPopup final : public MergePopup {
public:
    Base::Signal<> BankRequested, PlayRequested, PremiumRequested;
    /// The player has closed it, and has not bought anything.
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
    /// Seconds until a button can be pressed: whoever still taps the board has not meant it.
    float ButtonPlayM3Delay = 0.4f, ButtonPurchaseEnergyDelay = 0.4f, ButtonOfferDelay = 0.4f;
    float untilRefresh = 0, shownFor = 0;
    int closeCrossButtonShowingUpdatesDelay = 4; // frames, the first time
};

/// Energy and coins for real money, for those without energy: the frame "MergeOfferEnergy". The host shows its own
/// offer in "MergeOfferWindow".
class EnergyOfferPopup final : public MergePopup {
public:
    Base::Signal<> OnBuyPressed;

    SpecialOffer& Offer() const { return *offer; }
    /// Asked for until the store has told it.
    std::function<std::string()> Price;
    /// Asked for all the time; without it the window has no timer.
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
    Engine::Ref<Engine::SceneObject> panel; // leaps when it comes
    float appearAnimationSpeed = 0.7f, untilRefresh = 0;
};

} // namespace MergeGame
