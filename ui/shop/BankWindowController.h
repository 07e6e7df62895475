#pragma once

#include "app/shop/Bank.h"
#include "ui/frames/FrameManager.h"
#include "ui/shop/AdsChest.h"
#include "ui/shop/BankScreen.h"
#include "ui/shop/FilmRoulette.h"
#include "ui/shop/PurchaseActivity.h"

namespace Dodi {

class FeaturesManager;

/// Features with something of their own in the bank add it here, each time it opens.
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
    /// A golden ticket runs, used or not: then the bank opens with the full list.
    std::function<bool()> HasTicket = [] { return false; };

    void ShowBankWindow(bool isOpenByUser, ShowingQueueType queueType = ShowingQueueType::ReplaceServed,
                        PurchaseActivity::Done onPurchase = {}, std::function<void()> onHidden = {});
    /// Over whatever the player is doing. After a purchase he is back there, once he has enough for it.
    void ShowBankUntil(bool isOpenByUser, std::function<bool()> hasEnough, std::function<void()> onHidden = {});
    /// The bank among the screens at home, each time the player comes there. The short list is back, unless there is a
    /// sale, with what features sell now.
    void Initialize(BankScreen& tab);
    /// The same list where he has bought something. His coins may still be on their way.
    void RefreshTab();
    /// The player has asked for it. Who only pages through the screens comes by.
    void ShowBankTab();
    /// All packs, the first one before the player's eyes.
    void ShowPacksInTab();
    void ShowRouletteInTab();
    /// What a feature sells among the packs, too: whoever has opened the bank hears of it.
    void Buy(const ShopItem& item);
    /// Anew, in the short or in the full list.
    void RefreshItems(std::optional<bool> expand = {});
    /// A pack of a feature, at its place among the others. To be called whenever the features set up the bank.
    void AddBankItem(BankItem item, const std::string& name, std::function<void()> buy) {
        packsOfFeatures.push_back({std::move(item), name, std::move(buy)});
    }

private:
    struct Pack {
        BankItem item;
        std::string name; // of those of features
        std::function<void()> buy;
    };
    void SendOpened(bool isByUser) const;
    void Fill(BankScreen& screen);
    void AddItems(BankScreen& screen);
    void ShowMore();
    static void Slide(BankScreen& screen);
    void RefreshPrices() const;

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    FeaturesManager& features;

    Engine::Ref<BankScreen> window, tab;
    bool isExpanded = false, isOpening = false;
    std::vector<Pack> packsOfFeatures;                                          // for the screen that is being filled
    std::vector<std::pair<std::string, Engine::Ref<BankItemControl>>> controls; // by what they sell
    Base::Connections itemClicks;
    PurchaseActivity::Done onPurchase;
    FilmRoulette roulette; // in the tab
    Base::Connections events, windowEvents, tabEvents;
};

} // namespace Dodi
