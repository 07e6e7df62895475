/*
 * Supplies the variables that conditions can use. PlayerVariables() returns a map of functions
 * that read the purchases, the save, the currency and the lives when they are called, so one map
 * keeps giving present values. Most purchase variables come from the table Periods, where each row
 * joins a range of days with the method of Spent that turns the sums into a value.
 */
#include "app/conditions/PlayerVariables.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Dodi {
namespace {

/// Returns the days since a purchase, rounded up: one of a minute ago was made 1 day ago.
int DaysAgo(const PurchaseInfoItem& purchase, Base::DateTime now) {
    // 1.2 days become 2. A purchase at this very moment gives 0, and one dated in the future gives
    // 0 or less.
    return static_cast<int>(std::ceil(static_cast<float>((now - purchase.PurchaseDateUtc()).TotalDays())));
}

/// Sums of the purchases in a period.
struct Spent {
    float max = 0;
    double sum = 0;
    int count = 0;

    float Max() const { return max; }
    float Sum() const { return static_cast<float>(sum); }
    /// Not a number if there are no purchases: conditions such as "< 5" and "> 5" are false then.
    float Average() const { return Sum() / static_cast<float>(count); }
};

// Its negative is the lower limit of MaxPurchase, which therefore also counts purchases dated in
// the future. The other periods begin at 0 or later and leave them out.
constexpr int Ever = std::numeric_limits<int>::max();

struct Period {
    const char* name;
    float (Spent::*value)() const;
    int minDaysAgo, maxDaysAgo; // minDaysAgo itself doesn't belong to the period
};
constexpr Period Periods[] = {
    {"Period1_30DaysMaxPurchase", &Spent::Max, 0, 30},   {"Period1_14DaysMaxPurchase", &Spent::Max, 0, 14},
    {"Period14_DaysMaxPurchase", &Spent::Max, 14, Ever}, {"Period14_30DaysMaxPurchase", &Spent::Max, 14, 30},
    {"Period30_DaysMaxPurchase", &Spent::Max, 30, Ever}, {"Period30_45DaysMaxPurchase", &Spent::Max, 30, 45},
    {"Period45_DaysMaxPurchase", &Spent::Max, 45, Ever}, {"Average30DaysPurchaseCost", &Spent::Average, 0, 30},
    {"SumOf30DaysPurchaseCost", &Spent::Sum, 0, 30},     {"MaxPurchase", &Spent::Max, -Ever, Ever},
};

Spent SpentIn(const Period& period, Base::DateTime now) {
    Spent spent;
    for (const PurchaseInfoItem& purchase : PurchasesSavedData::AllPurchases()) {
        const int daysAgo = DaysAgo(purchase, now);
        // Periods that share a limit don't overlap: a purchase of 14 days ago belongs to
        // Period1_14DaysMaxPurchase, and one of 15 days ago to Period14_DaysMaxPurchase.
        if (daysAgo <= period.minDaysAgo || daysAgo > period.maxDaysAgo) continue;
        spent.max = std::max(spent.max, purchase.moneySpend);
        spent.sum += static_cast<double>(purchase.moneySpend);
        ++spent.count;
    }
    return spent;
}

// Gives -1 without purchases, so a condition such as "DaysSinceLastPurchase <= 7" is also true for
// a player who has bought nothing.
int DaysSinceLastPurchase(Base::DateTime now) {
    const auto& purchases = PurchasesSavedData::AllPurchases();
    const auto last = std::ranges::max_element(purchases, {}, &PurchaseInfoItem::purchaseDateUtc);
    return last == purchases.end() ? -1 : DaysAgo(*last, now);
}

} // namespace

void AddPurchaseVariables(ConditionVariables& variables, const CheckedTime& now) {
    // The functions may refer to their row because Periods exists as long as the program runs.
    // `now` is copied.
    for (const Period& period : Periods)
        variables[period.name] = [&period, now](auto&) { return (SpentIn(period, now()).*period.value)(); };
    variables["DaysSinceLastPurchase"] = [now](auto&) { return DaysSinceLastPurchase(now()); };
    // A player marked as a payer counts even if the list of purchases is empty.
    variables["HasAnyPurchase"] = [](auto&) {
        return !PurchasesSavedData::AllPurchases().empty() || PurchasesSavedData::IsPayer();
    };
}

void AddSessionVariables(ConditionVariables& variables, const CheckedTime& now) {
    // Without a save the result is the same as for a player who has never ended a session.
    const auto lastSessionEnd = [] {
        const auto* common = Storage::Get<CommonStorage>();
        return common ? common->LastSessionEndDate : Base::DateTime::Never;
    };
    variables["IsFirstSession"] = [lastSessionEnd](auto&) { return lastSessionEnd() == Base::DateTime::Never; };
    variables["LastSessionEndDeltaDays"] = [lastSessionEnd, now](auto&) {
        const Base::DateTime end = lastSessionEnd();
        // Keeps the fraction, unlike DaysSinceLastPurchase: 36 hours are 1.5 here and would be 2
        // there. The 0 becomes a float as well, so the variable has one type.
        return end == Base::DateTime::Never ? 0 : static_cast<float>((now() - end.ToUtc()).TotalDays());
    };
}

ConditionVariables PlayerVariables(const CheckedTime& now, const LivesManager& lives) {
    ConditionVariables variables;
    AddPurchaseVariables(variables, now);
    AddSessionVariables(variables, now);
    variables["HardCurrencyCount"] = [](auto&) { return Currencies::GetHardCurrency(0); };
    // Keeps a reference, so `lives` has to outlive the returned variables.
    variables["CountOfLives"] = [&lives](auto&) { return lives.CurrentLivesCount(); };
    return variables;
}

} // namespace Dodi
