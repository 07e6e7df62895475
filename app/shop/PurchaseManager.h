#pragma once

#include "app/shop/Orders.h"
#include "app/shop/ShopGame.h"
#include "base/Lifetime.h"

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

/// Why nothing was paid. A store may name the reason in its message.
PurchaseFailureReason ReasonOf(const StoreAnswer& answer);

enum class PurchaseResult : std::int32_t { Success, Fail, NoInternet, Pending };
ENUM_NAMES(PurchaseResult, Success, Fail, NoInternet, Pending);

/// What has come of a wish to have everything back.
struct RestorePurchasesResult {
    RestorePurchasesResultCode ResultCode = RestorePurchasesResultCode::Ok;
    std::string Message;               // why it has not begun
    std::vector<StoreItem> StoreItems; // all that the player owns for good, also what this save has had already

    bool IsSucceeded() const { return ResultCode == RestorePurchasesResultCode::Ok; }
};

/// Sells things for real money, one at a time. One rule holds for all of them: what was paid and what it has brought
/// stand in the same written save before the store is told, and until then the store keeps the purchase. What has no
/// place now, as a golden pass between two passes, stays with the store and is tried again.
class PurchaseManager {
public:
    PurchaseManager(IStoreManager& store, const ShopGame& game);

    using Done = std::function<void(PurchaseResult, PurchaseFailureReason)>;

    /// Not for what is restored.
    Base::Signal<PurchaseResult, const std::string& /*productId*/> OnPurchaseComplete;
    /// What belongs to the order gets into the same save with it.
    Base::Signal<const ShopItem&> OnOrdering;
    /// What belongs to the rewards of a purchase gets into the same save with them. A late one was paid earlier, or
    /// outside the game.
    Base::Signal<const ShopItem&, bool /*isLate*/> OnDelivering;
    /// Not for one that has not begun.
    Base::Signal<const RestorePurchasesResult&> RestorePurchasesComplete;

    bool PurchaseInProcess() const { return waiting || isRestoring; }
    /// Always answers. During another purchase none begins, nor while the same is still to be paid: he would pay twice.
    void PurchaseAction(const ShopItem& item, Done done);
    /// The store has not answered, and the player goes on: the purchase is pending now. What he pays all the same
    /// arrives like anything that is paid late.
    void StopWaiting();

    /// Whether what comes late may be delivered without the player's notice. Until then it waits with the store. None:
    /// always.
    std::function<bool()> MayDeliverQuietly;
    /// Delivers what was paid and has not arrived, as after a crash, if there is a place for it now.
    void FinishPendingPurchases();
    /// The same, if this is the moment for it.
    void SomethingHasArrived();
    /// Whether this store can do it.
    bool IsRestorePurchasesImplemented() const { return Store.Kind() != StoreType::MacAppStore; }
    /// Brings back what the player owns for good and this save does not have. Until the store has answered, nothing can
    /// be bought. Throws where the store can't do it.
    void RestorePurchases(std::function<void(const RestorePurchasesResult&)> done);

    /// What was for a level is there.
    void BroughtToLevel();

    using Finder = std::function<std::optional<ShopItem>(const std::string& id)>;
    /// Whoever sells products says what they bring when no order is known: they were bought on another device, or the
    /// save is lost. What is for sale now has its `ViewId` and counts before what once was.
    Base::Connection AddSeller(const std::string& name, Finder find);
    /// Asked when no other seller knows it.
    Finder FindItem;

    IStoreManager& Store;

private:
    void LogPrices() const;
    /// The same, from the same seller, was ordered and has not arrived.
    bool IsUnderWay(const ShopItem& item) const;
    /// Answers whether it is saved.
    bool Order(const StoreItem& product, const ShopItem& item);
    struct Question {
        std::string productId;
        Done done;
    };
    void Answered(const StoreItem& product, const ShopItem& item, const StoreAnswer& answer,
                  const std::shared_ptr<const Question>& question);
    void KeepOrder(const StoreItem& product, const ShopItem& item, const StoreAnswer& answer, bool isPending);
    /// Of the question that is waiting.
    void End(PurchaseResult result, PurchaseFailureReason reason);
    bool IsDelivered(const StorePurchase& purchase) const;
    /// Restored is what was paid and told long ago; another save had that which comes again.
    enum class Way { Bought, Late, Again, Restored };
    /// Answers whether the player has it.
    bool Deliver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, Way way);
    bool EnterInBooks(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, Way way);
    void Give(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, Way way);
    void DeliverLate(const StorePurchase& purchase, Way way);
    void Pay(ShopOrder order);
    std::optional<ShopItem> AskSellers(const StoreItem& product) const;
    /// What the last session was to bring to a level.
    void PayOwed();
    Payer Player() const;
    void Keep(const std::string& key, const StoreItem& product, const ShopItem& item);
    /// What this device has delivered into a save whose place another one has taken, also that of an account.
    void PayForgotten();
    void TakeAlong();
    void TellDelivering(const ShopItem& item, bool isLate) const;
    void ConfirmDelivered();
    void Tell(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, int payerType,
              bool isOrdered) const;
    void TellFailure(const std::string& productId, const ShopItem& item, PurchaseFailureReason reason,
                     const std::string& message) const;

    const ShopGame game;
    struct Seller {
        std::string name;
        Finder find;
    };
    Base::Signal<std::vector<Seller>&> sellers; // each adds himself
    bool isRestoring = false;
    bool isBringing = false; // a seller, to a level
    std::shared_ptr<const Question> waiting;
    std::string nameless; // the product of a purchase that can't be told from others, until the store has heard of it
    Deliveries deliveries;
    Base::Connections events;
    Base::Lifetime lifetime; // stores answer late
};

} // namespace Dodi
