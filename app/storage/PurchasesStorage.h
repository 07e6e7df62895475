#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>
#include <string>
#include <vector>

namespace Dodi {

/// Purchase for real money.
struct PurchaseInfoItem {
    std::int64_t purchaseDateUtc = 0; // in seconds since 1970
    float moneySpend = 0;             // the price tier
    std::string id;                   // of the product

    PurchaseInfoItem() = default;
    PurchaseInfoItem(std::string id, Base::DateTime dateUtc, float moneySpend)
        : purchaseDateUtc(static_cast<std::int64_t>(dateUtc.UnixSeconds())), moneySpend(moneySpend), id(std::move(id)) {
    }

    Base::DateTime PurchaseDateUtc() const {
        return Base::DateTime::FromUnixSeconds(static_cast<double>(purchaseDateUtc));
    }
    /// For the log.
    std::string ToString() const;
    void Describe(Base::Fields& f) { f("purchaseDateUtc", purchaseDateUtc)("moneySpend", moneySpend)("id", id); }
};

class PurchasesStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Purchases";
    static constexpr int StorageVersion = 1;

    bool IsPayer = false;
    std::vector<PurchaseInfoItem> AllPurchases;
    std::map<std::string, bool> BoughtEntities; // products that were bought

    void Describe(Base::Fields& f) override {
        f("IsPayer", IsPayer)("AllPurchases", AllPurchases)("BoughtEntities", BoughtEntities);
    }
};

/// The purchases of this player. They are recorded by the shop.
class PurchasesSavedData {
public:
    static const std::vector<PurchaseInfoItem>& AllPurchases() { return Record().AllPurchases; }
    static void AddPurchase(PurchaseInfoItem purchase);
    static float MoneySpent();

    static bool IsPayer() { return Record().IsPayer; }
    /// Returns 1 for players who have paid and 0 for others, as analytics needs it.
    static int PayerType() { return IsPayer() ? 1 : 0; }

    static void MarkEntityAsBought(const std::string& entityId, bool value);
    static bool IsEntityBought(const std::string& entityId);

private:
    static PurchasesStorage& Record();
};

} // namespace Dodi
