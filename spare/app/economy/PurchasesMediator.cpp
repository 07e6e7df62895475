#include "spare/app/economy/PurchasesMediator.h"

namespace Dodi {

bool PurchasesMediator::TryBuyAndApply(Product& product, const Terms& terms, std::function<void()> success,
                                       std::function<void()> failure) {
    CachedExpenseType = terms.expenseType;
    CachedReceiveReason = terms.receiveReason;
    CachedSpendPurpose = terms.spendPurpose;
    consumables.BeginPurchase();
    const auto end = [this](std::function<void()> told) {
        return [this, told = std::move(told)] {
            if (told) told();
            consumables.EndPurchase();
        };
    };
    const auto spent = [this, isLike = terms.useLastExpenseType] {
        if (isLike) CachedExpenseType = consumables.LastExpenseType();
    };
    return product.TryBuyAndApply(end(std::move(success)), spent, end(std::move(failure)));
}

} // namespace Dodi
