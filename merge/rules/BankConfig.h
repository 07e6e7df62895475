#pragma once

#include "base/OrderedMap.h"
#include "engine/content/Config.h"
#include "merge/rules/Segmentation.h"

namespace MergeGame {

/// One item for coins. Each further one costs the next price, until there are no more prices.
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

/// Energy and coins for those who have run out of energy. It is saved while it is being paid for.
struct OutOfEnergyOfferInfo {
    bool enabled = true;
    std::string storeId;
    int energyCount = 0, coinsCount = 0, discount = 0;
    std::string price; // empty: that of the store

    void Describe(Base::Fields& f) {
        f("enabled", enabled)("storeId", storeId)("energyCount", energyCount)("coinsCount", coinsCount)(
            "discount", discount)("price", price);
    }
};

/// That for the first condition that is true.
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

/// Energy for coins. Each time costs more; the first price comes back when the player has bought none for some hours.
struct EnergyConfig {
    std::vector<int> EnergyPurchasePrices{10}; // the last one goes on for ever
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
    /// Coins for new small bundles before their time.
    int SmallBankResetPrice = 600;
    SegmentationConfig Segmentation; // of the big bundles

    void Describe(Base::Fields& f) override {
        f("EnergyConfig", Energy)("OutOfEnergyOfferConfig", OutOfEnergyOffer);
        FIELDS(f, SmallBundlesOnScreenCount, SmallBundles, SmallBundlesUpdatePeriodSeconds, SmallBankResetPrice);
        f("SegmentationConfig", Segmentation);
    }

    /// For tools: new small bundles from a table of items in the festive skin, their stages and prices. Throws at what
    /// it can't read.
    void ParseQuestsFromFile(const std::string& path, int pricesProgressionCount);
};

/// Of the two big bundles in the shop.
enum class OfferId : std::int32_t { None, First, Second };
ENUM_NAMES(OfferId, None, First, Second);

/// Items, energy and coins for real money.
struct BigBankBundle {
    struct Item {
        ObjectType Type = ObjectType::None;
        int stage = 0, count = 1;
        /// Whatever their counts.
        bool AreObjectsEqual(const Item& second) const { return Type == second.Type && stage == second.stage; }
        void Describe(Base::Fields& f) {
            f("ObjectType", Type, {.required = true})("stage", stage, {.required = true});
            f("count", count, {.required = true, .atLeast = 0, .atMost = 100});
        }
    };
    std::string id; // also of the product in the store
    std::vector<Item> objectBundleItems;
    int energyCount = 0, hardCurrencyCount = 0;
    std::string bundleLocalizationKey, Tier;
    int seasonPassLevel = 0; // from which it may be offered
    std::vector<int> segments;
    OfferId lastOfferId = OfferId::None; // for other games that read the same bundles; saves may be older than it is

    void Describe(Base::Fields& f) {
        f("id", id, {.required = true})("objectBundleItems", objectBundleItems, {.required = true})(
            "energyCount", energyCount, {.required = true})("hardCurrencyCount", hardCurrencyCount, {.required = true})(
            "bundleLocalizationKey", bundleLocalizationKey, {.was = "bundleNameKey", .required = true})(
            "Tier", Tier, {.required = true})("seasonPassLevel", seasonPassLevel, {.required = true})(
            "segments", segments, {.required = true})("lastOfferId", lastOfferId);
    }
};

/// Players for whom the condition is true.
struct SegmentationGroup {
    std::string condition;
    int id = 0;

    void Describe(Base::Fields& f) { f("condition", condition, {.required = true})("id", id, {.required = true}); }
};

/// What the server decides of the bank.
struct FeatureBankConfig {
    struct Offers {
        std::vector<BigBankBundle> offers;
        void Describe(Base::Fields& f) { f("offers", offers, {.required = true}); }
    };
    /// Only the first ones count.
    std::vector<Offers> BigBundleOffers;
    int BigBundlesUpdatePeriodSeconds = 86400;
    /// The first one that fits counts.
    std::vector<SegmentationGroup> SegmentationGroups;

    void Describe(Base::Fields& f) { FIELDS(f, BigBundleOffers, BigBundlesUpdatePeriodSeconds, SegmentationGroups); }
};

// --- what is saved

struct BankData {
    struct BankSave {
        Base::DateTime SmallBankUpdateTime, BigBankUpdateTimeFirst, BigBankUpdateTimeSecond;
        std::vector<std::string> ActiveBigBankIDs;
        /// How often each small bundle of this period was bought. They stand in the shop in this order.
        Base::OrderedMap<std::string, int> SmallPurchases;
        bool UserHasSeenOffers = true;

        void Describe(Base::Fields& f) {
            f("SmallBankUpdateTime", SmallBankUpdateTime)("BigBankUpdateTimeFirst", BigBankUpdateTimeFirst);
            f("BigBankUpdateTimeSecond", BigBankUpdateTimeSecond)("ActiveBigBankIDs", ActiveBigBankIDs);
            f("SmallPurchases", SmallPurchases)("UserHasSeenOffers", UserHasSeenOffers);
        }
    };
    struct SegmentationState {
        int EnergySpentCount = 0; // since the big bundle came
        int LastSegmentGroup = -1;

        void Describe(Base::Fields& f) {
            f("EnergySpentCount", EnergySpentCount, ACount)("LastSegmentGroup", LastSegmentGroup);
        }
    };
    BankSave Save;
    SegmentationState Segmentation;

    void Describe(Base::Fields& f) { f("BankSave", Save)("SegmentationState", Segmentation); }
};

/// The host's offer of coins and energy for a while.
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

/// What somebody is paying for at the moment. The host saves it: if the game ends before the store has answered, the
/// purchase is completed the next time. It has what was sold, since nobody may sell it any more by then.
struct PurchasePendingData {
    bool IsMergeOffer = false, IsSpecialOffer = false, IsBigBundle = false;
    std::string Id, GroupId;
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
