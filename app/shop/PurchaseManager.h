#pragma once

#include "app/shop/Orders.h"
#include "app/shop/ShopGame.h"
#include "base/Lifetime.h"

#include <map>
#include <set>
#include <utility>

namespace Dodi {

using Modules::General::IStoreManager, Modules::General::LocalStore, Modules::General::StoreConfig,
    Modules::General::StoreItem, Modules::General::StoreAnswer, Modules::General::PurchaseItemResultCode,
    Modules::General::StoreType, Modules::General::ProductType, Modules::General::RestorePurchasesResultCode;

enum class PurchaseFailureReason {
    PurchasingUnavailable = 0,
    ExistingPurchasePending = 1,
    UserCancelled = 4,
    Unknown = 7,
};
ENUM_NAMES(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, UserCancelled, Unknown);

/// Returns why nothing was paid. A store may name the reason in its message.
PurchaseFailureReason ReasonOf(const StoreAnswer& answer);

enum class PurchaseResult : std::int32_t { Success, Fail, NoInternet, Pending };
ENUM_NAMES(PurchaseResult, Success, Fail, NoInternet, Pending);

/// Result of restoring purchases.
struct RestorePurchasesResult {
    RestorePurchasesResultCode ResultCode = RestorePurchasesResultCode::Ok;
    std::string Message;               // why restoring has not begun
    std::vector<StoreItem> StoreItems; // all permanent products of the player, even if this save has them already

    bool IsSucceeded() const { return ResultCode == RestorePurchasesResultCode::Ok; }
};

/// Sells products for real money, one at a time. The store is only told that a purchase was delivered when a save with
/// the payment and its rewards has been written; until then it keeps the purchase. One that can't be delivered now,
/// such as a golden pass between two passes, stays with the store and is tried again.
class PurchaseManager {
public:
    PurchaseManager(IStoreManager& store, const ShopGame& game);

    using Done = std::function<void(PurchaseResult, PurchaseFailureReason)>;

    /// Not raised for restored purchases.
    Base::Signal<PurchaseResult, const std::string& /*productId*/> OnPurchaseComplete;
    /// Raised before an order is saved. What subscribers change in the save is written together with it.
    Base::Signal<const ShopItem&> OnOrdering;
    /// Raised before the rewards of a purchase are saved. What subscribers change in the save is written together with
    /// them. `isLate`: it was paid earlier, or outside the game.
    Base::Signal<const ShopItem&, bool /*isLate*/> OnDelivering;
    /// Not raised if restoring could not begin.
    Base::Signal<const RestorePurchasesResult&> RestorePurchasesComplete;

    bool PurchaseInProcess() const { return runningSale || isRestoring; }
    /// Starts a purchase. `done` is always called. Fails during another purchase, and while an earlier order of the
    /// same product from the same seller is unanswered, to be paid or to be delivered: the player would pay twice.
    void PurchaseAction(const ShopItem& item, Done done);
    /// Ends the wait for a store that has not answered, so that the player can go on: `done` gets Fail, with
    /// ExistingPurchasePending. If the player pays after all, the purchase is delivered like other late ones.
    void StopWaiting();

    /// Returns whether late purchases may be delivered now, without a notice to the player. Until then they stay with
    /// the store. Empty: always.
    std::function<bool()> MayDeliverQuietly;
    /// Delivers what was paid and not delivered, as after a crash, if that is possible now. `isShownLater`: the caller
    /// shows the rewards to the player, and then notifies the counters.
    void FinishPendingPurchases(bool isShownLater = false);
    /// Calls FinishPendingPurchases() if MayDeliverQuietly allows it.
    void DeliverIfAllowed();
    /// Returns false if the store can't restore purchases.
    bool IsRestorePurchasesImplemented() const { return Store.Kind() != StoreType::MacAppStore; }
    /// Restores permanent products that this save doesn't have. Nothing can be bought until the store has answered.
    /// Throws if the store can't restore purchases.
    void RestorePurchases(std::function<void(const RestorePurchasesResult&)> done);

    /// Must be called when the part of a purchase that is for a level has been brought there.
    void FinishBringingToLevel();

