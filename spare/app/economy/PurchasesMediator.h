#pragma once

#include "app/economy/Consumables.h"
#include "app/shop/PurchaseManager.h"

// Purchases that consist of more than a price and a reward, or that can be paid in other ways than through the store.
// The game does not use them: it spends currency directly, and its shop calls the store.
namespace Dodi {

/// Place where the player has started a purchase.
struct PurchaseActivityInfo {
    std::string id;             // of the item
    bool isFullVersion = false; // whether the shop showed all items, not only the first ones
    std::string stickerType;    // sticker on the item, such as "best"
    /// Index of the item in the shop, and the player's coins before the purchase. -1 = unknown.
    std::int32_t selectedItemPosition = -1, hardBalanceCount = -1;

    std::string ToText() const;
    friend bool operator==(const PurchaseActivityInfo&, const PurchaseActivityInfo&) = default;
};

/// A way to pay for an item of the store.
class IPurchaseAction {
public:
    using Complete = std::function<void(PurchaseItemResultCode)>;
    using Failure = std::function<void(PurchaseFailureReason, const std::string& message)>;
    virtual ~IPurchaseAction() = default;
    /// Returns whether the purchase has begun.
    virtual bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) = 0;
};

/// Buys through the store. If the purchase can't begin, no callback is called.
class OriginalPurchaseAction final : public IPurchaseAction {
public:
    explicit OriginalPurchaseAction(IStoreManager& store) : store(store) {}
    bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) override;

private:
    IStoreManager& store;
};

/// Succeeds without payment. Only needs a network connection.
class PseudoPurchaseAction final : public IPurchaseAction {
public:
    bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) override;
};

/// Chooses the way to pay. Purchases without payment are possible in the development environment only.
class PurchaseProvider {
public:
    explicit PurchaseProvider(IStoreManager& store) : original(store) {}
    bool IsPseudoPurchasesAvailable = false;
    IPurchaseAction& PurchaseAction();

private:
    OriginalPurchaseAction original;
    PseudoPurchaseAction pseudo;
};

/// Item of the shop that is sold for real money.
class IShopItem {
public:
    using Result = std::function<void(PurchaseItemResultCode, PurchaseFailureReason)>;
    virtual ~IShopItem() = default;
    virtual std::string Id() const = 0;
    /// Returns whether the purchase has begun. With `finishingPurchase` the store has been paid already.
    virtual bool TryBuy(Result result, bool finishingPurchase) = 0;
};

/// Something that the player buys with the game's own currency.
class Product {
public:
    Product(std::string productId, int cost, int discountPercentage = 0)
        : productId(std::move(productId)), cost(cost), discountPercentage(discountPercentage) {}
    virtual ~Product() = default;

    const std::string& ProductId() const { return productId; }
    int Cost() const { return cost; }
    int DiscountPercentage() const { return discountPercentage; }
    virtual int Count() const { return 0; }

    virtual void Apply() = 0;
    /// Buys the product, and returns whether that has succeeded. Calls either `success` or `failure`. Fails unless a
    /// derived class overrides it.
    virtual bool TryBuyAndApply(const std::function<void()>& /*success*/,
                                const std::function<void()>& /*currencySpent*/, const std::function<void()>& failure) {
        failure();
        return false;
    }

private:
    std::string productId;
    int cost, discountPercentage;
};

/// Makes purchases in which the price and the received content count as one change of the player's consumables.
class PurchasesMediator {
public:
    explicit PurchasesMediator(Consumables& consumables) : consumables(consumables) {}

    // Terms of the last purchase, for the rewards that it brings.
    ExpenseType CachedExpenseType = ExpenseType::None;
    std::string CachedReceiveReason = "none", CachedSpendPurpose = "none";

    struct Terms {
        ExpenseType expenseType;
        std::string spendPurpose, receiveReason;
        bool useLastExpenseType = false; // takes the type from the currency that was spent
    };
    bool TryBuyAndApply(Product& product, const Terms& terms, std::function<void()> success = {},
                        std::function<void()> failure = {});
    /// Buys an item for real money. `from` is stored until the item is bought, together with `hardBalance`, the coins
    /// that the player has. `from` may be null.
    bool TryBuy(const PurchaseActivityInfo* from, IShopItem& item, const Terms& terms, int hardBalance,
                IShopItem::Result result, bool finishingPurchase = false);

    /// Returns null if the place is unknown. If several purchases of the item were not finished, returns the place of
    /// the first.
    const PurchaseActivityInfo* GetPurchaseActivityInfo(std::string_view shopItemId) const;

private:
    void Begin(const Terms& terms);

    Consumables& consumables;
    std::vector<PurchaseActivityInfo> activities;
};

} // namespace Dodi
