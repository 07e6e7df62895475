/*
 * Sells shop items through the store and carries a payment from the saved order to the rewards.
 * PurchaseAction saves an order, asks the store and waits; OnStoreAnswer then delivers, or leaves
 * the order for FinishPendingPurchases, which handles what arrives late. Both paths meet in
 * Deliver, which records the purchase and gives the rewards under a storage lock, then saves. The
 * store is told of a delivery only by the handler of the save event, so what it is told is already
 * in the save. ShopStorage holds the orders, the delivered keys and the owed rewards.
 */
#include "app/shop/PurchaseManager.h"

#include "app/analytics/Analytics.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/net/Web.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/Services.h"
#include "sdk/store/PurchaseReports.h"
#include "sdk/values/DataStateService.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

using Engine::Json;
using Modules::General::DataStateService;
using Modules::General::EventDispatcher;
using Modules::General::PurchasesListUpdated;

namespace {

// Keys for the seller of a purchase: of one that the store has not answered, and of the last one.
const std::string UnprocessedPlacement = "unprocessedPurchasePlacement", LastPlacement = "placement";

// Lock on the storage during a delivery, so that no save has only a part of it. After an exception the lock stays: the
// next start of the game delivers the purchase again.
const std::string Delivery = "delivery";

// The same item sold from another view is a different offer. Orders can be passed too, since they
// are shop items with a product and a transaction added.
bool IsSameOffer(const ShopItem& a, const ShopItem& b) { return a.Id == b.Id && a.ViewId == b.ViewId; }

/// Returns a predicate for orders of this product from this seller that have no transaction of the store yet.
auto IsOrderWithoutTransaction(const StoreItem& product, const ShopItem& item) {
    // Both arguments are captured by reference, so the predicate must not outlive them; the
    // callers use it within one statement.
    return [&product, &item](const ShopOrder& order) {
        return order.ProductId == product.ProductId && order.ViewId == item.ViewId && order.TransactionId.empty();
    };
}

Modules::General::PurchaseReports& Reports() {
    return Modules::General::Services::GetOrCreateService<Modules::General::PurchaseReports>();
}

} // namespace

// Any code other than the two below, even Ok, ends in the comparison of the message with the name
// of the enumerator. Renaming ExistingPurchasePending would therefore change which message of the
// store is recognised.
PurchaseFailureReason ReasonOf(const StoreAnswer& answer) {
    using enum PurchaseFailureReason;
    if (answer.Code == PurchaseItemResultCode::Canceled) return UserCancelled;
    if (answer.Code == PurchaseItemResultCode::InvalidState) return PurchasingUnavailable;
    return answer.Message == Base::NameOf(ExistingPurchasePending) ? ExistingPurchasePending : Unknown;
}

PurchaseManager::PurchaseManager(IStoreManager& store, const ShopGame& game) : Store(store), game(game) {
    // This is the only place that confirms purchases to the store. Code that wants a confirmation
    // has to save, not call the store itself.
    events += game.storage.StorageSaved.Subscribe([this](auto&) {
        CopyDeliveriesToAccount(); // before the player can leave the account
        ConfirmDelivered();
    });
    events += game.storage.PlayerForgotten.Subscribe([this] { deliveries.Delete(); });
    events += store.OnPurchaseArrived.Subscribe([this] { DeliverIfAllowed(); });
    if (store.IsPricesReady()) LogPrices();
    events += store.OnPricesReady.Subscribe([this] {
        LogPrices();
        DeliverIfAllowed();
    });
    events += OnPurchaseComplete.Subscribe([](auto, auto&) { EventDispatcher::Dispatch(PurchasesListUpdated{}); });
}

void PurchaseManager::LogPrices() const {
    Engine::Log::Message("StoreManagerDODI Initialized");
    Engine::Log::Message(Base::Format("StoreManager StoreItems - {0}", Store.StoreItems().size()));
    for (const StoreItem& item : Store.StoreItems())
        CustomDebug::LogFormat("StoreItem.Id {0} Localized Price {1}", item.Identifier, item.LocalizedPrice());
}

