#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"

#include <string>
#include <vector>

namespace Dodi {

enum class ConsumableType : std::int32_t {
    None,
    HardCurrency,
    InGameBoosterSingle,
    InGameBoosterAoe,
    InGameBoosterShuffle,
    InGameBoosterMove,
    InGameBoosterVertical,
    InGameBoosterHorizontal,
    StartBombBooster,
    StartColorBallBooster,
    StartRocketBooster,
    InfinityLives, // in seconds, as for all that are infinite
    Moves,
    Lives,
    InfinityStartBombBooster,
    InfinityStartColorBallBooster,
    InfinityStartRocketBooster,
    AdditionalSteps5,
    MaxLives,
    StartSeekerBooster,
    InfinityStartSeekerBooster,
    MergeEnergy,
    MergeQuestPoints,
    MergeAlbumCard,
};

/// Whether the player has paid for something with real money.
enum class ExpenseType : std::int32_t { None, Paid, Free };

/// Report for analytics: what the player has received or spent, as JSON, and why.
struct GameValuesChange {
    std::string FreeReceived, PaidReceived, FreeSpent, PaidSpent, Reason;
};

/// Counts how much of everything the player holds, and how much of it they have paid for. Free amounts are spent first.
class Consumables {
public:
    Base::Signal<const GameValuesChange&> Changed;

    void Add(ConsumableType type, int count, ExpenseType expenseType, const std::string& reason);
    /// Like Add(), but analytics are not told. A negative `count` takes something away.
    static void AddWithoutReport(ConsumableType type, int count, ExpenseType expenseType);
    /// Returns Free if only free amounts were taken, else Paid. `heldCount` is what the player had before. Whatever of
    /// it was never added here, such as the coins of a new player, is free. If `purpose` is empty, the amount is the
    /// price of what is added next, and both are reported together.
    ExpenseType Spend(ConsumableType type, int count, int heldCount, const std::string& purpose);
    /// Returns the result of the last Spend().
    ExpenseType LastExpenseType() const { return lastExpenseType; }

    /// Counts everything in an older save as paid, or everything as free. Happens once, and only if the save needs it
    /// (IsNeedDefine).
    void DefineAll(bool isPayingUser);

    /// Everything that is added until EndPurchase() becomes one report. If `isBought` is false, it is reported together
    /// with the next addition.
    void BeginPurchase() { isCollecting = true; }
    void EndPurchase(bool isBought = true);

private:
    struct Entry {
        ConsumableType type;
        int count;
        ExpenseType expenseType;
        std::string reason;
    };
    std::string ToJson(ExpenseType expenseType, int sign) const;
    void Report();
    void Raise(const GameValuesChange& change) const;

    std::vector<Entry> unreported;
    bool isCollecting = false;
    ExpenseType lastExpenseType = ExpenseType::None;
};

struct ConsumableContainerSaveData {
    ConsumableType Type = ConsumableType::None;
    std::int32_t FreeContentCount = 0, PaidContentCount = 0;
    // Only in older saves, which didn't record what was paid for.
    Base::DateTime Duration{}; // end of an infinite one
    std::int32_t Count = 0;
    void Describe(Base::Fields& f) {
        f("Type", Type)("Duration", Duration)("Count", Count)("FreeContentCount", FreeContentCount);
        f("PaidContentCount", PaidContentCount);
    }
};

class ConsumableContainersStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ConsumableContainer";
    static constexpr int StorageVersion = 1;

    std::vector<ConsumableContainerSaveData> Consumables;

    bool IsNeedDefine = false; // an older save, which DefineAll() has to convert

    ConsumableContainerSaveData& Of(ConsumableType type);
    void Describe(Base::Fields& f) override { f("Consumables", Consumables)("IsNeedDefine", IsNeedDefine); }
};

} // namespace Dodi
