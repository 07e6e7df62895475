#pragma once

#include "app/shop/Bank.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "ui/frames/BaseFrame.h"
#include "ui/shop/PriceButton.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class TermText;
}

namespace Dodi {

class MetaScreenStatisticsContainer;
class RewardItemPlacementProvider;

/// Shows one of several pictures, by the number of coins.
class HardCurrencyBankItemIconSelector final : public Engine::Component {
public:
    void SelectIcon(int currencyValue) const;
    void Describe(Base::Fields& f) override { FIELDS(f, configs); }

private:
    /// For amounts from Min on, and below Max.
    struct CurrencyIconTierConfig {
        Engine::Ref<Engine::SceneObject> Icon;
        std::int32_t Min = 0, Max = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Icon, Min, Max); }
    };
    std::vector<CurrencyIconTierConfig> configs;
};

/// View of a pack in the bank.
class BankItemControl final : public Engine::Component {
public:
    Base::Signal<> OnBuyButtonClicked;

    /// `multiplier`: how many times the usual coins the pack has now.
    void Show(const BankItem& item, float multiplier);
    /// Sets the player's name in the pack's title. It may be empty.
    void SetName(const std::string& name);
    /// Shows the usual number of coins first, and after `delay` the present one with a sticker. `appeared` is called
    /// then.
    void PlaySale(float delay, std::function<void()> appeared);
    bool IsOnSale() const;
    /// Returns the seconds between this sticker and that of the next pack.
    float StepsDelay() const { return animationStepDelay; }
    /// An empty price shows moving dots.
    void SetPrice(const std::string& price);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> coins, stickerText;
    Engine::Ref<Engine::TermText> title;
    Engine::Ref<Engine::SceneObject> oldCoins, multiplierBadge, sticker;
    Engine::Ref<RewardItemPlacementProvider> rewards;
    Engine::Ref<HardCurrencyBankItemIconSelector> iconSelector; // may be missing
    Engine::Ref<PriceButton> buyButton;
    std::string amountBefore, amountNow; // of coins
    float animationStepDelay = 0.12f;
};

/// The bank: screen with a list of packs for sale, below the awning of a stall.
class BankScreen final : public BaseFrame, public IActiveChangeHandler {
public:
    Base::Signal<> OnMorePressed;
    /// Raised when the screen can be seen. As a tab, this is when the player begins to page to it.
    Base::Signal<> Appeared;

    void SetCoins(int amount, bool isAnimated = false);
    /// Clears the list, and fills it again by `fill`. Its scroll position is kept. `kept`: a special item that stays as
    /// it is, such as a roulette that spins.
    void Refill(const std::function<void()>& fill, const Engine::SceneObject* kept = nullptr);
    /// Adds a pack at the end of the list, before the button for more. Returns null if there is no such template.
    BankItemControl* AddItem(const std::string& viewId);
    /// Order for AddSpecialItem() of an item that makes the packs better, such as a golden ticket. It is shown directly
    /// above them, and FocusOnPacks() scrolls to it.
    static constexpr int JustAboveThePacks = 2000;
    /// Adds an item of a feature above all packs, the lowest `order` first. Returns the present item if there is one
    /// with this `viewId`.
    Engine::SceneObject& AddSpecialItem(const std::string& viewId, const Engine::SceneObject& original, int order);
    void SetMoreButton(bool isShown);
    void ScrollToTop();
    /// Lets all items except `kept` slide in one after the other.
    void PlaySliding(const Engine::SceneObject* kept = nullptr);
    /// Animates the packs that have more coins than usual, one after the other. Those in sight make a sound.
    /// `isSpecial` selects the delay that FocusOnPacks() needs.
    void PlaySales(bool isSpecial = false) const;
    /// Scrolls past the items of features to the first pack, or to the item that makes the packs better.
    void FocusOnPacks();
    /// Scrolls the roulette to the middle.
    void FocusOnRoulette();
    /// Turns the screen from a window into a tab at home: with a background, without a close button, and with a list
    /// that doesn't scroll while the player pages to another tab.
    void SetTabMode();

    std::function<void()> OnCloseRequestedByBackButton() override;
    void ActiveChangeHandle(bool isActive) override {
        if (isActive) Appeared.Raise();
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    void Clear(const Engine::SceneObject* kept);
    Engine::Routine ShowRoulette() const;
    void ScrollTo(const Engine::SceneObject& item) const;
    bool IsInSight(const BankItemControl& item) const;

    /// Returns everything that is visible in the list, from top to bottom.
    std::vector<Engine::SceneObject*> VisibleItems() const;

    // Seconds until the first sticker: usually, and after FocusOnPacks().
    float animationStartDefaultDelay = 0.7f, animationStartSpecialDelay = 0.7f;
    Engine::Ref<Engine::SceneObject> items, specialItems, background, fade;
    Engine::Ref<Engine::SceneObject> bag; // of the player, for rewards that are no coins
    bool isTab = false;
    Engine::Ref<MetaScreenStatisticsContainer> coins;
    Engine::Ref<Engine::Button> moreButton;
    Engine::Ref<Engine::ScrollView> scroll;
    // How items slide in: the distance; seconds until the first one starts, between two, and of each. All items from
    // the number itemsShowDelayApplied on start together.
    float way = 1200, showDelay = 0, itemsShowDelayStep = 0.06f, itemShowDuration = 0.4f;
    int itemsShowDelayApplied = 6;
    Base::Curve itemsShowCurve = EaseCurve("OutBack");
    // Packs that are not shown now, by template. They are used again for the next list.
    std::map<std::string, std::vector<Engine::Ref<BankItemControl>>> pools;
    std::vector<std::pair<std::string, Engine::Ref<BankItemControl>>> controls;
    Engine::Ref<Engine::SceneObject> poolRoot; // inactive parent of the packs in `pools`
    struct SpecialItem {
        std::string viewId;
        int order;
        Engine::Ref<Engine::SceneObject> object;
    };
    std::vector<SpecialItem> shownSpecialItems; // as on the screen
    Engine::Tween slidingSound;
    Base::Connections clicks;
};

} // namespace Dodi
