/*
 * Looks up store products and the player's purchases, and implements a local store that keeps its
 * purchases in a JSON file. The shared IStoreManager methods answer questions about prices,
 * ownership and trials from virtual lists that each store supplies. In LocalStore, a purchase goes
 * into the ledger as paid or deferred, is written to disk, and stays pending until
 * ConfirmPendingPurchase removes it. Ownership of non-consumables is also kept in CustomPrefs,
 * while subscriptions are computed from the ledger and the current time. Products can be bought
 * only after the network was reachable once.
 */
#include "sdk/store/Store.h"

#include "base/Guid.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>

namespace Modules::General {

using Base::DateTime;

namespace {

DateTime Now() { return Engine::App().clock.UtcNow(); }

// Any period other than weekly or yearly, including None, counts as one month.
DateTime EndOf(DateTime begin, SubscriptionType period) {
    if (period == SubscriptionType::Weekly) return begin + Base::TimeSpan::FromDays(7);
    return begin.AddMonths(period == SubscriptionType::Yearly ? 12 : 1);
}

} // namespace

// Tiers 1 to 50 cost one cent less than their number, so tier 5 is 4.99. Higher ones come from the
// table at Tier - 51: tier 51 is 54.99 and tier 87, the last, is 999.99. Larger tiers log an error
// and get that last price; tiers below 1 give 0.
float StoreItem::TierPrice() const {
    static constexpr float High[] = {54.99f,  59.99f,  64.99f,  69.99f,  74.99f,  79.99f,  84.99f,  89.99f,
                                     94.99f,  99.99f,  109.99f, 119.99f, 124.99f, 129.99f, 139.99f, 149.99f,
                                     159.99f, 169.99f, 174.99f, 179.99f, 189.99f, 199.99f, 209.99f, 219.99f,
                                     229.99f, 239.99f, 249.99f, 299.99f, 349.99f, 399.99f, 449.99f, 499.99f,
                                     599.99f, 699.99f, 799.99f, 899.99f, 999.99f};
    constexpr int lastLow = 50;
    if (Tier < 1) return 0;
    if (Tier <= lastLow) return static_cast<float>(Tier) - 0.01f;
    const auto index = static_cast<std::size_t>(Tier - lastLow - 1);
    if (index < std::size(High)) return High[index];
    Engine::Log::Error("Failed to get price from tier.");
    return std::end(High)[-1];
}

std::string StoreItem::LocalizedPrice() const { return CurrencyCode + " " + Base::ToText(RealPrice, "F2"); }

void StoreItem::Describe(Base::Fields& f) {
    FIELDS(f, Identifier, ProductId, Tier, RealPrice, CurrencyCode, ItemType, Period, Title, Description,
           storeSpecificIds, ParentProductId);
}

// An entry for this store replaces ProductId; without one, a ProductId that is already set stays.
// Otherwise it is built from Identifier: application "com.a.game" and Identifier "gold" give
// "com.a.game.iap.gold". Only Amazon entries change ParentProductId.
void StoreItem::SetStoreIds(StoreType store, const std::string& application) {
    const std::string idPrefix = application + ".iap.";
    const auto ids = std::ranges::find(storeSpecificIds, store, &StoreIdInfo::storeType);
    if (ids != storeSpecificIds.end()) {
        ProductId = (ids->isFullId ? "" : idPrefix) + ids->storeId;
        if (store == StoreType::Amazon && !ids->parentId.empty())
            ParentProductId = (ids->isFullId ? "" : idPrefix) + ids->parentId;
    } else if (ProductId.empty()) {
        ProductId = idPrefix + Identifier;
    }
}

// For the parent "com.a.game.iap.vip" this accepts "vip". If the parent id has no dot, rfind gives
// npos, adding 1 wraps to 0, and the whole id is compared.
bool StoreItem::IsIdentifierEqualsTo(std::string_view identifier) const {
    return Identifier == identifier ||
           (HasParentProduct() && ParentProductId.substr(ParentProductId.rfind('.') + 1) == identifier);
}

bool StoreItem::IsProductIdEqualsTo(std::string_view productId) const {
    return ProductId == productId || (HasParentProduct() && ParentProductId == productId);
}

void SubscriptionInfo::Describe(Base::Fields& f) {
    FIELDS(f, ProductId, PurchaseDate, ExpirationDate, IsFreeTrial, IsAutoRenewing, TransactionId, Receipt);
}

// --- IStoreManager

/// Ids in the game come before those in the store.
static const StoreItem* Find(const std::vector<StoreItem>& items, std::string_view id) {
    // Two full passes, so that a match by Identifier late in the list still wins over a match by
    // ProductId near its start. The result points into the vector and is valid only while that is
    // unchanged.
    for (const auto matches : {&StoreItem::IsIdentifierEqualsTo, &StoreItem::IsProductIdEqualsTo}) {
        const auto found = std::ranges::find_if(items, [&](auto& item) { return (item.*matches)(id); });
        if (found != items.end()) return &*found;
    }
    return nullptr;
}

const StoreItem* IStoreManager::FindInAllItems(std::string_view id) const { return Find(AllItems(), id); }

const StoreItem* IStoreManager::GetStoreItem(std::string_view id) const {
    if (const StoreItem* item = Find(StoreItems(), id)) return item;
    // Before prices are ready the list is empty and every lookup fails, so an error is logged only
    // afterwards.
    if (IsPricesReady() && !id.empty())
        CustomDebug::LogErrorFormat("StoreManager: an item with id '{0}' is not registered.", id);
    return nullptr;
}

std::string IStoreManager::GetPrice(std::string_view id) const {
    const StoreItem* item = GetStoreItem(id);
    return item ? item->LocalizedPrice() : "";
}

static bool Has(const std::vector<StorePurchase>& purchases, const std::string& transactionId) {
    return std::ranges::count(purchases, transactionId, &StorePurchase::TransactionId) > 0;
}

// Covers only paid purchases. A store that also knows about deferred ones has to override this, as
// LocalStore does.
bool IStoreManager::IsUnderWay(const std::string& transactionId) const {
    return Has(GetPendingPurchases(), transactionId);
}

void IStoreManager::SaveOwned(const StoreItem& item) {
    // The key is the ProductId, which IsStoreItemPurchased reads again. If a product's id changes,
    // the saved ownership is no longer found under the new one.
    if (item.ItemType == ProductType::NonConsumable) CustomPrefs::Set(item.ProductId, 1);
}

bool IStoreManager::IsStoreItemPurchased(std::string_view id) const {
    // Searches all items rather than StoreItems(), so that ownership is also known before the
    // store has been reached.
    const StoreItem* item = FindInAllItems(id);
    if (!item || item->IsConsumable()) return false;
    if (!item->IsSubscription()) return CustomPrefs::Get<int>(item->ProductId) != 0;
    return std::ranges::count(GetActiveSubscriptions(), item->ProductId, &SubscriptionInfo::ProductId) > 0;
}

std::vector<SubscriptionInfo> IStoreManager::GetActiveSubscriptions() const {
    auto active = GetSubscriptions();
    // The time is taken once, so all subscriptions are compared with the same moment. Both ends of
    // the period count as active.
    std::erase_if(active, [now = Now()](auto& subscription) { return !subscription.IsActiveAt(now); });
    return active;
}

bool IStoreManager::IsSubscriptionTrialAvailable(std::string_view id) const {
    const StoreItem* item = FindInAllItems(id);
    if (!item || !item->IsSubscription()) return false;
    return !WasItemPurchased(*item) || std::ranges::any_of(GetSubscriptions(), [item](auto& subscription) {
        return subscription.ProductId == item->ProductId && subscription.IsFreeTrial;
    });
}

// --- LocalStore

/// Completes the products: ids that are missing are made of the application's id, and prices of the tier.
static std::vector<StoreItem> CompleteItems(std::vector<StoreItem> items) {
    // Items without an Identifier are dropped first, because the product id may have to be built
    // from it below.
    std::erase_if(items, [](const StoreItem& item) {
        if (item.Identifier.empty()) Engine::Log::Error("A product of the store has no id");
        return item.Identifier.empty();
    });
    for (StoreItem& item : items) {
        for (const StoreIdInfo& ids : item.storeSpecificIds)
            if (ids.storeType == StoreType::MacAppStore)
                Engine::Log::Error(
                    Base::Format("Store type {0} in {1} is not supported!", ids.storeType, item.Identifier));
        item.SetStoreIds(StoreType::Fake, TargetSettings::Instance().applicationIdentifier);
        // A price from the config is kept; only a missing one is replaced by that of the tier.
        if (item.RealPrice <= 0) item.RealPrice = item.TierPrice();
    }
    return items;
}

LocalStore::LocalStore(std::vector<StoreItem> items, std::string path)
    : allItems(CompleteItems(std::move(items))), path(std::move(path)) {
    // Without a file the ledger simply stays empty. A damaged file is moved away before anything
    // else is saved, since the next Write() would replace its contents.
    const auto text = Engine::Files::Read(this->path);
    if (text && !Engine::FromJsonText(*text, ledger)) {
        Engine::Log::Error("The purchases of the local store are damaged, and start empty: see the file .damaged");
        Engine::Files::Move(this->path, this->path + ".damaged"); // kept for finding out what was paid
        ledger = {};
    }
    // With a network the items are filled at once and OnPricesReady is not raised, as nobody can
    // have subscribed to it during construction. Users must therefore check IsPricesReady() before
    // waiting for the signal.
    if (Engine::App().web.Reachability() != Engine::Reachability::None)
        FillItems();
    else
        network = Engine::App().web.ReachabilityChanged.Subscribe([this](Engine::Reachability now) {
            CustomDebug::Log(Base::Format("[StoreManager - ReachabilityHandler_OnNetworkReachabilityStatusChanged] "
                                          "isInitialized {0}, networkStatus {1}",
                                          Base::ToText(IsPricesReady()), static_cast<int>(now)));
            if (now != Engine::Reachability::None) Open();
        });
}

// Only the copies in `items` become Actual. Those in `allItems`, which FindInAllItems returns
// here, keep their status.
void LocalStore::FillItems() {
    items = allItems;
    for (StoreItem& item : items) item.Status = StoreItemStatus::Actual;
}

void LocalStore::Open() {
    // Reachability can change many times. Filling the list again would invalidate pointers that
    // GetStoreItem has returned, and would announce the prices twice.
    if (!items.empty()) return;
    FillItems();
    OnPricesReady.Raise();
}

bool LocalStore::Write() const {
    return Engine::Files::Write(path, Engine::ToJson(ledger).ToText()) == Engine::FileResult::Done;
}

void LocalStore::Purchase(const StoreItem& item, const std::string& payload, Engine::Completion<StoreAnswer> done) {
    CustomDebug::Log("StoreManager: purchase is initiated " + item.ProductId);
    if (items.empty())
        return done({.Code = PurchaseItemResultCode::InvalidState,
                     .Message = "StoreManager: cannot start purchase operation for " + item.ProductId +
                                " because native store manager hasn't been initialized yet."});
    const bool isDeferred = Answer == PurchaseItemResultCode::DeferredPrePurchased;
    // Any other Answer is passed on as the result, and the ledger stays untouched.
    if (!isDeferred && Answer != PurchaseItemResultCode::Ok) return done({.Code = Answer});
    // Copy for undoing the purchase if it cannot be written, so that memory and file agree.
    const Ledger previousLedger = ledger;
    // Random id, not a counter: that would start again if the file is lost.
    StorePurchase purchase{"local." + Base::NewGuid(), item.ProductId, ""};
    // Only the receipt names the parent product. The ledger keeps the item's own ProductId, by
    // which AddPaid and WasItemPurchased find it.
    const bool isParentPaid = ShouldPurchaseParentProduct && item.HasParentProduct();
    const std::string& product = isParentPaid ? item.ParentProductId : item.ProductId;
    purchase.Receipt =
        Engine::Json::Object(
            {{"Store", "fake"},
             {"TransactionID", purchase.TransactionId},
             {"Payload", Engine::Json::Object({{"productId", product}, {"developerPayload", payload}}).ToText()}})
            .ToText();
    if (isDeferred)
        ledger.Deferred.push_back(purchase);
    else
        AddPaid(purchase);
    // Saving comes before SaveOwned and the answer, so the game never hears of a successful
    // purchase that is missing from the file.
    if (!Write()) {
        ledger = previousLedger;
        return done({.Code = PurchaseItemResultCode::Failed, .Message = "The store cannot save the purchase"});
    }
    // A deferred purchase gives no ownership yet; PayDeferred does that once it is paid.
    if (!isDeferred) SaveOwned(item);
    done({Answer, purchase.TransactionId, "", purchase.Receipt});
}

// Consumables are only added to Paid. A non-consumable bought twice is in Paid twice, but in Owned
// once.
void LocalStore::AddPaid(const StorePurchase& purchase) {
    ledger.Paid.push_back(purchase);
    const StoreItem* item = FindInAllItems(purchase.ProductId);
    if (!item || item->IsConsumable()) return;
    // Must be determined before the purchase is added to Owned, where WasItemPurchased searches.
    // Otherwise no purchase would count as the first, and no subscription would start with a
    // trial.
    const bool isFirst = !WasItemPurchased(*item);
    if (isFirst) ledger.Owned.push_back(purchase);
    if (!item->IsSubscription()) return;
    // Keeps one entry per subscription product. Buying it again replaces the entry, and the new
    // period counts from now.
    std::erase_if(ledger.Subscriptions, [item](auto& old) { return old.ProductId == item->ProductId; });
    ledger.Subscriptions.push_back({.ProductId = item->ProductId,
                                    .PurchaseDate = Now(),
                                    .ExpirationDate = EndOf(Now(), item->Period),
                                    .IsFreeTrial = isFirst,
                                    .TransactionId = purchase.TransactionId,
                                    .Receipt = purchase.Receipt});
}

void LocalStore::PayDeferred() {
    // Deferred is emptied while its purchases move to Paid, so none can be in both lists or be
    // paid twice.
    const auto paidNow = std::exchange(ledger.Deferred, {});
    for (const StorePurchase& purchase : paidNow) AddPaid(purchase);
    Write();
    for (const StorePurchase& purchase : paidNow)
        if (const StoreItem* item = FindInAllItems(purchase.ProductId)) SaveOwned(*item);
    // Raised last, so that listeners already find the purchases in GetPendingPurchases() and their
    // ownership saved.
    OnPurchaseArrived.Raise();
}

void LocalStore::ConfirmPendingPurchase(const std::string& transactionId) {
    // An unknown or already confirmed id removes nothing and causes no write. Owned and
    // Subscriptions are not affected by confirming.
    if (std::erase_if(ledger.Paid, [&](auto& purchase) { return purchase.TransactionId == transactionId; })) Write();
}

bool LocalStore::IsUnderWay(const std::string& transactionId) const {
    return Has(ledger.Deferred, transactionId) || Has(ledger.Paid, transactionId);
}

void LocalStore::RestorePurchases(Engine::Completion<Restored> done) {
    // Any Answer but Ok acts as a failing store: the list stays empty and IsComplete is false.
    Restored restored{.IsComplete = Answer == PurchaseItemResultCode::Ok, .Purchases = {}};
    for (const StorePurchase& purchase : ledger.Owned) {
        if (!restored.IsComplete) break;
        const StoreItem* item = FindInAllItems(purchase.ProductId);
        if (!item) continue;
        // Has to come before the check below, which reads this saved value for non-consumables.
        SaveOwned(*item);
        if (IsStoreItemPurchased(item->Identifier)) restored.Purchases.push_back(purchase); // no expired subscriptions
    }
    const double pause = Engine::App().random.Integer(300, 1000) / 1000.0; // real stores take some time, too
    // The result was collected before the pause, so purchases made during it are not included.
    Engine::App().scenes.routines.Start([=]() -> Engine::Routine {
        co_await Engine::RealSeconds(pause);
        done(restored);
    });
}

/// Renews subscriptions that have expired in the meantime. Only the first period is a trial.
std::vector<SubscriptionInfo> LocalStore::GetSubscriptions() const {
    // Works on a copy; the ledger keeps the old dates until CancelSubscription stores the renewed
    // ones. A weekly subscription that expires on January 8 and is read on January 20 moves to the
    // 15th, then to the 22nd, and stops there. If its product no longer exists, it is not renewed.
    auto subscriptions = ledger.Subscriptions;
    for (SubscriptionInfo& subscription : subscriptions) {
        const StoreItem* item = FindInAllItems(subscription.ProductId);
        while (item && subscription.IsAutoRenewing && subscription.ExpirationDate < Now()) {
            subscription.ExpirationDate = EndOf(subscription.ExpirationDate, item->Period);
            subscription.IsFreeTrial = false;
        }
    }
    return subscriptions;
}

void LocalStore::CancelSubscription(const std::string& productId) {
    // The renewed dates must be stored before renewal is switched off. In the example of
    // GetSubscriptions, cancelling on January 20 then lets the subscription run until the 22nd;
    // with the old date it would have ended on the 8th.
    ledger.Subscriptions = GetSubscriptions();
    for (SubscriptionInfo& subscription : ledger.Subscriptions)
        if (subscription.ProductId == productId) subscription.IsAutoRenewing = false;
    Write();
}

// False for consumables even after a purchase, because AddPaid does not put them into Owned.
bool LocalStore::WasItemPurchased(const StoreItem& item) const {
    return std::ranges::count(ledger.Owned, item.ProductId, &StorePurchase::ProductId) > 0;
}

} // namespace Modules::General
