#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/storage/SaveFile.h"
#include "app/storage/StorageItem.h"
#include "app/time/RetryPause.h"
#include "sdk/store/Store.h"

#include <map>

namespace Dodi {

using Modules::General::StorePurchase;

/// Product of the store, with what the player gets for it.
struct ShopItem {
    std::string Id; // of the product, in the game
    std::vector<RewardInfo> RewardInfos;
    std::string ViewId; // what sells it
    /// For purchases with an effect on the current level, such as more moves: rewards that the player gets instead if
    /// the purchase is paid after the level, or if the game ends before the effect. After the effect, the seller must
    /// call PurchaseManager::FinishBringingToLevel().
    std::vector<RewardInfo> LateRewardInfos = {};
    std::string ReceiveReason = "bank"; // for analytics
    bool IsShownLater = false;          // the counters wait until the seller has shown the rewards
    std::string SourceId = {};          // name of the seller in analytics; empty = ViewId

    const std::string& Source() const { return SourceId.empty() ? ViewId : SourceId; }
    void Describe(Base::Fields& f) {
        f("Id", Id)("RewardInfos", RewardInfos)("ViewId", ViewId)("LateRewardInfos", LateRewardInfos);
        f("ReceiveReason", ReceiveReason)("SourceId", SourceId);
    }
};

/// Purchase that the player has begun, and that has not been delivered completely.
struct ShopOrder : ShopItem {
    std::string ProductId;     // of the product, in the store
    std::string TransactionId; // empty until the store has named it, as for late payments
    bool HasFailed = false;    // delivered, but these rewards could not be given
    RetryPause Pause = {};     // before the next attempt to give them; not saved
    void Describe(Base::Fields& f) {
        ShopItem::Describe(f);
        f("ProductId", ProductId)("TransactionId", TransactionId)("HasFailed", HasFailed);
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

/// Older version, which had the orders that wait for the store and the owed rewards in one list.
class ShopStorageV2 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 2;

    struct Order : ShopOrder {
        bool IsOwed = false;
        void Describe(Base::Fields& f) {
            ShopOrder::Describe(f);
            f("IsOwed", IsOwed);
        }
    };
    std::vector<Order> Orders;
    std::vector<std::string> DeliveredTransactions;
    std::int64_t DeliveredCount = 0;

    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
    void Describe(Base::Fields& f) override {
        f("Orders", Orders)("DeliveredTransactions", DeliveredTransactions)("DeliveredCount", DeliveredCount);
    }
};

/// Orders and deliveries. With them the player gets everything that was paid for exactly once, whatever happens between
/// payment and delivery.
class ShopStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 3;

    std::vector<ShopOrder> Orders; // waiting for the store, the newest last
    std::vector<ShopOrder> Owed;   // rewards of delivered orders that are for a level, or that have failed
    std::vector<std::string> DeliveredTransactions; // keys of the latest ones (see KeyOf)
    std::int64_t DeliveredCount = 0;                // of all times

    void Remember(const std::string& key);
    bool IsDelivered(const StorePurchase& purchase) const;
    /// Returns the order of a purchase. Several offers may sell the same product: without a transaction the newest
    /// order counts.
    std::vector<ShopOrder>::iterator FindOrder(std::string_view productId, std::string_view transactionId);
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
    void Describe(Base::Fields& f) override {
        f("Orders", Orders)("Owed", Owed)("DeliveredTransactions", DeliveredTransactions);
        f("DeliveredCount", DeliveredCount);
    }

private:
    bool IsDelivered(const std::string& key) const;
};

/// Returns the key by which a save recognises a purchase: the transaction and a hash of the receipt. Some stores give
/// two purchases the same transaction or none, and only the receipts differ. Empty if there is neither.
std::string KeyOf(const StorePurchase& purchase);

/// Identifies a player who has paid: by the account, or without one by the id of the progress. Players with an account
/// may have begun on several devices, and have kept the progress of only one.
struct Payer {
    std::string Account, Progress;

    bool IsSamePlayer(const Payer& other) const {
        return Account == other.Account && (!Account.empty() || Progress == other.Progress);
    }
};

/// Latest purchases that were delivered on this device, in a file beside the save. They are needed when a save from
/// another device replaces the present one, and lacks these purchases.
class Deliveries {
public:
    Deliveries();

    /// Returns the deliveries to a player, with their keys as TransactionId. Those that the save can't remember any
    /// more, because so much was delivered afterwards, are left out.
    std::vector<ShopOrder> Of(const Payer& payer, const ShopStorage& save) const;
    /// Adds a delivery, or replaces it if it is known. The save must be written right afterwards.
    void Keep(const Payer& payer, ShopOrder delivered, const ShopStorage& save);
    /// Copies purchases that were made without an account to `account`. Each is copied only once: to the first account
    /// that the player signs in to.
    void CopyToAccount(const std::string& account);
    void Delete();

private:
    struct Delivery : ShopOrder, Payer {
        std::int64_t Number = 0; // DeliveredCount of the save at that time
        bool IsCopiedToAccount = false;
        void Describe(Base::Fields& f) {
            ShopOrder::Describe(f);
            f("Account", Account)("Player", Progress)("Number", Number)("IsTakenAlong", IsCopiedToAccount);
        }
    };
    void Write(bool flushFolder);

    SaveFile file;
    std::vector<Delivery> deliveries;
};

} // namespace Dodi
