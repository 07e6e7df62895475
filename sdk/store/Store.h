#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/app/Completion.h"
#include "engine/content/Config.h"

#include <algorithm>
#include <string>
#include <vector>

namespace Modules::General {

/// Result of a purchase. DeferredPrePurchased: will be paid later, for example after a parent has agreed.
enum class PurchaseItemResultCode { Ok = 0, Failed = 1, Canceled = 2, InvalidState = 4, DeferredPrePurchased = 5 };
ENUM_NAMES(PurchaseItemResultCode, Ok, Failed, Canceled, InvalidState, DeferredPrePurchased);

enum class RestorePurchasesResultCode { Ok, Failed, InvalidState };
ENUM_NAMES(RestorePurchasesResultCode, Ok, Failed, InvalidState);

/// Consumables can be bought repeatedly, non-consumables once; subscriptions are valid for a period.
enum class ProductType { Consumable, NonConsumable, Subscription };
ENUM_NAMES(ProductType, Consumable, NonConsumable, Subscription);
enum class SubscriptionType { None, Weekly, Monthly, Yearly };
ENUM_NAMES(SubscriptionType, None, Weekly, Monthly, Yearly);

/// Whether the data of a product comes from the store (Actual), or from the config (Outdated). The other values are not
/// used.
enum class StoreItemStatus { None, Actual, Outdated, Invalid };
ENUM_NAMES(StoreItemStatus, None, Actual, Outdated, Invalid);

/// Stores. The numbers are used in configs.
enum class StoreType : std::int32_t {
    GooglePlay = 1,
    Amazon = 2,
    Huawei = 4,
    MacAppStore = 6,
    AppleAppStore = 7,
    Fake = 9, // store of desktop builds, where everything is free
};
ENUM_NAMES(StoreType, GooglePlay, Amazon, Huawei, MacAppStore, AppleAppStore, Fake);

/// Id of a product in one store. Unless `isFullId` is set, the id of the application is put before it.
struct StoreIdInfo {
    StoreType storeType = StoreType::Fake;
    std::string storeId, parentId;
    bool isFullId = false;
    void Describe(Base::Fields& f) { FIELDS(f, storeType, storeId, parentId, isFullId); }
};

/// Product that is sold for real money.
struct StoreItem {
    std::string Identifier, ProductId; // ids in the game and in the store
    std::int32_t Tier = 0;             // price category, see TierPrice()
    float RealPrice = 0;               // price for this player; 0 = unknown
    std::string CurrencyCode = "USD";
    ProductType ItemType = ProductType::Consumable;
    SubscriptionType Period = SubscriptionType::None;
    std::string Title = {}, Description = {}; // from the store, in the player's language
    std::vector<StoreIdInfo> storeSpecificIds = {};
    std::string ParentProductId = {}; // some stores sell subscriptions as parts of a parent product

    StoreItemStatus Status = StoreItemStatus::Outdated;
    bool IsPriceActual() const { return Status == StoreItemStatus::Actual; }

    /// Sets ProductId and ParentProductId for this store.
    void SetStoreIds(StoreType store, const std::string& application);
    bool HasParentProduct() const { return !ParentProductId.empty(); }
    /// Also accepts the last part of the parent product's id.
    bool IsIdentifierEqualsTo(std::string_view identifier) const;
    bool IsProductIdEqualsTo(std::string_view productId) const;
    /// In dollars.
    float TierPrice() const;
    bool IsConsumable() const { return ItemType == ProductType::Consumable; }
    bool IsNonConsumable() const { return ItemType == ProductType::NonConsumable; }
    bool IsSubscription() const { return ItemType == ProductType::Subscription; }
    std::string LocalizedPrice() const;
    void Describe(Base::Fields& f);
};

/// Event: the list of the player's permanent purchases may have changed.
struct PurchasesListUpdated {};

/// Paid purchase that the game has not confirmed yet (see ConfirmPendingPurchase).
struct StorePurchase {
    std::string TransactionId, ProductId;
    std::string Receipt; // see PurchaseReceipt
    void Describe(Base::Fields& f) { FIELDS(f, TransactionId, ProductId, Receipt); }
};

struct StoreAnswer {
    PurchaseItemResultCode Code = PurchaseItemResultCode::Failed;
    std::string TransactionId, Message, Receipt;
};

/// Current or former subscription of the player.
struct SubscriptionInfo {
    std::string ProductId;
    Base::DateTime PurchaseDate, ExpirationDate;
    bool IsFreeTrial = false, IsAutoRenewing = true;
    std::string TransactionId, Receipt; // in some stores those of the first period

    bool IsActiveAt(Base::DateTime time) const { return PurchaseDate <= time && time <= ExpirationDate; }
    bool IsExpired(Base::DateTime now) const { return now > ExpirationDate; }
    /// Whether the subscription will end at its ExpirationDate instead of being renewed.
    bool IsCancelled() const { return !IsAutoRenewing; }
    Base::TimeSpan RemainingTime(Base::DateTime now) const { return std::max(ExpirationDate - now, Base::TimeSpan()); }
    void Describe(Base::Fields& f);
};

/// Interface to the device's store. The store keeps each purchase as pending until the game confirms that the player
/// has received it.
class IStoreManager {
public:
    virtual ~IStoreManager() = default;

