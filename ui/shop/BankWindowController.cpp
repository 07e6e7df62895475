#include "ui/shop/BankWindowController.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

BankWindowController::BankWindowController(UiManager& ui, Shop& shop, Currencies& currencies, FeaturesManager& features)
    : Activity(ui, shop), ui(ui), shop(shop), currencies(currencies), features(features) {
    events += shop.bank.OnItemsChanged.Subscribe([this] { RefreshItems(); });
    events += shop.store.OnPricesReady.Subscribe([this] { RefreshPrices(); });
    events += currencies.CurrencyChanged.Subscribe([this](auto, int) {
        if (bankScreen) bankScreen->SetCoins(this->currencies.GetHardCurrency());
    });
}

void BankWindowController::ShowBankWindow(bool isOpenByUser, ShowingQueueType queueType,
                                          PurchaseActivity::Done newOnPurchase, std::function<void()> onHidden) {
    const BaseFrame* from = ui.Screens->Served();
    shop.bank.SendBankOpenEvent(isOpenByUser, from ? from->Type() : "");
    onPurchase = std::move(newOnPurchase);
    isExpanded = shop.bank.IsModified();
    isOpening = true;
    ui.Windows->Show("BankScreen", queueType, [=, this](BaseFrame* frame) {
        bankScreen = dynamic_cast<BankScreen*>(frame);
        if (!bankScreen) return;
        screenEvents.Clear();
        screenEvents += bankScreen->OnClosePressed.Subscribe([onHidden] {
            if (onHidden) onHidden();
        });
        screenEvents += bankScreen->OnMorePressed.Subscribe([this] {
            shop.bank.SendMoreItemsEvent();
            RefreshItems(true);
        });
        RefreshItems();
        if (std::exchange(isOpening, false)) bankScreen->ScrollToTop(); // else it was covered for a while
    });
}

void BankWindowController::RefreshItems(std::optional<bool> expand) {
    isExpanded = expand.value_or(isExpanded);
    if (!bankScreen) return;
    bankScreen->Clear();
    controls.clear();
    bankScreen->SetCoins(currencies.GetHardCurrency());
    features.ForeachActiveFeatures<ISetupBankScreenItems>(
        [this](auto& feature) { feature.OnSetupBankScreenItems(*bankScreen); });
    AddItems(*bankScreen);
    RefreshPrices();
}

void BankWindowController::AddItems(BankScreen& screen) {
    auto items = shop.bank.GetBankItems();
    const auto isInFullList = [](const BankItem& item) { return item.FullBankIndex != -1; };
    const auto isInShortList = [](const BankItem& item) { return !item.IsFullBank; };
    screen.SetMoreButton(!isExpanded && std::ranges::any_of(items, [&](auto& item) {
        return isInFullList(item) && !isInShortList(item);
    }));
    std::erase_if(items, [&](auto& item) { return isExpanded ? !isInFullList(item) : !isInShortList(item); });
    std::ranges::stable_sort(items, {}, isExpanded ? &BankItem::FullBankIndex : &BankItem::ShortBankIndex);
    for (const BankItem& item : items) {
        BankItemControl* control = screen.AddItem(item.ViewId);
        if (!control) continue;
        control->Show(item, shop.bank.MultiplierOf(item.ShopItemId));
        control->OnBuyButtonClicked.Subscribe([this, item] { Buy(item); }).Release();
        controls.emplace_back(item.ShopItemId, control);
    }
}

void BankWindowController::RefreshPrices() const {
    for (const auto& [id, control] : controls)
        if (control) control->SetPrice(shop.store.GetPrice(id));
}

void BankWindowController::Buy(const BankItem& item) {
    if (!shop.store.IsPricesReady()) return MessageWindow::Open(MessageType::NoInternetConnection);
    Activity.Buy(shop.bank.CreateShopItem(item), onPurchase);
}

} // namespace Dodi