// Refusals come before runningSale is set, so they only call done: End() does not run and
// OnPurchaseComplete is not raised. The callback is called without a check, so it must not be
// empty.
void PurchaseManager::PurchaseAction(const ShopItem& item, Done done) {
    using enum PurchaseResult;
    if (PurchaseInProcess()) {
        CustomDebug::Log("StoreManager: cannot start purchase operation for " + item.Id +
                         " while another is in progress.");
        return done(Fail, PurchaseFailureReason::ExistingPurchasePending);
    }
    if (!Engine::App().web.IsOnline()) return done(NoInternet, PurchaseFailureReason::Unknown);
    const StoreItem* product = Store.GetStoreItem(item.Id);
    if (!product) {
        Engine::Log::Error("Can't find storeItem with id=" + item.Id);
        return done(Fail, PurchaseFailureReason::Unknown);
    }

    if (IsUnderWay(item)) {
        CustomDebug::Log("StoreManager: " + item.Id + " was ordered before, and this order is not completed.");
        return done(Fail, PurchaseFailureReason::ExistingPurchasePending);
    }

    // The late rewards are checked now as well, because Deliver() checks only RewardInfos and by
    // then the player has paid.
    auto allRewards = item.RewardInfos;
    std::ranges::copy(item.LateRewardInfos, std::back_inserter(allRewards));
    if (!game.rewards.CanApplyRewards(allRewards)) { // players must not pay for what they can't get
        Engine::Log::Error("The purchase of " + item.Id + " was refused: one of its rewards can't be given");
        return done(Fail, PurchaseFailureReason::PurchasingUnavailable);
    }
    if (!Order(*product, item)) { // players must not pay for an order that may be lost
        Engine::Log::Error("The purchase of " + product->ProductId + " was refused: its order can't be saved");
        return done(Fail, PurchaseFailureReason::PurchasingUnavailable);
    }
    // This has to be set before the callback below is built, which captures it. The answer is thus
    // tied to its own sale, even if StopWaiting() has ended that one and another is running when
    // it comes.
    runningSale = std::make_shared<const Sale>(Sale{*product, item, std::move(done)});
    DataStateService::Instance().Set(UnprocessedPlacement, item.Source(), true);
    game.analytics.SendEvent("click_button_purchase",
                             Json::Object({{"m3_level", std::to_string(game.analytics.ActiveLevel())},
                                           {"item_id", item.Id},
                                           {"product_id", product->ProductId}}));
    auto onAnswer =
        lifetime.Guard([this, sale = runningSale](const StoreAnswer& answer) { OnStoreAnswer(sale, answer); });
    Store.Purchase(*product, Reports().DeveloperPayload(item.Source()),
                   Engine::Completion<StoreAnswer>(std::move(onAnswer), {}));
}

// Frees the seller while the store has still not answered. The sale moves to abandonedSales first,
// so that IsUnderWay() already refuses the same offer when End() calls the seller back. A payment
// that comes later is delivered by OnStoreAnswer() through the pending purchases.
void PurchaseManager::StopWaiting() {
    if (!runningSale) return;
    abandonedSales.push_back(runningSale);
    End(PurchaseResult::Fail, PurchaseFailureReason::ExistingPurchasePending);
}

// Needs a running sale. It is taken out of the member first, so that the callback finds no sale
// running, while the local pointer keeps it alive for the event. The callback is guarded because
// the purchase has to be closed for the consumables even when the seller's code throws.
void PurchaseManager::End(PurchaseResult result, PurchaseFailureReason reason) {
    const auto sale = std::exchange(runningSale, nullptr);
    Engine::Guarded("the callback of a finished purchase", [&] { sale->done(result, reason); });
    game.consumables.EndPurchase();
    OnPurchaseComplete.Raise(result, sale->product.ProductId);
}

