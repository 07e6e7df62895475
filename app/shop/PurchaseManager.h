#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/shop/ShopGame.h"
#include "app/storage/StorageItem.h"
#include "sdk/store/Store.h"

#include <map>

namespace Dodi {

using Modules::General::IStoreManager, Modules::General::LocalStore, Modules::General::StoreConfig,
    Modules::General::StoreItem, Modules::General::StorePurchase, Modules::General::StoreAnswer,
    Modules::General::PurchaseItemResultCode, Modules::General::ProductType,
    Modules::General::RestorePurchasesResultCode;

enum class PurchaseFailureReason {
    PurchasingUnavailable = 0,
    ExistingPurchasePending = 1,
    UserCancelled = 4,
    Unknown = 7,
};
ENUM_NAMES(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, UserCancelled, Unknown);

enum class PurchaseResult : std::int32_t { Success, Fail, NoInternet, Pending };
ENUM_NAMES(PurchaseResult, Success, Fail, NoInternet, Pending);

/// What the player gets for a product of the store.
struct ShopItem {
    std::string Id; // of the product, as the game calls it
    std::vector<RewardInfo> RewardInfos;
    std::string ViewId; // what has sold it
    /// What was for a level: the seller brings it there, and says so. Who pays when that level is over gets this in its
    /// place, and so does who never comes back to it.
    std::vector<RewardInfo> LateRewardInfos = {};
    std::string ReceiveReason = "bank"; // for statistics
    bool IsShownLater = false;          // the counters wait until its seller has shown what it has brought
    void Describe(Base::Fields& f) { FIELDS(f, Id, RewardInfos, ViewId, LateRewardInfos, ReceiveReason); }
};

/// What the player has asked the store for, and not got yet.
struct ShopOrder : ShopItem {
    std::string ProductId;     // as the store calls it
    std::string TransactionId; // once the store has named it, as for what is paid later
    bool IsOwed = false;       // delivered, but for what its seller is still to bring to a level,
    bool HasFailed = false;    // or what could not be given
    void Describe(Base::Fields& f) {
        ShopItem::Describe(f);
        FIELDS(f, ProductId, TransactionId, IsOwed, HasFailed);
    }
};

class ShopStorageV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 1;

    std::map<std::string, ShopItem> Orders; // by product of the store
    std::vector<std::string> DeliveredTransactions;

    void Describe(Base::Fields& f) override { f("Orders", Orders)("DeliveredTransactions", DeliveredTransactions); }
};

/// What was ordered and what was delivered, so that whatever happens between payment and delivery, the player gets all
/// of it, once.
class ShopStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 2;

    std::vector<ShopOrder> Orders;                  // the newest last
    std::vector<std::string> DeliveredTransactions; // the last ones

    /// Several offers sell the same product: without a transaction it is that of the newest.
    std::vector<ShopOrder>::iterator FindOrder(std::string_view productId, std::string_view transactionId);
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
    void Describe(Base::Fields& f) override { f("Orders", Orders)("DeliveredTransactions", DeliveredTransactions); }
};

/// Sells things for real money, one at a time. One rule holds for all of them: what was paid and what it has brought
/// stand in the same written save before the store is told, and until then the store keeps the purchase. What has no
/// place now, as a golden pass between two passes, stays with the store and is tried again.
class PurchaseManager {
public:
    PurchaseManager(IStoreManager& store, const ShopGame& game);

    using Done = std::function<void(PurchaseResult, PurchaseFailureReason)>;

    Base::Signal<PurchaseResult, const std::string& /*productId*/> OnPurchaseComplete;
    /// What belongs to the order gets into the same save with it.
    Base::Signal<const ShopItem&> OnOrdering;
    /// What belongs to the rewards of a purchase gets into the same save with them. A late one was paid earlier, or
    /// outside the game.
    Base::Signal<const ShopItem&, bool /*isLate*/> OnDelivering;

    bool PurchaseInProcess() const { return isInProcess; }
    /// Always answers. During another purchase none begins, nor while the same is still to be paid: he would pay twice.
    void PurchaseAction(const ShopItem& item, Done done);

    /// Whether what comes late may be delivered without the player's notice. Until then it waits with the store. None:
    /// always.
    std::function<bool()> MayDeliverQuietly;
    /// Delivers what was paid and has not arrived, as after a crash, if there is a place for it now.
    void FinishPendingPurchases();
    /// Brings back what the player owns for good and this save does not have. False when the store cannot say.
    void RestorePurchases(std::function<void(RestorePurchasesResultCode)> done);

    /// What was for a level is there.
    void BroughtToLevel();

    using Finder = std::function<std::optional<ShopItem>(const std::string& id)>;
    /// Whoever sells products says what they bring when no order is known: they were bought on another device, or the
    /// save is lost. What is for sale now has its `ViewId` and counts before what once was.
    Base::Connection AddSeller(Finder find);
    /// Asked when no other seller knows it.
    Finder FindItem;

    IStoreManager& Store;

private:
    /// The same, from the same seller, was ordered and has not arrived.
    bool IsUnderWay(const ShopItem& item) const;
    /// Answers whether it is saved.
    bool Order(const StoreItem& product, const ShopItem& item);
    void Answered(const StoreItem& product, const ShopItem& item, const StoreAnswer& answer, const Done& done);
    bool IsDelivered(const std::string& transactionId) const;
    /// Restored is what was paid and told long ago.
    enum class Way { Bought, Late, Restored };
    /// Answers whether the player has it.
    bool Deliver(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, Way way);
    void DeliverLate(const StorePurchase& purchase, Way way);
    void SomethingHasArrived();
    void Pay(ShopOrder order);
    std::optional<ShopItem> AskSellers(const std::string& id) const;
    /// What the last session was to bring to a level.
    void PayOwed();
    void TellDelivering(const ShopItem& item, bool isLate) const;
    void ConfirmDelivered() const;
    void Tell(const StorePurchase& purchase, const StoreItem& product, const ShopItem& item, int payerType) const;
    void TellFailure(const std::string& productId, const ShopItem& item, PurchaseFailureReason reason,
                     const std::string& message) const;

    const ShopGame game;
    Base::Signal<const std::string& /*id*/, std::vector<ShopItem>&> sellers;
    bool isInProcess = false;
    bool isBringing = false; // a seller, to a level
    Base::Connections events;
};

} // namespace Dodi
