#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// The store takes its time to tell prices, and without a network it never does.
void ShowPrice(Engine::Text& text, const std::string& price);

/// Energy and coins for real money, for a while: in the shop, where energy has run out, and in windows of their own.
class SpecialOffer final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;

    /// That of the host; hidden when there is none. With a movement where the player looks on.
    void Show(const MergeController& game, bool isOpening);
    void Show(int energy, int coins, int discount, const std::string& newPrice);
    void SetPrice(const std::string& price);
    void SetTimeLeft(Base::TimeSpan left);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> nameText, energyText, coinsText, discountText, priceText, timerText;
    Engine::Ref<Engine::Button> buyButton;
};

/// More energy with the golden pass; hidden for who has it.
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

/// Offers of which one is seen at a time. They slide on by themselves, there and back, and dots say which one it is.
class OfferPlates final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    int CountPlates() const;
    void ShowDots(int count, int chosen) const;
    void Slide(int count);

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> dots;
    Engine::Ref<Engine::Image> dot; // a template
    Base::Color chosenColor{0.48f, 0.23f, 0.06f}, otherColor{0.85f, 0.7f, 0.5f};
    float delayBeforeSlideAds = 5, left = 5; // seconds
    int shownPlates = 0, next = 1; // the plate that comes with the next slide
    bool isForward = true;
};

} // namespace MergeGame