// An offer is blocked for one of three reasons: a sale that was given up has no answer yet, a
// pending purchase with a saved order is not delivered, or an order has a transaction that the
// store is still working on. An order without a transaction does not block; Order() replaces it.
bool PurchaseManager::IsUnderWay(const ShopItem& item) const {
    auto& shop = game.storage.GetOrCreateItem<ShopStorage>();
    const auto isUnanswered = [&](const auto& sale) { return IsSameOffer(sale->item, item); };
    const auto isToBeDelivered = [&](const StorePurchase& purchase) {
        const auto order = shop.FindOrder(purchase.ProductId, purchase.TransactionId);
        return order != shop.Orders.end() && IsSameOffer(*order, item) && !IsDelivered(purchase);
    };
    const auto isToBePaid = [&](const ShopOrder& order) {
        return IsSameOffer(order, item) && !order.TransactionId.empty() && Store.IsUnderWay(order.TransactionId);
    };
    return std::ranges::any_of(abandonedSales, isUnanswered) ||
           std::ranges::any_of(Store.GetPendingPurchases(), isToBeDelivered) ||
           std::ranges::any_of(shop.Orders, isToBePaid);
}

/// Replaces an earlier order of the same product from the same seller, unless the store has given that one a
/// transaction.
bool PurchaseManager::Order(const StoreItem& product, const ShopItem& item) {
    auto& orders = game.storage.GetOrCreateItem<ShopStorage>().Orders;
    std::erase_if(orders, IsOrderWithoutTransaction(product, item));
    orders.push_back({item, product.ProductId, ""});
    game.storage.MarkForSaving<ShopStorage>();
    // Subscribers run before the save, so what they change in the storage can go into the same
    // save as the order.
    OnOrdering.Raise(item);
    // If this fails, the order stays in memory without a transaction, and the next try for the
    // same offer replaces it.
    return game.storage.Save();
}

static void LogAnswer(const StoreItem& product, const StoreAnswer& answer) {
    using enum PurchaseItemResultCode;
    Engine::Log::Message(Base::Format("Purchase Result of {0} is {1} with message: {2}", product.ProductId, answer.Code,
                                      answer.Message));
    const std::string purchaseName = product.ProductId + " - " + answer.TransactionId; // the receipt is private
    if (answer.Code == DeferredPrePurchased)
        CustomDebug::Log("[StoreManager - OnDeferredPurchaseCallback] " + purchaseName);
    else if (answer.Code == Ok)
        CustomDebug::Log("[StoreManager - ProcessPurchase] \n" + purchaseName);
    else
        CustomDebug::Log(
            Base::Format("[StoreManager - OnPurchaseFailed] product {0}, reason {1}", product.ProductId, answer.Code));
    CustomDebug::Log(Base::Format("[StoreManager - CompletePurchaseOperation] product {0}, result {1},",
                                  product.ProductId, answer.Code));
}

// Decides by two questions: has the player paid, and is the seller still waiting. The sale comes
// from the callback and may be an abandoned one, so runningSale must not be used for its product
// or item.
void PurchaseManager::OnStoreAnswer(const std::shared_ptr<const Sale>& sale, const StoreAnswer& answer) {
    using enum PurchaseResult;
    const StoreItem& product = sale->product;
    const ShopItem& item = sale->item;
    const StorePurchase purchase{answer.TransactionId, product.ProductId, answer.Receipt};
    const bool isAwaited = sale == runningSale, isPaid = answer.Code == PurchaseItemResultCode::Ok;
    std::erase(abandonedSales, sale);
    LogAnswer(product, answer);
    DataStateService::Instance().Remove(UnprocessedPlacement);
    if (isPaid && !isAwaited) { // StopWaiting() was called, and the seller has gone on
        // If the purchase was already delivered from the pending list, its transaction must not be
        // written into an order of the same offer that is still open.
        if (!IsDelivered(purchase)) UpdateOpenOrder(product, item, answer, true);
        return DeliverIfAllowed();
    }
    // A deferred answer gives Pending, and its order gets the transaction. A paid answer whose
    // delivery is refused also becomes Pending, not Fail, because the money is taken and the
    // delivery is tried again. A cancelled one gives Fail and its order is erased.
    PurchaseResult result = answer.Code == PurchaseItemResultCode::DeferredPrePurchased ? Pending : Fail;
    if (isPaid) {
        result = Deliver(purchase, product, item, DeliveryKind::Bought) ? Success : Pending;
        if (result == Pending) LogPending(purchase, product);
    }
    if (result != Success) UpdateOpenOrder(product, item, answer, result == Pending);
    if (result == Fail) SendFailureEvent(product.ProductId, item, ReasonOf(answer), answer.Message);
    // Comes last, so that the order is up to date before the seller's callback runs and perhaps
    // starts another purchase. An abandoned sale has had its End() already.
    if (isAwaited) End(result, ReasonOf(answer));
}

