#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/app/Completion.h"
#include "engine/content/Config.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace Modules::General {

/// How the store answers. A deferred purchase is paid later, as when a parent has to agree.
enum class PurchaseItemResultCode { Ok = 0, Failed = 1, Canceled = 2, InvalidState = 4, DeferredPrePurchased = 5 };
ENUM_NAMES(PurchaseItemResultCode, Ok, Failed, Canceled, InvalidState, DeferredPrePurchased);

enum class RestorePurchasesResultCode { Ok, Failed, InvalidState };
ENUM_NAMES(RestorePurchasesResultCode, Ok, Failed, InvalidState);

/// The second is bought once, the third for a time.
enum class ProductType { Consumable, NonConsumable, Subscription };
ENUM_NAMES(ProductType, Consumable, NonConsumable, Subscription);
enum class SubscriptionType { None, Weekly, Monthly, Yearly };
ENUM_NAMES(SubscriptionType, None, Weekly, Monthly, Yearly);

/// Whether what is known of a product comes from the store.
enum class StoreItemStatus { None, Actual, Outdated, Invalid };
ENUM_NAMES(StoreItemStatus, None, Actual, Outdated, Invalid);

/// Where a phone or a computer buys.
enum class StoreType : std::int32_t {
    GooglePlay = 1,
    Amazon = 2,
    Huawei = 4,
    MacAppStore = 6,
    AppleAppStore = 7,
    Fake = 9, // on a desktop nothing costs anything
};
ENUM_NAMES(StoreType, GooglePlay, Amazon, Huawei, MacAppStore, AppleAppStore, Fake);

/// What one of the stores calls a product. Without `isFullId` the name of the application goes before it.
struct StoreIdInfo {
    StoreType storeType = StoreType::Fake;
    std::string storeId, parentId;
    bool isFullId = false;
    void Describe(Base::Fields& f) { FIELDS(f, storeType, storeId, parentId, isFullId); }
};

/// Something that the store sells for real money.
struct StoreItem {
    std::string Identifier, ProductId; // as the game and as the store call it; the second may be made of the first
    std::int32_t Tier = 0;             // a step in the list of prices
    float RealPrice = 0;               // what this player pays; 0 while only the tier is known
    std::string CurrencyCode = "USD";
    ProductType ItemType = ProductType::Consumable;
    SubscriptionType Period = SubscriptionType::None;
    std::string Title = {}, Description = {}; // as the store shows it, in the player's language
    std::vector<StoreIdInfo> storeSpecificIds = {};
    std::string ParentProductId = {}; // Amazon sells subscriptions as parts of another product

    StoreItemStatus Status = StoreItemStatus::Outdated;
    bool IsPriceActual() const { return Status == StoreItemStatus::Actual; }

    /// The names that it has in this store.
    void TakeIdsOf(StoreType store, const std::string& application);
    bool HasParentProduct() const { return !ParentProductId.empty(); }
    /// The last part of the other product's name will do, too.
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

/// The player may own something more, such as a game without ads.
struct PurchasesListUpdated {};

/// The player has paid, and the game has not yet said that he got it.
struct StorePurchase {
    std::string TransactionId, ProductId;
    std::string Receipt; // see PurchaseReceipt
    void Describe(Base::Fields& f) { FIELDS(f, TransactionId, ProductId, Receipt); }
};

struct StoreAnswer {
    PurchaseItemResultCode Code = PurchaseItemResultCode::Failed;
    std::string TransactionId, Message, Receipt;
};

/// A subscription that the player has, or had.
struct SubscriptionInfo {
    std::string ProductId;
    Base::DateTime PurchaseDate, ExpirationDate;
    bool IsFreeTrial = false, IsAutoRenewing = true;
    std::string TransactionId, Receipt; // in Apple's stores the first one, however often it was renewed

    bool IsActiveAt(Base::DateTime time) const { return PurchaseDate <= time && time <= ExpirationDate; }
    bool IsExpired(Base::DateTime now) const { return now > ExpirationDate; }
    /// It ends when its time is up.
    bool IsCancelled() const { return !IsAutoRenewing; }
    Base::TimeSpan RemainingTime(Base::DateTime now) const { return std::max(ExpirationDate - now, Base::TimeSpan()); }
    void Describe(Base::Fields& f);
};

/// The store of the device. It keeps a purchase until the game confirms that the player has got it.
class IStoreManager {
public:
    virtual ~IStoreManager() = default;

    /// The store has told its prices.
    Base::Signal<> OnPricesReady;
    /// Something was paid outside of `Purchase`.
    Base::Signal<> OnPurchaseArrived;

