#pragma once

#include "merge/window/Offers.h"

namespace MergeGame {

/// Items and energy for real money.
class BigBundle final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;
    Base::Signal<const KnownObjectInfo&> InfoPressed;

    void Show(const MainConfig& config, const BigBankBundle& bundle);
    void SetPrice(const std::string& price);
    /// Until another one takes its place; 0 says nothing.
    void SetTimeLeft(double seconds);
    void PopUp(float delay);
    void Leave(const std::string& id);
    /// Its items tell of themselves.
    void AllowInfo(bool isAllowed) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Still without a picture. Null when there is none of it.
    Engine::SceneObject* Add(int count);

    Engine::Ref<Engine::Text> nameText, priceText, timerText;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<Engine::SceneObject> itemsRoot, itemTemplate;
    std::shared_ptr<Engine::Sprite> energyPicture;
    Base::Connections clicks;
};

/// One item for coins.
class SmallBundle final : public Engine::Component {
public:
    Base::Signal<> BuyPressed, InfoPressed;

    void Show(const MergeController& game, const SmallBankBundle& bundle);
    void PopUp(float delay);
    void PlayActivation();
    void AllowInfo(bool isAllowed) const { infoButton->SetEnabled(isAllowed); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> inTarget, outOfStock; // a quest wants it
    Engine::Ref<Engine::Text> remainingText, outOfStockText, priceText;
    Engine::Ref<Engine::Button> buyButton, infoButton;
};

/// Where items for the board are sold: the frame "MergeShopPopup".
class ShopPopup final : public MergePopup {
public:
    Base::Signal<> BankRequested, PremiumRequested;
    Base::Signal<const KnownObjectInfo&> InfoRequested;

    void Show(MergeController& newGame);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;
    void Update() override;
    /// For good: the bank only covers it.
    void Close() override;

private:
    void Refresh(bool isOpening);
    void FitPanel();
    /// Some events have a plate of their own for the golden pass.
    void ChoosePassOffer();
    void ShowBigBundles();
    void ShowSmallBundles();
    void MakeSmallBundles(const std::vector<const SmallBankBundle*>& bundles);
    /// One after the other.
    void PopUpSmallBundles() const;
    /// All that it offers, at once.
    void PopUpEverything() const;
    void TellThatNothingIsNew();
    void ScrollTo(const std::string& bundleId);
    void Buy(const std::string& id);
    void Reset();

    Engine::Ref<SpecialOffer> specialOffer;
    std::vector<Engine::Ref<Engine::SceneObject>> offerActiveObjects, offerInactiveObjects; // there with it, or without
    Engine::Ref<PassOffer> passOffer;
    Engine::Ref<Engine::SceneObject> bigBundlesRoot, smallBundlesRoot, separator;
    Engine::Ref<NotEnoughSpaceLabel> cannotReset;
    Engine::Ref<BigBundle> bigBundle; // templates
    Engine::Ref<SmallBundle> smallBundle;
    Engine::Ref<Engine::Text> smallTimer, resetPrice;
    Engine::Ref<Engine::Button> resetButton;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::RectTransform> panel;
    Base::OrderedMap<std::string, Engine::Ref<SmallBundle>> smallBundles; // as they stand there
    std::map<std::string, Engine::Ref<BigBundle>> bigBundles;
    float untilRefresh = 0, animationDelay = 0.2f;
    bool hasBought = false; // since it has last closed
    std::string scrolledTo; // by a tutorial
    std::string passPlate;  // the template of the pass offer, where it is not the usual one
    Base::Connection passClicks;
    Base::Connections clicks, news;
};

} // namespace MergeGame