/// Keeps an order that has failed, because the store may still have taken the money. Only one that the player has
/// cancelled is removed.
void PurchaseManager::UpdateOpenOrder(const StoreItem& product, const ShopItem& item, const StoreAnswer& answer,
                                      bool isPending) {
    auto& orders = game.storage.GetOrCreateItem<ShopStorage>().Orders;
    const auto order = std::ranges::find_if(orders, IsOrderWithoutTransaction(product, item));
    // With the transaction, the late delivery can find this order, and Order() no longer replaces
    // it. If the store gave an empty transaction, the order still counts as one without.
    if (order != orders.end() && isPending) order->TransactionId = answer.TransactionId;
    if (order != orders.end() && answer.Code == PurchaseItemResultCode::Canceled) orders.erase(order);
    game.storage.MarkForSaving<ShopStorage>();
    game.storage.Flush();
}

// Purchases without a key can't be remembered in the save. For them only the product of the latest
// such delivery is held in memory, until ConfirmDelivered() clears it. Without a ShopStorage, a
// purchase with a key counts as not delivered.
bool PurchaseManager::IsDelivered(const StorePurchase& purchase) const {
    const auto* shop = game.storage.GetItem<ShopStorage>();
    return KeyOf(purchase).empty() ? purchase.ProductId == productWithoutKey : shop && shop->IsDelivered(purchase);
}

// Warns once for each pair of product and transaction, however often the delivery is tried.
// AskSellers() reads the same set to keep its own messages to the first try.
void PurchaseManager::LogPending(const StorePurchase& purchase, const StoreItem& product) {
    if (loggedPending.emplace(purchase.ProductId, purchase.TransactionId).second)
        Engine::Log::Warning("Payment " + product.Identifier + " still pending and will try to handle next time");
}

// Returns true also for a purchase that was delivered before, so true means that nothing is left
// to give. False means that nothing was recorded or given, and that the caller may try again
// later.
bool PurchaseManager::Deliver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item,
                              DeliveryKind kind) {
    if (IsDelivered(purchase)) return true;
    if (game.storage.IsLocked()) return false; // the game has to be restarted first
    const std::string key = KeyOf(purchase);
    // Read before HandOver() adds this purchase, so that the event reports the payer type from
    // before it.
    const int payerType = PurchasesSavedData::PayerType();
    // A non-consumable that is already owned is still recorded and saved, so that the store can
    // get its confirmation, but it brings no rewards and no purchase event.
    const bool isNew =
        product.ItemType != ProductType::NonConsumable || !PurchasesSavedData::IsEntityBought(product.ProductId);
    if (isNew && !game.rewards.CanApplyRewards(item.RewardInfos)) return false;

    game.storage.Lock(Delivery);
    const bool isOrdered = RecordPurchase(purchase, product, item, kind);
    if (isNew) HandOver(purchase, product, item, kind);
    // The lock has to go before the save below, and only after both the record and the rewards are
    // complete.
    game.storage.Unlock(Delivery);
    // Must precede the save, because the save event copies the remembered deliveries to the
    // account before it confirms the purchase.
    if (kind != DeliveryKind::Restored) RememberDelivery(key, product, item);
    game.storage.Save(); // confirms the purchase to the store; if this fails, the next save does

    if (isNew && (kind == DeliveryKind::Bought || kind == DeliveryKind::Late))
        SendPurchaseEvent(purchase, product, item, payerType, isOrdered);
    return true;
}