    /// The store can be reached now, and prices are known.
    Base::Signal<> OnPricesReady;
    /// A purchase was paid without Purchase() running, such as a deferred one.
    Base::Signal<> OnPurchaseArrived;

    bool IsPricesReady() const { return !StoreItems().empty(); }
    virtual StoreType Kind() const { return StoreType::Fake; }
    /// Id of the player in the store; may be empty.
    virtual std::string UserId() const { return {}; }
    /// Products with their prices. Empty until the store can be reached.
    virtual const std::vector<StoreItem>& StoreItems() const = 0;
    virtual bool IsPurchasesInSandbox() const = 0;

    /// Buys a product. `payload` is saved with the purchase (see PurchaseReports::DeveloperPayload).
    virtual void Purchase(const StoreItem& item, const std::string& payload, Engine::Completion<StoreAnswer> done) = 0;
    virtual std::vector<StorePurchase> GetPendingPurchases() const = 0;
    virtual void ConfirmPendingPurchase(const std::string& transactionId) = 0;
    /// Whether the purchase is paid but not confirmed, or still has to be paid.
    virtual bool IsUnderWay(const std::string& transactionId) const;

    /// Permanent purchases of the player, from all devices. If the store fails, the list may be incomplete.
    struct Restored {
        bool IsComplete = false;
        std::vector<StorePurchase> Purchases;
    };
    virtual void RestorePurchases(Engine::Completion<Restored> done) { done({true, {}}); }
    /// Current state of all subscriptions, including expired ones.
    virtual std::vector<SubscriptionInfo> GetSubscriptions() const { return {}; }
    /// Whether the player has ever bought this item.
    virtual bool WasItemPurchased(const StoreItem& /*item*/) const { return false; }

    /// Finds a product by its id in the game or in the store. Null if there is none, or if the store cannot be reached
    /// yet.
    const StoreItem* GetStoreItem(std::string_view id) const;
    /// Returns the price as a text for players, or an empty one if it is unknown.
    std::string GetPrice(std::string_view id) const;

    /// Whether the player owns a non-consumable, or has an active subscription. Always false for consumables.
    bool IsStoreItemPurchased(std::string_view id) const;
    std::vector<SubscriptionInfo> GetActiveSubscriptions() const;
    bool HasAnyActiveSubscription() const { return !GetActiveSubscriptions().empty(); }
    /// True if the player has never had this subscription, or is in the free trial now.
    bool IsSubscriptionTrialAvailable(std::string_view id) const;

protected:
    /// All products, even if the store cannot be reached.
    virtual const std::vector<StoreItem>& AllItems() const { return StoreItems(); }
    const StoreItem* FindInAllItems(std::string_view id) const;
    /// Saves that the player owns a non-consumable, so that this is known offline, too.
    static void SaveOwned(const StoreItem& item);
};

class StoreConfig final : public Engine::Config {
public:
    std::vector<StoreItem> Items;
    /// Whether the parent product is bought instead of a part of it.
    bool shouldPurchaseParentProduct = false;
    std::string appStoreAppId; // id of the game
    void Describe(Base::Fields& f) override { FIELDS(f, Items, shouldPurchaseParentProduct, appStoreAppId); }
};

/// Store of desktop builds: everything is free. Otherwise like a real store: it needs a network, and saves purchases in
/// a file of its own.
class LocalStore final : public IStoreManager {
public:
    LocalStore(std::vector<StoreItem> items, std::string path);

    /// Result of all following purchases; for tests.
    PurchaseItemResultCode Answer = PurchaseItemResultCode::Ok;
    bool ShouldPurchaseParentProduct = false;
    /// Pays all deferred purchases.
    void PayDeferred();
    /// Cancels a subscription, which then ends at its ExpirationDate.
    void CancelSubscription(const std::string& productId);

    const std::vector<StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return true; }
    void Purchase(const StoreItem& item, const std::string& payload, Engine::Completion<StoreAnswer> done) override;
    std::vector<StorePurchase> GetPendingPurchases() const override { return ledger.Paid; }
    void ConfirmPendingPurchase(const std::string& transactionId) override;
    bool IsUnderWay(const std::string& transactionId) const override;
    void RestorePurchases(Engine::Completion<Restored> done) override;
    std::vector<SubscriptionInfo> GetSubscriptions() const override;
    bool WasItemPurchased(const StoreItem& item) const override;

protected:
    const std::vector<StoreItem>& AllItems() const override { return allItems; }

private:
    struct Ledger {
        std::vector<StorePurchase> Paid, Deferred;
        std::vector<StorePurchase> Owned; // non-consumables, and the first purchase of each subscription
        std::vector<SubscriptionInfo> Subscriptions;
        void Describe(Base::Fields& f) { FIELDS(f, Paid, Deferred, Owned, Subscriptions); }
    };
    void FillItems();
    /// Called when the network is back. Fills the list of products, unless that was done before.
    void Open();
    void AddPaid(const StorePurchase& purchase);
    bool Write() const;

    const std::vector<StoreItem> allItems;
    std::vector<StoreItem> items; // empty until the store has been reached
    const std::string path;
    Ledger ledger;
    Base::Connection network;
};

} // namespace Modules::General
