/*
 * Checks the variables that tell conditions about a player's purchases and sessions. The fixture
 * registers the storage types and adds variables that take the time from its own clock value. The
 * tests then change the storage or that time and let Expect evaluate conditions again.
 */
#include "app/conditions/PlayerVariables.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct PlayerVariablesTest : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    // The variables read this through a function at each check, so a test can move the time
    // without adding them again.
    DateTime now = DateTime(2026, 6, 30, 12).As(Base::DateKind::Utc);
    ConditionVariables variables;

    PlayerVariablesTest() {
        RegisterStorageTypes(storage);
        AddPurchaseVariables(variables, [this] { return now; });
        AddSessionVariables(variables, [this] { return now; });
    }
    void Buy(double daysAgo, float price) {
        storage.GetOrCreateItem<PurchasesStorage>().AllPurchases.emplace_back("x", now - TimeSpan::FromDays(daysAgo),
                                                                              price);
    }
    void Expect(std::initializer_list<const char*> conditions) {
        for (const char* condition : conditions) {
            const auto result = ConditionsChecker(variables).Check(condition);
            EXPECT_EQ(result.Code, ExpressionProcessorErrorCode::Ok) << condition;
            EXPECT_TRUE(result.IsTrue) << condition;
        }
    }
};

TEST_F(PlayerVariablesTest, DescribePurchases) {
    Expect({"MaxPurchase == 0.0", "not HasAnyPurchase", "DaysSinceLastPurchase == -1"});
    // Without purchases the average is neither below 100 nor at least 0, as if it were not a
    // number.
    Expect({"not ( Average30DaysPurchaseCost < 100 )", "not ( Average30DaysPurchaseCost >= 0 )"});
    // The flag is enough for HasAnyPurchase: the list of purchases is still empty.
    storage.GetOrCreateItem<PurchasesStorage>().IsPayer = true;
    Expect({"HasAnyPurchase"});

    Buy(10, 5);
    Buy(20, 20);
    // Prices 5 and 20 give a sum of 25 and an average of 12.5. The later purchase was 10 days ago.
    Expect({"Period1_14DaysMaxPurchase == 5", "Period14_30DaysMaxPurchase == 20", "Period1_30DaysMaxPurchase == 20",
            "SumOf30DaysPurchaseCost == 25", "Average30DaysPurchaseCost == 12.5", "Period30_DaysMaxPurchase == 0",
            "DaysSinceLastPurchase == 10"});

    storage.GetOrCreateItem<PurchasesStorage>().AllPurchases.clear();
    // Exactly 14 days still belong to the earlier period. One minute more moves the purchase to
    // the next one, and the begun day counts as a whole: 15.
    Buy(14, 3);
    Expect({"Period1_14DaysMaxPurchase == 3", "Period14_DaysMaxPurchase == 0"});
    now += TimeSpan::FromMinutes(1);
    Expect({"Period1_14DaysMaxPurchase == 0", "Period14_DaysMaxPurchase == 3", "DaysSinceLastPurchase == 15"});
    // A purchase of this moment is too new for the periods that start at day 1, so their maximum
    // stays 3.
    Buy(0, 50);
    Expect({"MaxPurchase == 50", "Period1_30DaysMaxPurchase == 3", "DaysSinceLastPurchase == 0"});
}

TEST_F(PlayerVariablesTest, DescribeTheTimeSinceTheLastSession) {
    Expect({"IsFirstSession", "LastSessionEndDeltaDays == 0.0"});
    // The date is stored in local time while the clock value is UTC. The result must be 36 / 24 =
    // 1.5 days in each time zone.
    storage.GetOrCreateItem<CommonStorage>().LastSessionEndDate = (now - TimeSpan::FromHours(36)).ToLocal();
    Expect({"not IsFirstSession", "LastSessionEndDeltaDays == 1.5"});
}

} // namespace