/// Returns whether the save had an order for the purchase.
bool PurchaseManager::RecordPurchase(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item,
                                     DeliveryKind kind) {
    auto& shop = game.storage.GetOrCreateItem<ShopStorage>();
    if (const std::string key = KeyOf(purchase); key.empty())
        productWithoutKey = purchase.ProductId;
    else
        shop.Remember(key);
    const auto order = shop.FindOrder(product.ProductId, purchase.TransactionId);
    const bool isOrdered = order != shop.Orders.end();
    if (kind != DeliveryKind::Again && isOrdered) {
        // The offer can be bought again once its sale is no longer listed as unanswered. This has
        // to run before the erase, as the predicate reads the order.
        std::erase_if(abandonedSales, [&](const auto& sale) { return IsSameOffer(sale->item, *order); });
        shop.Orders.erase(order);
    }
    // Only a seller that is still waiting can bring late rewards to a level. For late purchases
    // they have already been merged into RewardInfos. The flag keeps GiveOwedRewards() from giving
    // them meanwhile.
    if (kind == DeliveryKind::Bought && !item.LateRewardInfos.empty()) {
        shop.Owed.push_back({item, product.ProductId, purchase.TransactionId});
        isBringingToLevel = true;
    }
    game.storage.MarkForSaving<ShopStorage>();
    return isOrdered;
}

void PurchaseManager::HandOver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item,
                               DeliveryKind kind) {
    game.consumables.BeginPurchase();
    // The late rewards in this order are not given here: GiveRewards() overwrites that list with
    // whatever could not be given. RecordPurchase() has already stored the originals as owed.
    GiveRewards({item, product.ProductId, purchase.TransactionId});
    // Otherwise End() does this, after the seller has added more.
    if (kind != DeliveryKind::Bought) game.consumables.EndPurchase();
    if (kind != DeliveryKind::Restored) {
        PurchasesSavedData::AddPurchase({product.ProductId, game.now(), static_cast<float>(product.Tier)});
        Engine::Log::Message(Base::Format("StoreManager {0} + {1}$", product.ProductId, product.Tier));
    }
    PurchasesSavedData::MarkEntityAsBought(product.ProductId, true);
    RaiseDelivering(item, kind != DeliveryKind::Bought);
}

/// Rewards that can't be given are owed, and tried again with late purchases.
void PurchaseManager::GiveRewards(ShopOrder order) {
    order.LateRewardInfos =
        game.rewards.ApplyRewards(order.RewardInfos, order.ReceiveReason, !order.IsShownLater, ExpenseType::Paid);
    if (order.LateRewardInfos.empty()) return;
    Engine::Log::Error("Failed \"rewardEnroller.ApplyRewards\" in PurchaseSucceeded: " + order.Id);
    order.RewardInfos.clear();
    order.HasFailed = true;
    order.Pause.Start();
    game.storage.GetOrCreateItem<ShopStorage>().Owed.push_back(std::move(order));
}

// Runs while the storage is locked. An exception that escaped from a subscriber would skip the
// unlock and block later deliveries, so it is logged here instead.
void PurchaseManager::RaiseDelivering(const ShopItem& item, bool isLate) const {
    OnDelivering.RaiseGuarded([&item] { Engine::Log::Exception("a subscriber to the purchase of '" + item.Id + "'"); },
                              item, isLate);
}

// --- rewards for a level

void PurchaseManager::FinishBringingToLevel() {
    isBringingToLevel = false;
    const auto isBrought = [](const ShopOrder& order) { return !order.HasFailed; };
    if (!std::erase_if(game.storage.GetOrCreateItem<ShopStorage>().Owed, isBrought)) return;
    game.storage.MarkForSaving<ShopStorage>();
    game.storage.Flush();
}

