/*
 * Fills up to two screens, a window and a tab, with the same list of things to buy, and passes
 * purchases on to the store. Both share one `isExpanded`, so expanding the list in one expands it
 * in the other too. RefreshItems() is the centre: it drops the old controls and click handlers,
 * fills each screen that exists through Fill() and AddItems(), and then sets the prices. Coins
 * from a running roulette spin are kept out of the counters by VisibleCoins() until the spin is
 * over.
 */
#include "ui/shop/BankWindowController.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/CommonStorage.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

BankWindowController::BankWindowController(UiManager& ui, Shop& shop, Currencies& currencies, FeaturesManager& features)
    : Activity(ui, shop), Chest(ui, shop, currencies), ui(ui), shop(shop), currencies(currencies), features(features),
      roulette(ui, shop, currencies, [this] { RefreshAfterSpin(); }) {
    // RefreshItems() fills both screens, but if both exist, only the window slides in.
    events += shop.bank.OnItemsChanged.Subscribe([this] {
        RefreshItems();
        if (const auto& screen = window ? window : tab; screen) SlideFromTop(*screen);
    });
    events += shop.store.OnPricesReady.Subscribe([this] { RefreshPrices(); });
    events += App().languages.Changed.Subscribe([this] { RefreshItems(); });
    events += CommonSavedData::Events().OnNicknameChanged.Subscribe([this](auto&) { RefreshItems(); });
    // Leaving the tab ends a spin, which opens the window with its prize. On the way back, the
    // counter is set to the present number.
    events += ui.Tabs->OnChangedTab.Subscribe([this](int) {
        if (!tab) return;
        if (this->ui.Tabs->Served() != tab.Get()) return roulette.End();
        tab->SetCoins(VisibleCoins());
    });
    events += currencies.CurrencyChanged.Subscribe([this](auto, int) {
        if (RewardsWindow::HasPendingReward(this->ui, "Currency")) return; // raised again when it has arrived
        for (const auto& screen : {window, tab})
            if (screen) screen->SetCoins(VisibleCoins(), screen->IsActive());
    });
}

// With 500 coins, 50 of them from a running spin, this returns 450. When the spin is over,
// HiddenCoins() is 0 and it returns 500.
int BankWindowController::VisibleCoins() const { return currencies.GetHardCurrency() - HiddenCoins(); }

/// Also called while the player doesn't see the screen: the list is at its top when they come.
void BankWindowController::SlideFromTop(BankScreen& screen) const {
    screen.ScrollToTop();
    screen.PlaySliding(roulette.Spinning());
}

void BankWindowController::ShowBankWindow(bool isOpenByUser, ShowingQueueType queueType,
                                          PurchaseActivity::Done newOnPurchase, std::function<void()> onHidden) {
    SendOpened(isOpenByUser);
    onPurchase = std::move(newOnPurchase);
    isExpanded = HasTicket();
    // Tells the first fill after this call from later ones, which must not scroll the list to its
    // top again.
    isOpening = true;
    const auto fill = [this](BaseFrame* frame) {
        window = dynamic_cast<BankScreen*>(frame);
        if (!window) return;
        // `fill` may run more than once for the same screen. Without this, one press would then
        // call ShowMore() several times.
        windowEvents.Clear();
        windowEvents += window->OnMorePressed.Subscribe([this] { ShowMore(); });
        window->SetCoins(VisibleCoins());
        RefreshItems();
        if (!std::exchange(isOpening, false)) return; // the window has returned after another one
        window->ScrollToTop();
        if (isExpanded)
            window->PlaySales();
        else
            window->PlaySliding();
    };
    const auto closed = [this, onHidden = std::move(onHidden)] {
        if (ui.Windows->Served() != window.Get()) { // otherwise the bank was opened again
            window = {};
            onPurchase = {}; // purchases in the tab don't concern the last caller
        }
        // The window has used the shared `isExpanded` for itself, so the tab needs its own state
        // back.
        RefreshTab();
        if (onHidden) onHidden();
    };
    ui.Windows->Show("BankScreen", queueType, fill, closed);
}

void BankWindowController::ShowBankUntil(bool isOpenByUser, std::function<bool()> hasEnough,
                                         std::function<void()> onHidden) {
    // Runs as `onPurchase`, before the message about the result opens. The player may have left
    // the bank while the store was busy, and Hide() could then close another window instead.
    const auto closeIfEnough = [this, hasEnough = std::move(hasEnough)](PurchaseResult result) {
        const bool isOpen = window && ui.Windows->Served() == window.Get();
        if (result == PurchaseResult::Success && isOpen && hasEnough()) ui.Windows->Hide();
    };
    ShowBankWindow(isOpenByUser, ShowingQueueType::OutOfQueue, closeIfEnough, std::move(onHidden));
}

void BankWindowController::SendOpened(bool isByUser) const {
    const BaseFrame* from = ui.Screens->Served();
    shop.bank.SendBankOpenEvent(isByUser, from ? from->Type() : "");
}

void BankWindowController::Initialize(BankScreen& newTab) {
    tab = &newTab;
    tab->SetTabMode();
    tab->SetCoins(VisibleCoins());
    // Handlers of the last visit must go first, or they would add up each time the player comes
    // home.
    tabEvents.Clear();
    tabEvents += tab->OnMorePressed.Subscribe([this] { ShowMore(); });
    tabEvents += tab->Appeared.Subscribe([this] {
        if (shop.bank.IsSaleRunning()) tab->ScrollToTop();
        tab->PlaySales();
    });
    RefreshTab();
}

