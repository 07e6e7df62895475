#include "sdk/store/Store.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/time/Clock.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>

namespace Modules::General {

using Base::DateTime;

namespace {

DateTime Now() { return Engine::App().clock.UtcNow(); }

DateTime EndOf(DateTime begin, SubscriptionType period) {
    if (period == SubscriptionType::Weekly) return begin + Base::TimeSpan::FromDays(7);
    return begin.AddMonths(period == SubscriptionType::Yearly ? 12 : 1);
}

} // namespace

std::string StoreItem::LocalizedPrice() const { return CurrencyCode + " " + Base::ToText(RealPrice, "F2"); }

void StoreItem::Describe(Base::Fields& f) {
    f("Identifier", Identifier)("ProductId", ProductId)("Tier", Tier)("RealPrice", RealPrice);
    f("CurrencyCode", CurrencyCode)("ItemType", ItemType)("Period", Period);
}

void SubscriptionInfo::Describe(Base::Fields& f) {
    f("ProductId", ProductId)("PurchaseDate", PurchaseDate)("ExpirationDate", ExpirationDate);
    f("IsFreeTrial", IsFreeTrial)("IsAutoRenewing", IsAutoRenewing)("TransactionId", TransactionId);
    f("Receipt", Receipt);
}

// --- any store

const StoreItem* IStoreManager::GetStoreItem(std::string_view id) const {
    for (const auto name : {&StoreItem::Identifier, &StoreItem::ProductId})
        if (const auto item = std::ranges::find(StoreItems(), id, name); item != StoreItems().end()) return &*item;
    return nullptr;
}

std::string IStoreManager::GetPrice(std::string_view id) const {
    const StoreItem* item = GetStoreItem(id);
    return item ? item->LocalizedPrice() : "";
}

void IStoreManager::RememberOwned(const StoreItem& item) {
    if (item.ItemType == ProductType::NonConsumable) CustomPrefs::Set(item.ProductId, 1);
}

bool IStoreManager::IsStoreItemPurchased(std::string_view id) const {
    const StoreItem* item = GetStoreItem(id);
    if (!item || item->IsConsumable()) return false;
    if (!item->IsSubscription()) return CustomPrefs::Get<int>(item->ProductId) != 0;
    return std::ranges::count(GetActiveSubscriptions(), item->ProductId, &SubscriptionInfo::ProductId) > 0;
}

std::vector<SubscriptionInfo> IStoreManager::GetActiveSubscriptions() const {
    auto active = GetSubscriptions();
    std::erase_if(active, [now = Now()](auto& subscription) { return !subscription.IsActiveAt(now); });
    return active;
}

bool IStoreManager::IsSubscriptionTrialAvailable(std::string_view id) const {
    const StoreItem* item = GetStoreItem(id);
    if (!item || !item->IsSubscription()) return false;
    return !WasItemPurchased(*item) || std::ranges::any_of(GetSubscriptions(), [item](auto& subscription) {
        return subscription.ProductId == item->ProductId && subscription.IsFreeTrial;
    });
}

// --- that of a computer

LocalStore::LocalStore(std::vector<StoreItem> items, std::string path)
    : items(std::move(items)), path(std::move(path)) {
    if (const auto text = Engine::Files::Read(this->path))
        if (!Engine::FromJsonText(*text, books)) Engine::Log::Error("The books of the store are damaged");
}

bool LocalStore::Write() const {
    return Engine::Files::Write(path, Engine::ToJson(books).ToText()) == Engine::FileResult::Done;
}

void LocalStore::Purchase(const StoreItem& item, Engine::Completion<StoreAnswer> done) {
    const bool isDeferred = Answer == PurchaseItemResultCode::DeferredPrePurchased;
    if (!isDeferred && Answer != PurchaseItemResultCode::Ok) return done({Answer, "", "", ""});
    const Books before = books;
    StorePurchase purchase{"local." + std::to_string(++books.LastNumber), item.ProductId, ""};
    purchase.Receipt = Engine::Json::Object({{"Store", "fake"},
                                             {"TransactionID", purchase.TransactionId},
                                             {"Payload", "{\"productId\":\"" + purchase.ProductId + "\"}"}})
                           .ToText();
    isDeferred ? books.Deferred.push_back(purchase) : Paid(purchase);
    if (!Write()) {
        books = before;
        return done({PurchaseItemResultCode::Failed, "", "The store cannot write its books", ""});
    }
    done({Answer, purchase.TransactionId, "", purchase.Receipt});
}

void LocalStore::Paid(const StorePurchase& purchase) {
    books.Paid.push_back(purchase);
    const StoreItem* item = GetStoreItem(purchase.ProductId);
    if (!item || item->IsConsumable()) return;
    RememberOwned(*item);
    const bool isFirst = !WasItemPurchased(*item);
    if (isFirst) books.Owned.push_back(purchase);
    if (!item->IsSubscription()) return;
    std::erase_if(books.Subscriptions, [item](auto& old) { return old.ProductId == item->ProductId; });
    books.Subscriptions.push_back({.ProductId = item->ProductId,
                                   .PurchaseDate = Now(),
                                   .ExpirationDate = EndOf(Now(), item->Period),
                                   .IsFreeTrial = isFirst,
                                   .TransactionId = purchase.TransactionId,
                                   .Receipt = purchase.Receipt});
}

void LocalStore::PayDeferred() {
    for (const StorePurchase& purchase : std::exchange(books.Deferred, {})) Paid(purchase);
    Write();
    OnPurchaseArrived.Raise();
}

void LocalStore::ConfirmPendingPurchase(const std::string& transactionId) {
    if (std::erase_if(books.Paid, [&](auto& purchase) { return purchase.TransactionId == transactionId; })) Write();
}

void LocalStore::RestorePurchases(Engine::Completion<Restored> done) {
    if (Answer != PurchaseItemResultCode::Ok) return done({});
    std::vector<StorePurchase> owned;
    for (const StorePurchase& purchase : books.Owned) {
        const StoreItem* item = GetStoreItem(purchase.ProductId);
        if (!item) continue;
        RememberOwned(*item);
        if (IsStoreItemPurchased(item->Identifier)) owned.push_back(purchase);
    }
    done(std::move(owned));
}

/// They go on by themselves, and only the first period is a trial.
std::vector<SubscriptionInfo> LocalStore::GetSubscriptions() const {
    auto all = books.Subscriptions;
    for (SubscriptionInfo& subscription : all) {
        const StoreItem* item = GetStoreItem(subscription.ProductId);
        while (item && subscription.IsAutoRenewing && subscription.ExpirationDate < Now()) {
            subscription.ExpirationDate = EndOf(subscription.ExpirationDate, item->Period);
            subscription.IsFreeTrial = false;
        }
    }
    return all;
}

void LocalStore::CancelSubscription(const std::string& productId) {
    books.Subscriptions = GetSubscriptions();
    for (SubscriptionInfo& subscription : books.Subscriptions)
        if (subscription.ProductId == productId) subscription.IsAutoRenewing = false;
    Write();
}

bool LocalStore::WasItemPurchased(const StoreItem& item) const {
    return std::ranges::count(books.Owned, item.ProductId, &StorePurchase::ProductId) > 0;
}

} // namespace Modules::General
