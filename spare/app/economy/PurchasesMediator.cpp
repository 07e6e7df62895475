/*
 * Carries out purchases with real money or game currency and brackets each one between
 * BeginPurchase() and EndPurchase() of the consumables. The mediator first caches the terms, then
 * hands the product or shop item callbacks that run the caller's code and close the bracket.
 * Separately, PurchaseProvider picks the store or the free way to pay. Callbacks keep a pointer to
 * the mediator, so it must outlive every purchase under way.
 */
#include "spare/app/economy/PurchasesMediator.h"

#include "app/configs/Environment.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/net/Web.h"

#include <algorithm>

namespace Dodi {

std::string PurchaseActivityInfo::ToText() const {
    return Base::Format("id={0}, isFullVersion={1}, stickerType={2}, selectedItemPosition={3}, hardBalanceCount={4}",
                        id, Base::ToText(isFullVersion), stickerType, selectedItemPosition, hardBalanceCount);
}

// --- ways to pay

bool OriginalPurchaseAction::TryBuy(const StoreItem* item, const Complete& onComplete, const Failure& onFailure) {
    if (!item || !Engine::App().web.IsOnline()) return false;
    // Copies both callbacks, since the answer may come after this function has returned.
    const auto onAnswer = [onComplete, onFailure](const StoreAnswer& answer) {
        using enum PurchaseItemResultCode;
        // A deferred purchase also counts as complete here, so `onComplete` must look at the code.
        if (answer.Code == Ok || answer.Code == DeferredPrePurchased) return onComplete(answer.Code);
        onFailure(ReasonOf(answer), answer.Message);
    };
    store.Purchase(*item, "", Engine::Completion<StoreAnswer>(onAnswer, {}));
    return true;
}

// Calls one callback before returning, even offline, where OriginalPurchaseAction calls none.
bool PseudoPurchaseAction::TryBuy(const StoreItem*, const Complete& onComplete, const Failure& onFailure) {
    const bool isOnline = Engine::App().web.IsOnline();
    if (isOnline)
        onComplete(PurchaseItemResultCode::Ok);
    else
        onFailure(PurchaseFailureReason::Unknown, "");
    return isOnline;
}

IPurchaseAction& PurchaseProvider::PurchaseAction() {
    const bool isPseudo = IsPseudoPurchasesAvailable && Environment::Settings().environmentType == EnvironmentType::Dev;
    // The cast gives both branches a common type; the two actions are unrelated classes otherwise.
    return isPseudo ? static_cast<IPurchaseAction&>(pseudo) : original;
}

// --- the mediator

void PurchasesMediator::Begin(const Terms& terms) {
    CachedExpenseType = terms.expenseType;
    CachedReceiveReason = terms.receiveReason;
    CachedSpendPurpose = terms.spendPurpose;
    consumables.BeginPurchase();
}

bool PurchasesMediator::TryBuyAndApply(Product& product, const Terms& terms, std::function<void()> success,
                                       std::function<void()> failure) {
    Begin(terms);
    // The callback runs before EndPurchase(), so rewards it grants still belong to the purchase.
    // An empty callback is allowed.
    const auto thenEndPurchase = [this](std::function<void()> callback, bool isBought) {
        return [this, callback = std::move(callback), isBought] {
            if (callback) callback();
            consumables.EndPurchase(isBought);
        };
    };
    // Must be called before `success` if the rewards are to see the type of the currency spent.
    const auto onCurrencySpent = [this, useLastExpenseType = terms.useLastExpenseType] {
        if (useLastExpenseType) CachedExpenseType = consumables.LastExpenseType();
    };
    return product.TryBuyAndApply(thenEndPurchase(std::move(success), true), onCurrencySpent,
                                  thenEndPurchase(std::move(failure), false));
}

bool PurchasesMediator::TryBuy(const PurchaseActivityInfo* from, IShopItem& item, const Terms& terms, int hardBalance,
                               IShopItem::Result result, bool finishingPurchase) {
    Begin(terms);
    const std::string id = item.Id();
    if (from) {
        // Stores a copy under the item's own id, whatever id the caller filled in.
        activities.push_back(*from);
        activities.back().id = id;
        activities.back().hardBalanceCount = hardBalance;
    }
    const auto onResult = [this, id, result = std::move(result)](auto code, auto reason) {
        // The caller's result comes first, while the stored place can still be looked up.
        if (result) result(code, reason);
        consumables.EndPurchase(code == PurchaseItemResultCode::Ok);
        if (code != PurchaseItemResultCode::Ok) return;
        // Removes only the oldest entry: of two for the same item, the second stays. Any code but
        // Ok, deferred included, keeps them all.
        const auto first = std::ranges::find(activities, id, &PurchaseActivityInfo::id);
        if (first != activities.end()) activities.erase(first);
    };
    const bool hasBegun = item.TryBuy(onResult, finishingPurchase);
    // Closes the bracket for an item that didn't begin; such an item must not call the result as
    // well.
    if (!hasBegun) consumables.EndPurchase(false);
    return hasBegun;
}

// The pointer leads into the vector, so don't keep it past the next purchase or result.
const PurchaseActivityInfo* PurchasesMediator::GetPurchaseActivityInfo(std::string_view shopItemId) const {
    const auto found = std::ranges::find(activities, shopItemId, &PurchaseActivityInfo::id);
    return found == activities.end() ? nullptr : &*found;
}

} // namespace Dodi