void PurchaseManager::GiveOwedRewards(bool isShownLater) {
    if (isBringingToLevel) return;
    auto& owedOrders = game.storage.GetOrCreateItem<ShopStorage>().Owed;
    // The predicate is true for entries that stay, so the returned range holds the due ones. An
    // entry that has not failed is due at once; a failed one waits until its pause is over and its
    // rewards can be given.
    const auto due = std::ranges::stable_partition(owedOrders, [this](const ShopOrder& order) {
        return order.HasFailed && !(order.Pause.IsOver() && game.rewards.CanApplyRewards(order.LateRewardInfos));
    });
    if (due.empty()) return;
    // A copy is needed: the range is erased below, and GiveRewards() may append to the same list
    // while the loop runs.
    const std::vector<ShopOrder> dueOrders(due.begin(), due.end());
    game.storage.Lock(Delivery);
    owedOrders.erase(due.begin(), due.end());
    game.storage.MarkForSaving<ShopStorage>();
    for (ShopOrder order : dueOrders) {
        // Replaces the ordinary rewards, which were given at the purchase. An entry with
        // RewardInfos A and LateRewardInfos B gives only B.
        order.RewardInfos = std::exchange(order.LateRewardInfos, {});
        order.IsShownLater = isShownLater;
        GiveRewards(order);
        // GiveRewards() worked on a copy, so this is the state before this try. An order that had
        // failed earlier raised its event then, and must not raise it twice.
        if (!order.HasFailed) RaiseDelivering(order, true);
    }
    game.storage.Unlock(Delivery);
    game.storage.Save();
}

// --- late purchases

/// Purchases with the same transaction are confirmed together, after all of them have been delivered.
void PurchaseManager::ConfirmDelivered() {
    const auto pending = Store.GetPendingPurchases();
    for (const StorePurchase& purchase : pending)
        if (std::ranges::all_of(pending, [&](const StorePurchase& other) {
                return other.TransactionId != purchase.TransactionId || IsDelivered(other);
            }))
            Store.ConfirmPendingPurchase(purchase.TransactionId);
    // The delivery is saved now. From here on, another purchase of this product without a key
    // counts as new.
    productWithoutKey.clear();
}

/// The progress is empty until there is a save.
Payer PurchaseManager::Player() const {
    const auto* common = game.storage.GetItem<CommonStorage>();
    return {game.account(), common ? common->UserId : ""};
}

// Keeps the delivery outside the save, for DeliverAgain(). The late rewards are merged into the
// others, since no seller will be there to bring them to a level. Without a key the purchase could
// not be recognised later, so it is not kept.
void PurchaseManager::RememberDelivery(const std::string& key, const StoreItem& product, const ShopItem& item) {
    if (key.empty() || Player().Progress.empty()) return;
    ShopOrder delivered{item, product.ProductId, key};
    std::ranges::move(std::exchange(delivered.LateRewardInfos, {}), std::back_inserter(delivered.RewardInfos));
    deliveries.Keep(Player(), std::move(delivered), game.storage.GetOrCreateItem<ShopStorage>());
}

void PurchaseManager::CopyDeliveriesToAccount() {
    if (const std::string account = game.account(); !account.empty()) deliveries.CopyToAccount(account);
}

// Gives purchases that were remembered for this player but are unknown to the current save.
// Products that the store does not list are skipped and not marked as delivered.
void PurchaseManager::DeliverAgain(bool isShownLater) {
    if (Player().Progress.empty()) return;
    CopyDeliveriesToAccount();
    for (ShopOrder& delivered : deliveries.Of(Player(), game.storage.GetOrCreateItem<ShopStorage>())) {
        delivered.IsShownLater = isShownLater;
        // The kept order has the key in place of the transaction. KeyOf() must return that same
        // key for it, or IsDelivered() would not recognise the purchase.
        const StorePurchase purchase{delivered.TransactionId, delivered.ProductId, ""};
        const StoreItem* product = IsDelivered(purchase) ? nullptr : Store.GetStoreItem(purchase.ProductId);
        if (!product) continue;
        if (Deliver(purchase, *product, delivered, DeliveryKind::Again))
            OnPurchaseComplete.Raise(PurchaseResult::Success, purchase.ProductId);
        else
            LogPending(purchase, *product);
    }
}

void PurchaseManager::DeliverIfAllowed() {
    // Without a MayDeliverQuietly callback, delivery is allowed.
    if (!MayDeliverQuietly || MayDeliverQuietly()) FinishPendingPurchases();
}

