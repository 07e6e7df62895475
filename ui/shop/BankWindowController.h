#pragma once

#include "app/shop/Bank.h"
#include "ui/frames/FrameManager.h"
#include "ui/shop/AdsChest.h"
#include "ui/shop/BankScreen.h"
#include "ui/shop/FilmRoulette.h"
#include "ui/shop/PurchaseActivity.h"

namespace Dodi {

class FeaturesManager;

/// Interface of features that add something to the bank whenever it is filled.
class ISetupBankScreenItems {
public:
    virtual void OnSetupBankScreenItems(BankScreen& bankScreen) = 0;

protected:
    ~ISetupBankScreenItems() = default;
};

/// Fills the bank with what this player can buy, and sells it.
class BankWindowController {
public:
    BankWindowController(UiManager& ui, Shop& shop, Currencies& currencies, FeaturesManager& features);

    PurchaseActivity Activity;
    AdsChest Chest;
    /// Returns true while the player has a golden ticket, until it ends or a purchase uses it up. The bank opens with
    /// the full list then.
    std::function<bool()> HasTicket = [] { return false; };

    void ShowBankWindow(bool isOpenByUser, ShowingQueueType queueType = ShowingQueueType::ReplaceServed,
                        PurchaseActivity::Done onPurchase = {}, std::function<void()> onHidden = {});
    /// Opens the bank above the present window. It closes after a purchase, as soon as `hasEnough` returns true.
    void ShowBankUntil(bool isOpenByUser, std::function<bool()> hasEnough, std::function<void()> onHidden = {});
    /// Sets up the bank as a tab at home. Called each time when the player comes home. The tab has the short list then,
    /// or the full one during a sale.
    void Initialize(BankScreen& tab);
    /// Fills the tab again. Its number of coins stays, because new ones may still have to fly there.
    void RefreshTab();
    /// Shows the tab because the player has asked for it, and reports that. Paging through the tabs doesn't count.
    void ShowBankTab();
    /// Shows the tab with all packs, scrolled to the first one.
    void ShowPacksInTab();
    void ShowRouletteInTab();
    /// Buys a product in the bank, also for features. The callback of ShowBankWindow() gets the result. While the store
    /// has no prices, only shows a message that there is no connection.
    void Buy(const ShopItem& item);
    /// Fills the lists again. `expand`: true = full list, false = short list, nullopt = as before.
    void RefreshItems(std::optional<bool> expand = {});
    /// Returns how many of the player's coins counters must not show yet, because the roulette still spins for them.
    int HiddenCoins() const { return roulette.HiddenCoins(); }
    /// Adds a pack of a feature at its place among the others. Must be called within OnSetupBankScreenItems().
    /// `playerName` is for the pack's title, and may be empty.
    void AddBankItem(BankItem item, const std::string& playerName, std::function<void()> buy) {
        packsOfFeatures.push_back({std::move(item), playerName, std::move(buy)});
    }

private:
    struct Pack {
        BankItem item;
        std::optional<std::string> playerName; // only for packs of features
        std::function<void()> buy;
    };
    void SendOpened(bool isByUser) const;
    int VisibleCoins() const;
    void Fill(BankScreen& screen);
    void AddItems(BankScreen& screen);
    void ShowMore();
    void SlideFromTop(BankScreen& screen) const;
    void RefreshAfterSpin();
    void RefreshPrices() const;

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    FeaturesManager& features;

    Engine::Ref<BankScreen> window, tab;
    bool isExpanded = false, isOpening = false;
    std::vector<Pack> packsOfFeatures;                                          // for the screen that is being filled
    std::vector<std::pair<std::string, Engine::Ref<BankItemControl>>> controls; // by shop item
    Base::Connections itemClicks;
    PurchaseActivity::Done onPurchase;
    FilmRoulette roulette; // in the tab
    Base::Connections events, windowEvents, tabEvents;
};

} // namespace Dodi
