#pragma once

#include "base/OrderedMap.h"
#include "engine/content/Config.h"
#include "merge/rules/Segmentation.h"

namespace MergeGame {

/// Item that the shop sells for coins. Each further purchase costs the next price; after the last one the item is sold
/// out.
struct SmallBankBundle {
    struct Item {
        ObjectType Type = ObjectType::None;
        int stage = 0;
        void Describe(Base::Fields& f) {
            f("ObjectType", Type);
            FIELDS(f, stage);
        }
    };
    std::string id;
    Item objectBundleItems;
    std::vector<int> pricesProgression;
    std::string remainingTextKey = "merge_game_bank_small_remaining", outOfStockTextKey = "merge_game_bank_outofstock";

    void Describe(Base::Fields& f) {
        FIELDS(f, id, objectBundleItems, pricesProgression, remainingTextKey, outOfStockTextKey);
    }
};

/// Offer of energy and coins for real money, for players who have run out of energy. Saved while it is being paid for.
/// `discount` is a percentage that is only shown.
struct OutOfEnergyOfferInfo {
    bool enabled = true;
    std::string storeId;
    int energyCount = 0, coinsCount = 0, discount = 0;
    std::string price; // empty: the price of the store

    void Describe(Base::Fields& f) {
        f("enabled", enabled)("storeId", storeId)("energyCount", energyCount)("coinsCount", coinsCount)(
            "discount", discount)("price", price);
    }
};

/// Offer for players who fulfil the condition. The first one that fits is used.
struct OutOfEnergyOfferSubConfig {
    std::string condition, storeId;
    int energyCount = 0, coinsCount = 0, discount = 0;

    OutOfEnergyOfferInfo Info() const {
        return {.storeId = storeId, .energyCount = energyCount, .coinsCount = coinsCount, .discount = discount};
    }
    void Describe(Base::Fields& f) { FIELDS(f, condition, storeId, energyCount, coinsCount, discount); }
};

struct OutOfEnergyOfferConfig {
    bool enabled = false;
    std::vector<OutOfEnergyOfferSubConfig> segments;

    void Describe(Base::Fields& f) { FIELDS(f, enabled, segments); }
};

/// Prices of energy in coins. Each purchase costs the next price. The first price returns when a board is opened after
/// EnergyPriceRestoreTimerH hours without a purchase.
struct EnergyConfig {
    std::vector<int> EnergyPurchasePrices{10}; // the last one is used for all further purchases
    int EnergyPriceRestoreTimerH = 24;

    void Describe(Base::Fields& f) { FIELDS(f, EnergyPurchasePrices, EnergyPriceRestoreTimerH); }
};

class BankConfig final : public Engine::Config {
public:
    EnergyConfig Energy;
    OutOfEnergyOfferConfig OutOfEnergyOffer;
    int SmallBundlesOnScreenCount = 0;
    std::vector<SmallBankBundle> SmallBundles;
    int SmallBundlesUpdatePeriodSeconds = 0;
    /// Price in coins for new small bundles before their time.
    int SmallBankResetPrice = 600;
    SegmentationConfig Segmentation; // of the big bundles; not used by the shop

    void Describe(Base::Fields& f) override {
        f("EnergyConfig", Energy)("OutOfEnergyOfferConfig", OutOfEnergyOffer);
        FIELDS(f, SmallBundlesOnScreenCount, SmallBundles, SmallBundlesUpdatePeriodSeconds, SmallBankResetPrice);
        f("SegmentationConfig", Segmentation);
    }

    /// For tools: replaces the small bundles by those of a table with the columns item, stage and price. The items have
    /// the names of the Christmas skin. Throws if something can't be read.
    void ParseQuestsFromFile(const std::string& path, int pricesProgressionCount);
};

/// Position of a big bundle in the shop.
enum class OfferId : std::int32_t { None, First, Second };
ENUM_NAMES(OfferId, None, First, Second);

/// Big bundle: items, energy and coins that are sold together for real money.
struct BigBankBundle {
    struct Item {
        ObjectType Type = ObjectType::None;
        int stage = 0, count = 1;
        /// Compares type and stage, but not the count.
        bool AreObjectsEqual(const Item& second) const { return Type == second.Type && stage == second.stage; }
        void Describe(Base::Fields& f) {
            f("ObjectType", Type, {.required = true})("stage", stage, {.required = true});
            f("count", count, {.required = true, .atLeast = 0, .atMost = 100});
        }
    };
    std::string id; // also the id of the product in the store
    std::vector<Item> objectBundleItems;
    int energyCount = 0, hardCurrencyCount = 0; // below 1 = none
    std::string bundleLocalizationKey, Tier;
    int seasonPassLevel = 0; // level of the season pass from which the bundle may be offered
    std::vector<int> segments;
    OfferId lastOfferId = OfferId::None; // unused, only in configs