void PurchaseManager::FinishPendingPurchases(bool isShownLater) {
    GiveOwedRewards(isShownLater);
    DeliverAgain(isShownLater);
    const auto isDelivered = [this](const StorePurchase& purchase) { return IsDelivered(purchase); };
    const auto hasUnconfirmed = [&] { return std::ranges::any_of(Store.GetPendingPurchases(), isDelivered); };
    // Purchases that are delivered but still pending lack only a confirmation, which a save
    // triggers. If some remain after it, the pause keeps the following calls from saving each
    // time; success resets it.
    if (confirmationPause.IsOver() && hasUnconfirmed()) {
        game.storage.Save(); // confirms them
        if (hasUnconfirmed())
            confirmationPause.Start();
        else
            confirmationPause = {};
    }
    for (const StorePurchase& purchase : Store.GetPendingPurchases()) {
        RetryPause& pause = deliveryPauses[{purchase.ProductId, purchase.TransactionId}];
        if (isDelivered(purchase) || !pause.IsOver()) continue;
        // Stays true only if the delivery throws. A delivery that is merely refused, for example
        // because a reward can't be given now, starts no pause and is tried again at the next
        // call.
        bool hasFailed = true;
        Engine::Guarded("the delivery of", purchase.ProductId, [&] { // others must not wait for it
            DeliverLate(purchase, DeliveryKind::Late, isShownLater);
            hasFailed = false;
        });
        if (hasFailed) pause.Start();
    }
}

// Looks for the item in the saved order first, as that is what the player was offered, then asks
// the sellers, and last takes a bare item for a subscription. If none is found, the purchase is
// only logged and nothing is recorded.
void PurchaseManager::DeliverLate(const StorePurchase& purchase, DeliveryKind kind, bool isShownLater) {
    const StoreItem* product = Store.GetStoreItem(purchase.ProductId);
    if (!product) return; // another version of the game may know it
    auto& shop = game.storage.GetOrCreateItem<ShopStorage>();
    const auto order = shop.FindOrder(purchase.ProductId, purchase.TransactionId);
    std::optional<ShopItem> item;
    if (order != shop.Orders.end())
        item = *order;
    else
        item = AskSellers(purchase, *product);
    // The store has renewed a subscription, without an order.
    if (!item && product->IsSubscription()) item = ShopItem{product->Identifier};
    if (item) {
        // RewardInfos A with LateRewardInfos B becomes A, B with no late rewards, so that
        // everything is given at once.
        std::ranges::move(std::exchange(item->LateRewardInfos, {}), std::back_inserter(item->RewardInfos));
        item->IsShownLater = isShownLater; // the seller no longer waits to show the rewards itself
    }
    if (!item || !Deliver(purchase, *product, *item, kind)) return LogPending(purchase, *product);
    if (kind != DeliveryKind::Restored) // restoring is no new sale
        OnPurchaseComplete.Raise(PurchaseResult::Success, purchase.ProductId);
}

// The event serves as the list of sellers: each handler adds its own seller to the vector that
// AskSellers() passes around. The connection that is returned controls whether this seller takes
// part.
Base::Connection PurchaseManager::AddSeller(const std::string& name, Finder find) {
    return sellers.Subscribe(
        [seller = Seller{name, std::move(find)}](std::vector<Seller>& allSellers) { allSellers.push_back(seller); });
}

std::optional<ShopItem> PurchaseManager::AskSellers(const StorePurchase& purchase, const StoreItem& product) const {
    const bool isFirstTime = !loggedPending.contains({purchase.ProductId, purchase.TransactionId});
    std::vector<Seller> allSellers;
    sellers.Raise(allSellers);
    if (isFirstTime) CustomDebug::LogFormat("TryFind Deffered Purchases In Features: {0}", allSellers.size());
    std::vector<ShopItem> known;
    for (const auto& [name, find] : allSellers) {
        if (isFirstTime) CustomDebug::Log("Start Deffered Purchase check for " + name);
        auto item = find(product.Identifier);
        if (isFirstTime)
            CustomDebug::LogFormat("Finish Deffered Purchase check for {0} isHandled {1}", name,
                                   Base::ToText(item.has_value()));
        if (item) known.push_back(*std::move(item));
    }
    if (known.empty()) {
        if (isFirstTime) CustomDebug::LogWarning("Finish Deffered Purchase check for productId=" + product.ProductId);
        return FindItem ? FindItem(product.Identifier) : std::nullopt;
    }
    // Prefers the first answer that names a view, else takes the first of all. With the views "",
    // "a" and "b", the item with "a" is chosen.
    const auto onSale = std::ranges::find_if(known, [](const ShopItem& item) { return !item.ViewId.empty(); });
    return onSale == known.end() ? known.front() : *onSale;
}

