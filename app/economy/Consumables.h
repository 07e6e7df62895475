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
    InfinityLives, // in seconds, like all that are infinite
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

/// What statistics learn when the player has got or spent something: what, as JSON, and why.
struct GameValuesChange {
    std::string FreeReceived, PaidReceived, FreeSpent, PaidSpent, Reason;
};

/// How much of everything the player holds, and how much of that he has paid for. What was free is spent first.
class Consumables {
public:
    Base::Signal<const GameValuesChange&> Changed;

    void Add(ConsumableType type, int count, ExpenseType expenseType, const std::string& reason);
    /// The same, and nobody is told.
    static void Count(ConsumableType type, int count, ExpenseType expenseType);
    /// Answers what it was taken from.
    ExpenseType Spend(ConsumableType type, int count, const std::string& purpose);
    /// The same of what was spent last.
    ExpenseType LastExpenseType() const { return lastExpenseType; }

    /// What an older save has counted was all paid for, or all free. Once, and only where the save asks for it.
    void DefineAll(bool isPayingUser);

    /// Until the end of a purchase all that it brings is told as one change.
    void BeginPurchase() { isCollecting = true; }
    void EndPurchase(bool isBought = true);

private:
    struct Receipt {
        ConsumableType type;
        int count;
        ExpenseType expenseType;
        std::string reason;
    };
    std::string ToJson(ExpenseType expenseType, int sign) const;
    void Tell();
    void Raise(const GameValuesChange& change) const;

    std::vector<Receipt> receipts;
    bool isCollecting = false;
    ExpenseType lastExpenseType = ExpenseType::None;
};

struct ConsumableContainerSaveData {
    ConsumableType Type = ConsumableType::None;
    std::int32_t FreeContentCount = 0, PaidContentCount = 0;
    // Of older saves, which didn't know what was paid for.
    Base::DateTime Duration{}; // the end of what is infinite
    std::int32_t Count = 0;
    void Describe(Base::Fields& f) {
        f("Type", Type)("Duration", Duration)("Count", Count)("FreeContentCount", FreeContentCount)("PaidContentCount",
                                                                                                    PaidContentCount);
    }
};

class ConsumableContainersStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ConsumableContainer";
    static constexpr int StorageVersion = 1;

    std::vector<ConsumableContainerSaveData> Consumables;

    bool IsNeedDefine = false; // what older saves have counted is still to be taken over

    ConsumableContainerSaveData& Of(ConsumableType type);
    void Describe(Base::Fields& f) override { f("Consumables", Consumables)("IsNeedDefine", IsNeedDefine); }
};

} // namespace Dodi
