/*
 * Looks up products and prices, and plays the part of a real store with books kept in a JSON file.
 * A purchase goes into the paid or the deferred list and stays there until it is confirmed, or
 * until the deferred ones are paid and move over. The books are written before a purchase is
 * answered, so a paid one is still pending after a restart.
 */
#include "app/shop/Store.h"

#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"

#include <algorithm>

namespace Dodi {

std::string StoreItem::LocalizedPrice() const { return CurrencyCode + " " + Base::ToText(RealPrice, "F2"); }

void StoreItem::Describe(Base::Fields& f) {
    f("Identifier", Identifier)("ProductId", ProductId)("Tier", Tier)("RealPrice", RealPrice);
    f("CurrencyCode", CurrencyCode)("IsConsumable", IsConsumable);
}

// The pointer leads into the store's own list, so it must not be kept beyond a change of that
// list.
const StoreItem* IStoreManager::GetStoreItem(std::string_view id) const {
    const auto item = std::ranges::find(StoreItems(), id, &StoreItem::Identifier);
    return item == StoreItems().end() ? nullptr : &*item;
}

std::string IStoreManager::GetPrice(std::string_view id) const {
    const StoreItem* item = GetStoreItem(id);
    return item ? item->LocalizedPrice() : "";
}

LocalStore::LocalStore(std::vector<StoreItem> items, std::string path)
    : items(std::move(items)), path(std::move(path)) {
    // The parameter has been moved from and hides the member, hence `this->`. Without a file the
    // books stay empty, and the first transaction is "local.1".
    if (const auto text = Engine::Files::Read(this->path))
        if (!Engine::FromJsonText(*text, books)) Engine::Log::Error("The books of the store are damaged");
}

bool LocalStore::Write() const {
    return Engine::Files::Write(path, Engine::ToJson(books).ToText()) == Engine::FileResult::Done;
}

void LocalStore::Purchase(const StoreItem& item, Engine::Completion<StoreAnswer> done) {
    const bool isDeferred = Answer == PurchaseItemResultCode::DeferredPrePurchased;
    if (!isDeferred && Answer != PurchaseItemResultCode::Ok) return done({Answer, "", ""});
    const StorePurchase purchase{"local." + std::to_string(++books.LastNumber), item.ProductId};
    auto& book = isDeferred ? books.Deferred : books.Paid;
    book.push_back(purchase);
    if (!Write()) {
        // The entry is taken back, but its number stays used: if "local.6" could not be written,
        // the next attempt is "local.7".
        book.pop_back();
        return done({PurchaseItemResultCode::Failed, "", "The store cannot write its books"});
    }
    done({Answer, purchase.TransactionId, ""});
}

void LocalStore::PayDeferred() {
    books.Paid.insert(books.Paid.end(), books.Deferred.begin(), books.Deferred.end());
    books.Deferred.clear();
    Write();
    OnPurchaseArrived.Raise();
}

void LocalStore::ConfirmPendingPurchase(const std::string& transactionId) {
    // An unknown id removes nothing and causes no write, so confirming twice does no harm.
    // Deferred purchases are not searched.
    if (std::erase_if(books.Paid, [&](auto& purchase) { return purchase.TransactionId == transactionId; })) Write();
}

} // namespace Dodi