// An obstacle is reported through done and raises no event. A store without restoring is a
// programming error and throws, before isRestoring is set.
void PurchaseManager::RestorePurchases(std::function<void(const RestorePurchasesResult&)> done) {
    using enum RestorePurchasesResultCode;
    CustomDebug::Log("StoreManager: restore purchases is initiated");
    const char* const obstacle = !Store.IsPricesReady() ? "because native store manager hasn't been initialized yet."
                                 : PurchaseInProcess()  ? "while another is in progress."
                                                        : nullptr;
    if (obstacle) {
        const std::string message = std::string("StoreManager: cannot start restore purchases operation ") + obstacle;
        CustomDebug::Log(message);
        if (done) done({InvalidState, message, {}});
        return;
    }
    if (!IsRestorePurchasesImplemented())
        throw std::logic_error(Base::Format("Restore purchases is not implemented for store {0}!", Store.Kind()));
    isRestoring = true;
    const auto complete = [this, done = std::move(done)](const IStoreManager::Restored& owned) {
        // Cleared first, so that the subscribers and the callback below no longer find a restore
        // running.
        isRestoring = false;
        RestorePurchasesResult result{owned.IsComplete ? Ok : Failed, "", {}};
        for (const StorePurchase& purchase : owned.Purchases) {
            // What is owned already is not delivered again but is still listed in the result. An
            // incomplete answer gives Failed, yet the purchases that it has are delivered.
            if (!PurchasesSavedData::IsEntityBought(purchase.ProductId))
                DeliverLate(purchase, DeliveryKind::Restored, false);
            if (const StoreItem* item = Store.GetStoreItem(purchase.ProductId)) result.StoreItems.push_back(*item);
        }
        CustomDebug::Log(Base::Format("StoreManager: restore purchases is completed {0}, {1}",
                                      Base::ToText(owned.IsComplete), result.ResultCode));
        EventDispatcher::Dispatch(PurchasesListUpdated{});
        RestorePurchasesComplete.Raise(result);
        if (done) done(result);
    };
    Store.RestorePurchases(Engine::Completion<IStoreManager::Restored>(lifetime.Guard(complete), {}));
}

// --- analytics

void PurchaseManager::SendPurchaseEvent(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item,
                                        int payerType, bool isOrdered) const {
    DataStateService::Instance().Set(LastPlacement, item.Source(), true);
    game.analytics.SendEvent("purchase", Json::Object({{"product_id", product.ProductId},
                                                       {"user_paying_type", payerType},
                                                       {"sandbox", Store.IsPurchasesInSandbox() ? 1 : 0},
                                                       {"quest_id", game.analytics.CommonValues()["quest_id"]},
                                                       {"source_id", item.Source()},
                                                       {"id", item.Id}}));
    // Subscriptions that the store has renewed have no order, and are reported at the start of the game.
    if (isOrdered || (!product.IsSubscription() && !Store.IsPurchasesInSandbox()))
        Reports().PurchaseCompleted(product, purchase, item.Source());
}

// The connection is read when the answer is handled, so it may differ from the check at the start
// of the purchase. An empty message is left out of the event.
void PurchaseManager::SendFailureEvent(const std::string& productId, const ShopItem& item, PurchaseFailureReason reason,
                                       const std::string& message) const {
    Json values = game.analytics.CommonValues();
    values.Set("product_id", productId);
    values.Set("reason", std::string(Base::NameOf(reason)));
    values.Set("internet_connection", Engine::App().web.IsOnline() ? "True" : "False");
    values.Set("source_id", item.Source());
    if (!message.empty()) values.Set("message", message);
    game.analytics.SendEvent("failed_purchase", values);
}

} // namespace Dodi
