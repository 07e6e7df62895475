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

/// Of several pictures it shows the one for so many coins.
class HardCurrencyBankItemIconSelector final : public Engine::Component {
public:
    void SelectIcon(int currencyValue) const;
    void Describe(Base::Fields& f) override { FIELDS(f, configs); }

private:
    /// From Min on, and below Max.
    struct CurrencyIconTierConfig {
        Engine::Ref<Engine::SceneObject> Icon;
        std::int32_t Min = 0, Max = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Icon, Min, Max); }
    };
    std::vector<CurrencyIconTierConfig> configs;
};

/// A pack in the bank.
class BankItemControl final : public Engine::Component {
public:
    Base::Signal<> OnBuyButtonClicked;

    /// Coins are multiplied by this much now.
    void Show(const BankItem& item, float multiplier);
    /// Into the place that the pack's title has for it.
    void SetName(const std::string& name);
    /// At first it has as many coins as ever, then as many as it has now, and a sticker: `appeared` is told.
    void PlaySale(float delay, std::function<void()> appeared);
    bool IsOnSale() const;
    /// Between its sticker and the next one.
    float StepsDelay() const { return animationStepDelay; }
    /// Until it is known, there are dots.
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

/// Where everything is sold: a list of packs below the awning of a stall.
class BankScreen final : public BaseFrame {
public:
    Base::Signal<> OnMorePressed;

    /// News are seen to come or to go.
    void SetCoins(int amount, bool isNews = false);
    /// The list becomes another one, and stays where the player has moved it.
    void Refill(const std::function<void()>& fill);
    /// At the end of the list, before the button for more. Null when nothing looks like this.
    BankItemControl* AddItem(const std::string& viewId);
    /// What a feature sells stands above all else, that with the lowest order first. Last comes what makes the packs
    /// better. Of one id there is one.
    static constexpr int JustAboveThePacks = 2000;
    Engine::SceneObject& AddSpecialItem(const std::string& viewId, const Engine::SceneObject& original, int order);
    void SetMoreButton(bool isShown);
    void ScrollToTop();
    /// The goods come in one after the other.
    void PlaySliding();
    /// One pack after the other shows what it has more than ever. Those in sight are heard.
    void PlaySales(bool isSpecial = false) const;
    /// Leads the eye past what features sell to the first pack, and to what makes it better.
    void FocusOnPacks();
    /// It stands in the middle.
    void FocusOnRoulette();
    /// Among the screens at home there is nothing to close, and who goes on to the next one doesn't move the list. It
    /// has a wall of its own there; as a window it lets the player see where he was.
    void SetTabMode();

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    void Clear();
    Engine::Routine ShowRoulette() const;
    void ScrollTo(const Engine::SceneObject& item) const;
    bool IsInSight(const BankItemControl& item) const;

    std::vector<Engine::SceneObject*> Goods() const;

    // Seconds until the first sticker, as ever and when something special leads to the packs.
    float animationStartDefaultDelay = 0.7f, animationStartSpecialDelay = 0.7f;
    Engine::Ref<Engine::SceneObject> items, specialItems, background, fade;
    Engine::Ref<Engine::SceneObject> bag; // of the player, for all that are no coins
    bool isTab = false;
    Engine::Ref<MetaScreenStatisticsContainer> coins;
    Engine::Ref<Engine::Button> moreButton;
    Engine::Ref<Engine::ScrollView> scroll;
    // Goods come from the side, seconds after each other; from a number on all together.
    float way = 1200, showDelay = 0, itemsShowDelayStep = 0.06f, itemShowDuration = 0.4f;
    int itemsShowDelayApplied = 6;
    Base::Curve itemsShowCurve = EaseCurve("OutBack");
    // Packs that are not shown now, by how they look: they come back with the next list.
    std::map<std::string, std::vector<Engine::Ref<BankItemControl>>> pools;
    std::vector<std::pair<std::string, Engine::Ref<BankItemControl>>> controls;
    Engine::Ref<Engine::SceneObject> storeroom;
    std::vector<int> specialOrders; // of the special items
    std::map<std::string, Engine::Ref<Engine::SceneObject>> specialViews;
    Base::Connections clicks;
};

} // namespace Dodi
