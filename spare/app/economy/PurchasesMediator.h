#pragma once

#include "app/economy/Consumables.h"
#include "app/shop/PurchaseManager.h"

/// For whoever sells something for the game's own money that is more than a price and a reward, or for real money in
/// more ways than through the store. The game itself has nothing like that: it spends and pays where something is
/// bought, and its shop asks the store.
namespace Dodi {

/// Where a purchase was begun. What analysts learn of a purchase says so already.
struct PurchaseActivityInfo {
    std::string id;
    bool isFullVersion = false;
    std::string stickerType;
    std::int32_t selectedItemPosition = -1, hardBalanceCount = -1;

    std::string ToText() const;
    friend bool operator==(const PurchaseActivityInfo&, const PurchaseActivityInfo&) = default;
};

class IPurchaseAction {
public:
    using Complete = std::function<void(PurchaseItemResultCode)>;
    using Failure = std::function<void(PurchaseFailureReason, const std::string& message)>;
    virtual ~IPurchaseAction() = default;
    /// Answers whether it has begun.
    virtual bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) = 0;
};

/// Through the store. What can't begin is told to nobody.
class OriginalPurchaseAction final : public IPurchaseAction {
public:
    explicit OriginalPurchaseAction(IStoreManager& store) : store(store) {}
    bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) override;

private:
    IStoreManager& store;
};

/// Nobody pays.
class PseudoPurchaseAction final : public IPurchaseAction {
public:
    bool TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) override;
};

/// Chooses the way: only those who make the game may have things for nothing.
class PurchaseProvider {
public:
    explicit PurchaseProvider(IStoreManager& store) : original(store) {}
    bool IsPseudoPurchasesAvailable = false;
    IPurchaseAction& PurchaseAction();

private:
    OriginalPurchaseAction original;
    PseudoPurchaseAction pseudo;
};

class IShopItem {
public:
    using Result = std::function<void(PurchaseItemResultCode, PurchaseFailureReason)>;
    virtual ~IShopItem() = default;
    virtual std::string Id() const = 0;
    /// Answers whether it has begun. `finishingPurchase`: the store has been paid already.
    virtual bool TryBuy(Result result, bool finishingPurchase) = 0;
};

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
    /// Answers whether it was bought, and tells either of its success or of its failure. One that doesn't say how it is
    /// bought can't be.
    virtual bool TryBuyAndApply(const std::function<void()>& /*success*/,
                                const std::function<void()>& /*currencySpent*/, const std::function<void()>& failure) {
        failure();
        return false;
    }

private:
    std::string productId;
    int cost, discountPercentage;
};

/// Tells the price of something and what it has brought as one change.
class PurchasesMediator {
public:
    explicit PurchasesMediator(Consumables& consumables) : consumables(consumables) {}

    // Of the last purchase, for what it brings.
    ExpenseType CachedExpenseType = ExpenseType::None;
    std::string CachedReceiveReason = "none", CachedSpendPurpose = "none";

    struct Terms {
        ExpenseType expenseType;
        std::string spendPurpose, receiveReason;
        bool useLastExpenseType = false; // it counts as paid or free like the money that paid for it
    };
    bool TryBuyAndApply(Product& product, const Terms& terms, std::function<void()> success = {},
                        std::function<void()> failure = {});
    /// For real money. `from` is known until it is bought; who has none buys all the same.
    bool TryBuy(const PurchaseActivityInfo* from, IShopItem& item, const Terms& terms, int hardCurrency,
                IShopItem::Result result, bool finishingPurchase = false);

    /// Null when nobody has said where it was begun. Of several purchases that came to nothing the first counts.
    const PurchaseActivityInfo* GetPurchaseActivityInfo(std::string_view shopItemId) const;

private:
    void Begin(const Terms& terms);

    Consumables& consumables;
    std::vector<PurchaseActivityInfo> activities;
};

} // namespace Dodi
