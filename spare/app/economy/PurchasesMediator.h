#pragma once

#include "app/economy/Consumables.h"

#include <functional>

/// For whoever sells something for the game's own money that is more than a price and a reward. The game itself has
/// nothing like that: it spends and pays where something is bought.
namespace Dodi {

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

/// Tells the price of a product and what it has brought as one change.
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

private:
    Consumables& consumables;
};

} // namespace Dodi