void BankWindowController::RefreshTab() {
    if (!tab) return;
    // Passes true or false and never nullopt: a list that was expanded with ShowMore() becomes
    // short again unless a ticket or a sale calls for the full one.
    RefreshItems(HasTicket() || shop.bank.IsSaleRunning());
    SlideFromTop(*tab);
}

void BankWindowController::ShowBankTab() {
    SendOpened(true);
    ui.Tabs->ShowTab("BankScreen");
}

void BankWindowController::ShowPacksInTab() {
    ShowBankTab();
    // Must come before the scrolling, because it replaces the controls to which FocusOnPacks()
    // scrolls.
    RefreshItems(true);
    if (tab) tab->FocusOnPacks();
}

void BankWindowController::ShowRouletteInTab() {
    ShowBankTab();
    RefreshItems(); // the roulette may have become available since
    if (tab) tab->FocusOnRoulette();
}

void BankWindowController::ShowMore() {
    shop.bank.SendMoreItemsEvent();
    RefreshItems(true);
}

void BankWindowController::RefreshItems(std::optional<bool> expand) {
    isExpanded = expand.value_or(isExpanded);
    // Cleared once here and not in Fill(): both screens add to these collections, and the second
    // would wipe out the controls and clicks of the first.
    controls.clear();
    itemClicks.Clear();
    for (const auto& screen : {window, tab})
        if (screen) Fill(*screen);
    RefreshPrices();
}

void BankWindowController::RefreshAfterSpin() {
    // Looks into the tab anew at each call, so the roulette can be compared before and after the
    // refill.
    const auto hasRoulette = [this] { return tab && tab->Object().GetBelow<BankRoulette>(); };
    const bool hadRoulette = hasRoulette();
    RefreshItems();
    // It leaves if the player gets no more ads, as after a purchase. Then all packs change their places.
    if (hadRoulette && !hasRoulette()) SlideFromTop(*tab);
}

/// The number of coins stays: new ones may still have to be shown. A roulette that spins goes on.
void BankWindowController::Fill(BankScreen& screen) {
    const auto fill = [&] {
        // The last AddItems() has moved the content away. Clearing gives the vector a defined
        // state again, and drops packs that were added outside a fill.
        packsOfFeatures.clear();
        features.ForeachActiveFeatures<ISetupBankScreenItems>(
            [&screen](auto& feature) { feature.OnSetupBankScreenItems(screen); });
        // The window is only for players who need coins now.
        if (&screen == tab.Get() && !roulette.Spinning()) roulette.AddTo(screen);
        // Must follow the features, because it uses up the packs that they have just added.
        AddItems(screen);
    };
    screen.Refill(fill, roulette.Spinning());
}

void BankWindowController::AddItems(BankScreen& screen) {
    // Packs of features stand before the bank's own ones. As the sort below is stable, they also
    // come first at an equal index.
    std::vector<Pack> packs = std::move(packsOfFeatures);
    // The callback holds its own copy of the item, so it doesn't depend on the bank's list when
    // the player clicks.
    for (const BankItem& item : shop.bank.GetBankItems())
        packs.push_back({item, {}, [this, item] { Buy(shop.bank.CreateShopItem(item)); }});
    // The two tests are independent: a `FullBankIndex` of -1 keeps an item out of the full list,
    // and `IsFullBank` keeps it out of the short one.
    const auto isInFullList = [](const BankItem& item) { return item.FullBankIndex != -1; };
    const auto isInShortList = [](const BankItem& item) { return !item.IsFullBank; };
    screen.SetMoreButton(!isExpanded);
    std::erase_if(packs, [&](auto& pack) { return isExpanded ? !isInFullList(pack.item) : !isInShortList(pack.item); });
    // Chooses the field to sort by. Packs with the indices 3, 1, 3 become 1, 3, 3, and the equal
    // ones keep their order.
    const auto index = isExpanded ? &BankItem::FullBankIndex : &BankItem::ShortBankIndex;
    std::ranges::stable_sort(packs, {}, [index](const Pack& pack) { return pack.item.*index; });
    for (const auto& [item, playerName, buy] : packs) {
        BankItemControl* control = screen.AddItem(item.ViewId);
        if (!control) continue;
        // An empty name still counts as set, so `playerName` marks every pack of a feature. The
        // bank's multipliers don't apply to those.
        control->Show(item, playerName ? 1 : shop.bank.MultiplierOf(item.ShopItemId));
        if (playerName) control->SetName(*playerName);
        itemClicks += control->OnBuyButtonClicked.Subscribe(buy);
        // An id can occur twice, once for each screen, hence a list of pairs and not a map.
        controls.emplace_back(item.ShopItemId, control);
    }
}

void BankWindowController::RefreshPrices() const {
    for (const auto& [id, control] : controls)
        if (control) control->SetPrice(shop.store.GetPrice(id));
}

void BankWindowController::Buy(const ShopItem& item) {
    if (!shop.store.IsPricesReady()) return MessageWindow::Open(MessageType::NoInternetConnection);
    const bool hasCoins = std::ranges::any_of(item.RewardInfos, &RewardInfo::IsHardCurrency);
    const auto showCoins = [this, hasCoins](PurchaseResult result) {
        if (!hasCoins || result != PurchaseResult::Success) return;
        for (const auto& screen : {window, tab}) {
            if (!screen || !screen->IsActive()) continue;
            screen->SetCoins(0); // the message has covered the counter when its number rose: repeats the animation
            screen->SetCoins(VisibleCoins(), true);
            PlaySound("UiCoins");
        }
    };
    // Takes a copy of `onPurchase`, because closing the window empties the field while the
    // purchase may still be running.
    Activity.Buy({.item = item, .onAnswered = onPurchase, .onMessageClosed = showCoins});
}

} // namespace Dodi
