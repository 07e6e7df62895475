#pragma once

#include "merge/window/ShopPopup.h"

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
    void Refresh();

    Engine::Ref<CurrencyBar> coinsBar;
    Engine::Ref<Engine::Text> amountText, priceText;
    Engine::Ref<Engine::Button> playButton, buyButton;
    Engine::Ref<SpecialOffer> specialOffer;
    Engine::Ref<PassOffer> passOffer;
    float untilRefresh = 0, shownFor = 0;
};

/// Energy and coins for real money, for those without energy: the frame "MergeOfferEnergy". The host shows its own
/// offer in "MergeOfferWindow".
class EnergyOfferPopup final : public MergePopup {
public:
    Base::Signal<> OnBuyPressed;

    SpecialOffer& Offer() const { return *offer; }
    /// Asked for all the time; without it the window has no timer.
    std::function<Base::TimeSpan()> TimeLeft;

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    Engine::Ref<SpecialOffer> offer;
};

} // namespace MergeGame
