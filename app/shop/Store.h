#pragma once

#include "app/storage/StorageItem.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/app/Completion.h"
#include "engine/content/Config.h"

#include <string>
#include <vector>

namespace Dodi {

/// How the store answers. A deferred purchase is paid later, as when a parent has to agree.
enum class PurchaseItemResultCode { Ok = 0, Failed = 1, Canceled = 2, InvalidState = 4, DeferredPrePurchased = 5 };
enum class PurchaseFailureReason {
    PurchasingUnavailable = 0,
    ExistingPurchasePending = 1,
    UserCancelled = 4,
    Unknown = 7,
};
ENUM_NAMES(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, UserCancelled, Unknown);

/// Something that the store sells for real money.
struct StoreItem {
    std::string Identifier, ProductId; // as the game and as the store call it
    float Tier = 0, RealPrice = 0;     // in dollars, and what this player pays
    std::string CurrencyCode = "USD";
    bool IsConsumable = true; // it can be bought again

    std::string LocalizedPrice() const;
    void Describe(Base::Fields& f);
};

/// The player has paid, and the game has not yet said that he got it.
struct StorePurchase {
    std::string TransactionId, ProductId;
    void Describe(Base::Fields& f) { f("TransactionId", TransactionId)("ProductId", ProductId); }
};

struct StoreAnswer {
    PurchaseItemResultCode Code = PurchaseItemResultCode::Failed;
    std::string TransactionId, Message;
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
    /// Empty until the store can be reached.
    virtual const std::vector<StoreItem>& StoreItems() const = 0;
    virtual bool IsPurchasesInSandbox() const = 0;

    virtual void Purchase(const StoreItem& item, Engine::Completion<StoreAnswer> done) = 0;
    virtual std::vector<StorePurchase> GetPendingPurchases() const = 0;
    virtual void ConfirmPendingPurchase(const std::string& transactionId) = 0;

    /// Null for what it doesn't sell, or not yet.
    const StoreItem* GetStoreItem(std::string_view id) const;
    /// Empty while it is not known.
    std::string GetPrice(std::string_view id) const;
};

class StoreConfig final : public Engine::Config {
public:
    std::vector<StoreItem> Items;
    void Describe(Base::Fields& f) override { f("Items", Items); }
};

/// The store of a computer: nothing costs anything, and all else is as in a real one. It remembers in a file of its own
/// what was paid.
class LocalStore final : public IStoreManager {
public:
    LocalStore(std::vector<StoreItem> items, std::string path);

    /// How it answers.
    PurchaseItemResultCode Answer = PurchaseItemResultCode::Ok;
    /// Whoever had to agree to the deferred purchases has done so.
    void PayDeferred();

    const std::vector<StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return true; }
    void Purchase(const StoreItem& item, Engine::Completion<StoreAnswer> done) override;
    std::vector<StorePurchase> GetPendingPurchases() const override { return books.Paid; }
    void ConfirmPendingPurchase(const std::string& transactionId) override;

private:
    struct Books {
        std::int32_t LastNumber = 0;
        std::vector<StorePurchase> Paid, Deferred;
        void Describe(Base::Fields& f) { f("LastNumber", LastNumber)("Paid", Paid)("Deferred", Deferred); }
    };
    bool Write() const;

    const std::vector<StoreItem> items;
    const std::string path;
    Books books;
};

} // namespace Dodi
