#pragma once

#include "merge/window/Widgets.h"
#include "widgets/OfferStrip.h"

namespace MergeGame {

/// Shows a price, or "..." while it is unknown: the store may need time or, without a network, never deliver it.
void ShowPrice(Engine::Text& text, const std::string& price);

/// Limited-time offer of energy and coins for real money. Part of the shop, of the energy popup, and of windows of its
/// own.
class SpecialOffer final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;

    /// Shows the host's offer, or hides this object if there is none. With `isOpening`, there is no animation.
    void Show(const MergeController& game, bool isOpening);
    void Show(int energy, int coins, int discount, const std::string& newPrice);
    void SetPrice(const std::string& price);
    void SetTimeLeft(Base::TimeSpan remaining);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> nameText, energyText, coinsText, discountText, priceText, timerText;
    Engine::Ref<Engine::Button> buyButton;
};

/// Offer of the golden pass, which brings more energy. Hidden if the player has the pass, or if the event has none.
class PassOffer final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;

    void Show(const IMergeHost& host, bool isOpening);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> eventName, extraCapEnergyText, bonusEnergyText, descriptionText, priceText;
    Engine::Ref<Engine::Button> buyButton;
};

/// Shows one of several offers at a time. They scroll back and forth by themselves, and dots show which one is visible.
class OfferPlates final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    int CountPlates() const;
    void ShowDots(int count, int current) const;
    void Slide(int count);

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> dots;
    Engine::Ref<Engine::Image> dot; // template
    Base::Color chosenColor{0.48f, 0.23f, 0.06f}, otherColor{0.85f, 0.7f, 0.5f};
    float delayBeforeSlideAds = 5, secondsToSlide = 5; // seconds
    Dodi::OfferSlide slide;
    int shownCount = 0, nextPlate = 1; // number of visible offers; index of the one to scroll to next
    bool isForward = true;
};

} // namespace MergeGame
