#pragma once

#include "merge/window/Offers.h"
#include "widgets/Backdrop.h"

namespace MergeGame {

/// Offer of items and energy for real money.
class BigBundle final : public Engine::Component {
public:
    Base::Signal<> BuyPressed;
    Base::Signal<const KnownObjectInfo&> InfoPressed;

    void Show(const MainConfig& config, const BigBankBundle& bundle);
    void SetPrice(const std::string& price);
    /// Shows the time until the offer is replaced; 0 hides it.
    void SetTimeLeft(double seconds);
    void PopUp(float delay);
    void Disappear(const std::string& id);
    /// Sets whether the player can press the items to learn more about them.
    void AllowInfo(bool isAllowed) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Adds an entry, still without a picture. Returns null if `count` is below 1.
    Engine::SceneObject* Add(int count);

    Engine::Ref<Engine::Text> nameText, priceText, timerText;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<Engine::SceneObject> itemsRoot, itemTemplate;
    std::shared_ptr<Engine::Sprite> energyPicture;
    Base::Connections clicks;
};

/// Item that is sold for coins.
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
    Engine::Ref<Engine::SceneObject> inTarget, outOfStock; // shown if a quest wants the item; shown if it is sold out
    Engine::Ref<Engine::Text> remainingText, outOfStockText, priceText;
    Engine::Ref<Engine::Button> buyButton, infoButton;
};

/// Shop of the merge board (frame "MergeShopPopup").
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
    /// Called when the player closes the shop, but not when the bank covers it.
    void Close() override;

private:
    void Refresh(bool isOpening);
    void FitPanel();
    /// Uses the event's own template for the golden pass, if there is one.
    void ChoosePassOffer();
    void ShowBigBundles(bool isOpening);
    void ShowSmallBundles();
    void MakeSmallBundles(const std::vector<const SmallBankBundle*>& bundles);
    /// Lets the small bundles appear one after the other.
    void PopUpSmallBundles() const;
    /// Lets all offers appear at once.
    void PopUpEverything() const;
    void ShowNothingNewNotice();
    void ScrollTo(const std::string& bundleId);
    void Buy(const std::string& id);
    void Reset();

    Engine::Ref<SpecialOffer> specialOffer;
    std::vector<Engine::Ref<Engine::SceneObject>> offerActiveObjects, offerInactiveObjects; // with / without the offer
    Engine::Ref<PassOffer> passOffer;
    Engine::Ref<Engine::SceneObject> bigBundlesRoot, smallBundlesRoot, separator;
    Engine::Ref<NotEnoughSpaceLabel> cannotReset;
    Engine::Ref<BigBundle> bigBundle; // templates
    Engine::Ref<SmallBundle> smallBundle;
    Engine::Ref<Engine::Text> smallTimer, resetPrice;
    Engine::Ref<Engine::Button> resetButton;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::RectTransform> panel;
    Engine::Ref<Dodi::Backdrop> backdrop;
    Base::OrderedMap<std::string, Engine::Ref<SmallBundle>> smallBundles; // in the order of the shop
    std::map<std::string, Engine::Ref<BigBundle>> bigBundles;
    float untilRefresh = 0, animationDelay = 0.2f;
    bool hasBought = false; // since the shop was last closed
    std::string scrolledTo; // last bundle to which a tutorial has scrolled
    std::string passPlate;  // template of the pass offer; empty: the usual one
    Base::Connection passClicks;
    Base::Connections clicks, bankConnections;
};

} // namespace MergeGame