    void Describe(Base::Fields& f) {
        constexpr Base::FieldMarks Amount{.required = true, .atMost = 1'000'000};
        f("id", id, {.required = true})("objectBundleItems", objectBundleItems, {.required = true})(
            "energyCount", energyCount, Amount)("hardCurrencyCount", hardCurrencyCount, Amount)(
            "bundleLocalizationKey", bundleLocalizationKey, {.was = "bundleNameKey", .required = true})(
            "Tier", Tier, {.required = true})("seasonPassLevel", seasonPassLevel, {.required = true})(
            "segments", segments, {.required = true})("lastOfferId", lastOfferId);
    }
};

/// Group of players who fulfil a condition.
struct SegmentationGroup {
    std::string condition;
    int id = 0;

    void Describe(Base::Fields& f) { f("condition", condition, {.required = true})("id", id, {.required = true}); }
};

/// Settings of the shop that come from the server.
struct FeatureBankConfig {
    struct Offers {
        std::vector<BigBankBundle> offers;
        void Describe(Base::Fields& f) { f("offers", offers, {.required = true}); }
    };
    /// Only the first entry is used.
    std::vector<Offers> BigBundleOffers;
    int BigBundlesUpdatePeriodSeconds = 86400;
    /// A player belongs to the first group whose condition is fulfilled.
    std::vector<SegmentationGroup> SegmentationGroups;

    void Describe(Base::Fields& f) { FIELDS(f, BigBundleOffers, BigBundlesUpdatePeriodSeconds, SegmentationGroups); }
};

// --- saved data

struct BankData {
    struct BankSave {
        Base::DateTime SmallBankUpdateTime, BigBankUpdateTimeFirst, BigBankUpdateTimeSecond;
        std::vector<std::string> ActiveBigBankIDs;
        /// Number of purchases of each small bundle of this period, in the order in which the shop shows them.
        Base::OrderedMap<std::string, int> SmallPurchases;
        bool UserHasSeenOffers = true;

        void Describe(Base::Fields& f) {
            f("SmallBankUpdateTime", SmallBankUpdateTime)("BigBankUpdateTimeFirst", BigBankUpdateTimeFirst);
            f("BigBankUpdateTimeSecond", BigBankUpdateTimeSecond)("ActiveBigBankIDs", ActiveBigBankIDs);
            f("SmallPurchases", SmallPurchases)("UserHasSeenOffers", UserHasSeenOffers);
        }
    };
    struct SegmentationState {
        int EnergySpentCount = 0; // since the last change of the big bundles
        int LastSegmentGroup = -1;

        void Describe(Base::Fields& f) {
            f("EnergySpentCount", EnergySpentCount, ACount)("LastSegmentGroup", LastSegmentGroup);
        }
    };
    BankSave Save;
    SegmentationState Segmentation;

    void Describe(Base::Fields& f) { f("BankSave", Save)("SegmentationState", Segmentation); }
};

/// The host's offer of coins and energy for a limited time. `discount` is a percentage that is only shown.
struct OfferInfo {
    std::string storeId;
    int energyCount = 0, coinsCount = 0, discount = 0;
    Base::DateTime endTime, startTime;
    bool isPurchased = false;

    void Describe(Base::Fields& f) {
        f("storeId", storeId)("energyCount", energyCount)("coinsCount", coinsCount)("discount", discount)(
            "endTime", endTime)("startTime", startTime)("isPurchased", isPurchased);
    }
};

/// Purchase that is being paid for. The host saves it: if the game ends before the store has answered, the purchase is
/// completed in the next session. It contains the goods, as these may no longer be on sale by then.
struct PurchasePendingData {
    /// What was bought. IsMergeOffer: the host's `Offer`, in the host's own window. IsSpecialOffer: the same offer, in
    /// a window of the board. IsBigBundle: `Bundle`. If all are false: `EnergyOffer`.
    bool IsMergeOffer = false, IsSpecialOffer = false, IsBigBundle = false;
    std::string Id, GroupId; // of the product in the store; of the big bundle
    std::optional<BigBankBundle> Bundle;
    std::optional<OfferInfo> Offer;
    std::optional<OutOfEnergyOfferInfo> EnergyOffer;

    void Describe(Base::Fields& f) {
        f("IsMergeOffer", IsMergeOffer)("IsSpecialOffer", IsSpecialOffer)("IsBigBundle", IsBigBundle)("Id", Id)(
            "GroupId", GroupId)("Bundle", Bundle)("Offer", Offer)("EnergyOffer", EnergyOffer);
    }
};

struct EnergyData {
    int PurchasedCount = 0;
    Base::DateTime LastPurchaseDate;
    void Describe(Base::Fields& f) {
        f("PurchasedCount", PurchasedCount, ACount)("LastPurchaseDate", LastPurchaseDate);
    }
};

struct EnergyOutOfferData {
    double LastPurchaseMinutes = 0; // since the year 1
    void Describe(Base::Fields& f) { f("LastPurchaseMinutes", LastPurchaseMinutes); }
};

} // namespace MergeGame
