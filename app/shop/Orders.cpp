/*
 * Keeps track of purchases from order to delivery. ShopStorage finds the order that a store's
 * purchase belongs to and recognises purchases already delivered by their keys; Deliveries keeps a
 * second list in a file of its own, which survives a change of the save. The two are linked by
 * DeliveredCount: Remember() raises it, and Keep() notes it for each delivery, so Remember() has
 * to come first. Of() later compares the numbers to see what the save has forgotten.
 */
#include "app/shop/Orders.h"

#include "engine/app/Application.h"
#include "engine/content/JsonFields.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/store/PurchaseReceipt.h"
#include "sdk/utilities/HashUtilities.h"

#include <algorithm>
#include <utility>

namespace Dodi {

namespace {
constexpr std::size_t DeliveriesToKeep = 100, TransactionsToRemember = 100; // stores don't report older ones again
}

// Gives "T1#<hash>", or just "T1" without a proof. Without a transaction the key begins with '#'.
static std::string KeyWith(const std::string& transactionId, const std::string& proof) {
    return transactionId + (proof.empty() ? "" : "#" + Modules::General::HashUtilities::Md5Hash(proof));
}

/// Returns the store's own id of the purchase, if the receipt has one, because the rest of the receipt may change.
/// Otherwise returns the whole text.
static std::string ProofIn(const std::string& text) {
    // Only a text that looks like a JSON object is parsed; anything else is its own proof.
    if (!text.starts_with('{')) return text;
    const Modules::General::PurchaseReceipt receipt(text);
    for (const auto* name : {&receipt.GooglePlayPurchaseToken, &receipt.AmazonReceiptId, &receipt.HuaweiPurchaseToken})
        if (!name->empty()) return *name;
    return text;
}

std::string KeyOf(const StorePurchase& purchase) { return KeyWith(purchase.TransactionId, ProofIn(purchase.Receipt)); }

void ShopStorage::Remember(const std::string& key) {
    const auto known = static_cast<std::int64_t>(DeliveredTransactions.size());
    // A save with 3 keys and a count of 0 gets max(0, 3) + 1 = 4. The count goes on rising when
    // old keys are dropped below.
    DeliveredCount = std::max(DeliveredCount, known) + 1; // older saves have no count
    DeliveredTransactions.push_back(key);
    if (DeliveredTransactions.size() > TransactionsToRemember)
        DeliveredTransactions.erase(DeliveredTransactions.begin());
}

/// Earlier versions saved the transaction alone, or with a hash of the whole receipt.
bool ShopStorage::IsDelivered(const StorePurchase& purchase) const {
    return IsDelivered(KeyOf(purchase)) || IsDelivered(KeyWith(purchase.TransactionId, purchase.Receipt));
}

bool ShopStorage::IsDelivered(const std::string& key) const {
    return std::ranges::any_of(DeliveredTransactions, [&](const std::string& known) {
        // A saved "T1" matches the key "T1#ab", but a saved "T1#ab" doesn't match "T1". Empty
        // entries must be skipped, because the part before '#' is empty for purchases without a
        // transaction, and all of them would match.
        return !known.empty() && (known == key || known == key.substr(0, key.rfind('#')));
    });
}

auto ShopStorage::FindOrder(std::string_view productId, std::string_view transactionId)
    -> std::vector<ShopOrder>::iterator {
    if (const auto known = std::ranges::find(Orders, transactionId, &ShopOrder::TransactionId);
        known != Orders.end() && !transactionId.empty())
        return known;
    const auto newest = std::find_if(Orders.rbegin(), Orders.rend(), [&](const ShopOrder& order) {
        return order.ProductId == productId && order.TransactionId.empty();
    });
    // base() of a reverse iterator points one past its element, hence the step back.
    return newest == Orders.rend() ? Orders.end() : std::prev(newest.base());
}

bool ShopStorageV2::MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) {
    const auto* old = dynamic_cast<const ShopStorageV1*>(&previous);
    if (!old) return false;
    // This version had one order for each product and no transactions, so the order of the list
    // doesn't matter. DeliveredCount stays 0 until Remember() makes up for it.
    for (auto& [productId, item] : old->Orders) Orders.push_back({{item, productId, ""}});
    DeliveredTransactions = old->DeliveredTransactions;
    return true;
}

bool ShopStorage::MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) {
    const auto* old = dynamic_cast<const ShopStorageV2*>(&previous);
    if (!old) return false;
    // The list now tells what IsOwed told. Both lists keep their sequence, so the newest order is
    // still last.
    for (const auto& order : old->Orders) (order.IsOwed ? Owed : Orders).push_back(order);
    DeliveredTransactions = old->DeliveredTransactions;
    DeliveredCount = old->DeliveredCount;
    return true;
}

// --- Deliveries

Deliveries::Deliveries()
    : file(Engine::App().settings.dataFolder + "/deliveries.json",
           Modules::General::TargetSettings::Instance().saveKey) {
    const std::string text = file.Load();
    // Drops whatever was read before the error, so no partial list is used.
    if (!text.empty() && !Engine::FromJsonText(text, deliveries)) deliveries.clear();
}

std::vector<ShopOrder> Deliveries::Of(const Payer& payer, const ShopStorage& save) const {
    std::vector<ShopOrder> ordersOfPayer;
    std::ranges::copy_if(deliveries, std::back_inserter(ordersOfPayer), [&](const Delivery& delivery) {
        // Numbers can be compared only within the same progress. For Number 40 the save still has
        // the key at a count of 139, but not at 140, when 100 newer ones have replaced it.
        const bool isForgotten = delivery.Progress == payer.Progress &&
                                 save.DeliveredCount - delivery.Number >= std::int64_t(TransactionsToRemember);
        return delivery.IsSamePlayer(payer) && !isForgotten;
    });
    return ordersOfPayer;
}

void Deliveries::Keep(const Payer& payer, ShopOrder delivered, const ShopStorage& save) {
    const auto known = std::ranges::find_if(deliveries, [&](const Delivery& other) {
        return other.IsSamePlayer(payer) && other.TransactionId == delivered.TransactionId;
    });
    // Must be read before erase() invalidates `known`. If the flag were lost, CopyToAccount()
    // would copy the purchase again.
    const bool isCopiedToAccount = known != deliveries.end() && known->IsCopiedToAccount;
    if (known != deliveries.end()) deliveries.erase(known);
    deliveries.push_back({std::move(delivered), payer, save.DeliveredCount, isCopiedToAccount});
    Write(false);
}

void Deliveries::CopyToAccount(const std::string& account) {
    std::vector<Delivery> copies;
    for (Delivery& delivery : deliveries) {
        // exchange() sets the flag while testing it, so the original and its copy both carry it.
        // Copies are collected apart, since adding to `deliveries` would invalidate this loop.
        if (!delivery.Account.empty() || std::exchange(delivery.IsCopiedToAccount, true)) continue;
        copies.push_back(delivery);
        copies.back().Account = account;
    }
    if (copies.empty()) return;
    std::ranges::move(copies, std::back_inserter(deliveries));
    Write(true);
}

void Deliveries::Write(bool flushFolder) {
    // Removes the oldest from the front: of 103 entries the first 3. The limit is shared by all
    // players on the device, and copies count too.
    if (deliveries.size() > DeliveriesToKeep) deliveries.erase(deliveries.begin(), deliveries.end() - DeliveriesToKeep);
    file.Save(Engine::ToJson(deliveries).ToText(), flushFolder);
}

void Deliveries::Delete() {
    // The list in memory must go as well, or the next Write() would put it back into the file.
    deliveries.clear();
    file.Delete();
}

} // namespace Dodi
