#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/storage/SaveFile.h"
#include "app/storage/StorageItem.h"
#include "sdk/store/Store.h"

#include <map>

namespace Dodi {

using Modules::General::StorePurchase;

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
    std::string SourceId = {};          // the seller, as statistics know him; empty when he has no other name there

    const std::string& Source() const { return SourceId.empty() ? ViewId : SourceId; }
    void Describe(Base::Fields& f) {
        f("Id", Id)("RewardInfos", RewardInfos)("ViewId", ViewId)("LateRewardInfos", LateRewardInfos)(
            "ReceiveReason", ReceiveReason)("SourceId", SourceId);
    }
};

/// What the player has asked the store for, and not got all of yet.
struct ShopOrder : ShopItem {
    std::string ProductId;     // as the store calls it
    std::string TransactionId; // once the store has named it, as for what is paid later
    bool HasFailed = false;    // it was delivered, but this could not be given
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

/// Had what was owed of delivered orders among those that wait for the store.
class ShopStorageV2 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 2;

    struct Order : ShopOrder {
        bool IsOwed = false;
        void Describe(Base::Fields& f) { ShopOrder::Describe(f), f("IsOwed", IsOwed); }
    };
    std::vector<Order> Orders;
    std::vector<std::string> DeliveredTransactions;
    std::int64_t DeliveredCount = 0;

    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
    void Describe(Base::Fields& f) override {
        f("Orders", Orders)("DeliveredTransactions", DeliveredTransactions)("DeliveredCount", DeliveredCount);
    }
};

/// What was ordered and what was delivered, so that whatever happens between payment and delivery, the player gets all
/// of it, once.
class ShopStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Shop";
    static constexpr int StorageVersion = 3;

    std::vector<ShopOrder> Orders;                  // that wait for the store, the newest last
    std::vector<ShopOrder> Owed;                    // of what was delivered: sellers bring it to a level, or it failed
    std::vector<std::string> DeliveredTransactions; // the keys of the last ones
    std::int64_t DeliveredCount = 0;                // of all there have ever been

    void Remember(const std::string& key);
    bool IsDelivered(const StorePurchase& purchase) const;
    /// Several offers sell the same product: without a transaction it is that of the newest.
    std::vector<ShopOrder>::iterator FindOrder(std::string_view productId, std::string_view transactionId);
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
    void Describe(Base::Fields& f) override {
        f("Orders", Orders)("Owed", Owed)("DeliveredTransactions", DeliveredTransactions)("DeliveredCount",
                                                                                          DeliveredCount);
    }

private:
    bool IsDelivered(const std::string& key) const;
};

/// By which a save knows a purchase: some stores give two of them one name, or none at all, and only their receipts
/// differ. Empty when there is neither.
std::string KeyOf(const StorePurchase& purchase);

/// Who has paid. Without an account he is known by his progress. With one he is not: it may have begun on several
/// devices, and only one of them is left.
struct Payer {
    std::string Account, Progress;

    bool IsOf(const Payer& other) const {
        return Account == other.Account && (!Account.empty() || Progress == other.Progress);
    }
};

/// What the last purchases on this device have brought, kept beside the save: that of another device which has got
/// further may take its place, and knows nothing of them.
class Deliveries {
public:
    Deliveries();

    /// Their transactions are the keys. Those after which so much else was delivered that this progress can't know them
    /// any more are not among them.
    std::vector<ShopOrder> Of(const Payer& payer, const ShopStorage& save) const;
    /// Anew, if it is known. The save is written right after it.
    void Keep(const Payer& payer, ShopOrder delivered, const ShopStorage& save);
    /// What was paid for without an account goes into the first one that takes the place of that progress. There, too,
    /// it stays.
    void TakeAlong(const std::string& account);
    void Delete();

private:
    struct Delivery : ShopOrder, Payer {
        std::int64_t Number = 0; // of all that his progress had been brought
        bool IsTakenAlong = false;
        void Describe(Base::Fields& f) {
            ShopOrder::Describe(f);
            f("Account", Account)("Player", Progress)("Number", Number)("IsTakenAlong", IsTakenAlong);
        }
    };
    void Write(bool isAlone);

    SaveFile file;
    std::vector<Delivery> all;
};

} // namespace Dodi