    using Finder = std::function<std::optional<ShopItem>(const std::string& id)>;
    /// Adds a function that says what a product brings if there is no order for it, because it was bought on another
    /// device, or because the save was lost. A result with a `ViewId` is for sale now, and is preferred to others.
    Base::Connection AddSeller(const std::string& name, Finder find);
    /// Called if no seller knows the product.
    Finder FindItem;

    IStoreManager& Store;

private:
    void LogPrices() const;
    /// Returns true if the same product was ordered from the same seller, and the player may still get it without
    /// paying again.
    bool IsUnderWay(const ShopItem& item) const;
    /// Returns false if the order could not be saved.
    bool Order(const StoreItem& product, const ShopItem& item);
    /// Purchase that the store has not answered yet. `done` is the callback of PurchaseAction().
    struct Sale {
        StoreItem product;
        ShopItem item;
        Done done;
    };
    void OnStoreAnswer(const std::shared_ptr<const Sale>& sale, const StoreAnswer& answer);
    void UpdateOpenOrder(const StoreItem& product, const ShopItem& item, const StoreAnswer& answer, bool isPending);
    /// Calls the callback of the running purchase.
    void End(PurchaseResult result, PurchaseFailureReason reason);
    bool IsDelivered(const StorePurchase& purchase) const;
    /// Late: paid earlier, or outside the game. Again: delivered before, into a save that was replaced. Restored: paid
    /// and reported long ago.
    enum class DeliveryKind { Bought, Late, Again, Restored };
    /// Returns true if the player has the purchase, now or already.
    bool Deliver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, DeliveryKind kind);
    bool RecordPurchase(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item,
                        DeliveryKind kind);
    void HandOver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, DeliveryKind kind);
    void DeliverLate(const StorePurchase& purchase, DeliveryKind kind, bool isShownLater);
    void GiveRewards(ShopOrder order);
    std::optional<ShopItem> AskSellers(const StorePurchase& purchase, const StoreItem& product) const;
    /// Logs that a purchase can't be delivered yet. It is tried again every second, but logged only once in a session.
    void LogPending(const StorePurchase& purchase, const StoreItem& product);
    /// Gives what the last session should have brought to a level, and rewards that have failed. Each failure makes
    /// the pause before the next attempt longer.
    void GiveOwedRewards(bool isShownLater);
    Payer Player() const;
    /// Keeps the delivery outside of the save, too (see Deliveries).
    void RememberDelivery(const std::string& key, const StoreItem& product, const ShopItem& item);
    /// Delivers what this device has already delivered into a save that was replaced, also by the save of an account.
    void DeliverAgain(bool isShownLater);
    void CopyDeliveriesToAccount();
    void RaiseDelivering(const ShopItem& item, bool isLate) const;
    void ConfirmDelivered();
    void SendPurchaseEvent(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, int payerType,
                           bool isOrdered) const;
    void SendFailureEvent(const std::string& productId, const ShopItem& item, PurchaseFailureReason reason,
                          const std::string& message) const;

    const ShopGame game;
    struct Seller {
        std::string name;
        Finder find;
    };
    Base::Signal<std::vector<Seller>&> sellers; // each subscriber adds itself
    bool isRestoring = false;
    bool isBringingToLevel = false;                          // a seller is still bringing rewards to a level
    std::shared_ptr<const Sale> runningSale;                 // null while nothing is being bought
    std::vector<std::shared_ptr<const Sale>> abandonedSales; // see StopWaiting(); until the answer or the delivery
    RetryPause confirmationPause;                            // after saves that have not confirmed all deliveries
    std::string productWithoutKey; // product of a purchase without a key, until the store is told of its delivery
    using PurchaseKey = std::pair<std::string, std::string>; // product and transaction
    std::set<PurchaseKey> loggedPending;                     // see LogPending()
    std::map<PurchaseKey, RetryPause> deliveryPauses;        // of late purchases whose delivery threw an exception
    Deliveries deliveries;
    Base::Connections events;
    Base::Lifetime lifetime; // stores may answer after this object is gone
};

} // namespace Dodi