    bool IsPricesReady() const { return !StoreItems().empty(); }
    virtual StoreType Kind() const { return StoreType::Fake; }
    /// As whom the store knows the player, where it says so.
    virtual std::string UserId() const { return {}; }
    /// Empty until the store can be reached.
    virtual const std::vector<StoreItem>& StoreItems() const = 0;
    virtual bool IsPurchasesInSandbox() const = 0;

    /// The payload stays with the purchase: who has bought it, and where.
    virtual void Purchase(const StoreItem& item, const std::string& payload, Engine::Completion<StoreAnswer> done) = 0;
    virtual std::vector<StorePurchase> GetPendingPurchases() const = 0;
    virtual void ConfirmPendingPurchase(const std::string& transactionId) = 0;
    /// It is paid and not confirmed, or still to be paid.
    virtual bool IsUnderWay(const std::string& transactionId) const;

    /// What the player owns for good, on whatever device he bought it. A store that fails has perhaps told some before.
    struct Restored {
        bool IsComplete = false;
        std::vector<StorePurchase> Purchases;
    };
    virtual void RestorePurchases(Engine::Completion<Restored> done) { done({true, {}}); }
    /// The latest state of each.
    virtual std::vector<SubscriptionInfo> GetSubscriptions() const { return {}; }
    /// Ever, also what has long expired.
    virtual bool WasItemPurchased(const StoreItem& /*item*/) const { return false; }

    /// Null for what it doesn't sell, or not yet. Its name in the store will do, too.
    const StoreItem* GetStoreItem(std::string_view id) const;
    /// Empty while it is not known.
    std::string GetPrice(std::string_view id) const;

    /// Things that are used up are never owned, subscriptions while they run.
    bool IsStoreItemPurchased(std::string_view id) const;
    std::vector<SubscriptionInfo> GetActiveSubscriptions() const;
    bool HasAnyActiveSubscription() const { return !GetActiveSubscriptions().empty(); }
    /// Who has never had it, or tries it now.
    bool IsSubscriptionTrialAvailable(std::string_view id) const;

protected:
    /// All that it sells, also while it can't be reached.
    virtual const std::vector<StoreItem>& Range() const { return StoreItems(); }
    const StoreItem* FindInRange(std::string_view id) const;
    /// Whoever buys or restores a thing owns it, also where the store cannot be reached.
    static void RememberOwned(const StoreItem& item);
};

class StoreConfig final : public Engine::Config {
public:
    std::vector<StoreItem> Items;
    /// Who buys a part of another product pays for that one.
    bool shouldPurchaseParentProduct = false;
    std::string appStoreAppId; // of the game
    void Describe(Base::Fields& f) override { FIELDS(f, Items, shouldPurchaseParentProduct, appStoreAppId); }
};

/// The store of a computer: nothing costs anything, and all else is as in a real one. It opens as soon as there is a
/// network, and remembers in a file of its own what was paid.
class LocalStore final : public IStoreManager {
public:
    LocalStore(std::vector<StoreItem> items, std::string path);

    /// How it answers.
    PurchaseItemResultCode Answer = PurchaseItemResultCode::Ok;
    bool ShouldPurchaseParentProduct = false;
    /// Whoever had to agree to the deferred purchases has done so.
    void PayDeferred();
    /// The player ends it: it runs until it expires.
    void CancelSubscription(const std::string& productId);

    const std::vector<StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return true; }
    void Purchase(const StoreItem& item, const std::string& payload, Engine::Completion<StoreAnswer> done) override;
    std::vector<StorePurchase> GetPendingPurchases() const override { return books.Paid; }
    void ConfirmPendingPurchase(const std::string& transactionId) override;
    bool IsUnderWay(const std::string& transactionId) const override;
    void RestorePurchases(Engine::Completion<Restored> done) override;
    std::vector<SubscriptionInfo> GetSubscriptions() const override;
    bool WasItemPurchased(const StoreItem& item) const override;

protected:
    const std::vector<StoreItem>& Range() const override { return range; }

private:
    struct Books {
        std::vector<StorePurchase> Paid, Deferred;
        std::vector<StorePurchase> Owned; // all that can be bought only once, and each subscription that there was
        std::vector<SubscriptionInfo> Subscriptions;
        void Describe(Base::Fields& f) { FIELDS(f, Paid, Deferred, Owned, Subscriptions); }
    };
    void Fill();
    void Open();
    void Paid(const StorePurchase& purchase);
    bool Write() const;

    const std::vector<StoreItem> range;
    std::vector<StoreItem> items; // none while it is closed
    const std::string path;
    Books books;
    Base::Connection network;
};

} // namespace Modules::General
