/*
 * Keeps saved counts of free and paid units for each consumable type, and turns additions and
 * spendings into reports for analytics. The saved counts change at once, while entries for the
 * next report wait in `unreported` until Report() merges them and raises `Changed`. During a
 * purchase additions only gather there, and a spending without a purpose waits in the same list as
 * the price of what comes next. DefineAll() fills the two counts from the fields of an older save.
 */
#include "app/economy/Consumables.h"

#include "app/economy/Amounts.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

namespace Dodi {

namespace {

/// Returns the name in analytics. Throws for a type without one.
const char* IdOf(ConsumableType type) {
    using enum ConsumableType;
    // The lookup compares types, so the order of the rows is free. A new ConsumableType needs a
    // row here before it can be added or spent, since ContainerOf() throws without one.
    static constexpr std::pair<ConsumableType, const char*> Ids[] = {{HardCurrency, "hard_currency"},
                                                                     {InGameBoosterSingle, "b4"},
                                                                     {InGameBoosterAoe, "b5"},
                                                                     {InGameBoosterShuffle, "b6"},
                                                                     {InGameBoosterMove, "b7"},
                                                                     {InGameBoosterVertical, "b8"},
                                                                     {InGameBoosterHorizontal, "b10"},
                                                                     {StartBombBooster, "b1"},
                                                                     {StartColorBallBooster, "b2"},
                                                                     {StartRocketBooster, "b3"},
                                                                     {InfinityLives, "infinity_lives"},
                                                                     {Moves, "moves"},
                                                                     {Lives, "lives"},
                                                                     {InfinityStartBombBooster, "b1i"},
                                                                     {InfinityStartColorBallBooster, "b2i"},
                                                                     {InfinityStartRocketBooster, "b3i"},
                                                                     {AdditionalSteps5, "additional_steps5"},
                                                                     {MaxLives, "max_lives"},
                                                                     {StartSeekerBooster, "b11"},
                                                                     {InfinityStartSeekerBooster, "b11i"},
                                                                     {MergeEnergy, "mnrg"},
                                                                     {MergeQuestPoints, "mpts"},
                                                                     {MergeAlbumCard, "mabc"}};
    const auto* found = std::ranges::find(Ids, type, &std::pair<ConsumableType, const char*>::first);
    return found == std::end(Ids) ? throw std::invalid_argument("Wrong booster type") : found->second;
}

// The name is checked first because Of() creates a container for a type it doesn't find. Otherwise
// a type such as None would get into the save before anything failed.
ConsumableContainerSaveData& ContainerOf(ConsumableType type) {
    IdOf(type); // throws for a type that analytics doesn't know
    return Storage::GetOrCreate<ConsumableContainersStorage>().Of(type);
}

} // namespace

// The result refers to an element of the vector. Don't keep it across a call for another type,
// which may append and move the elements.
ConsumableContainerSaveData& ConsumableContainersStorage::Of(ConsumableType type) {
    const auto found = std::ranges::find(Consumables, type, &ConsumableContainerSaveData::Type);
    return found == Consumables.end() ? Consumables.emplace_back(ConsumableContainerSaveData{type}) : *found;
}

// An `expenseType` of None changes neither count, but the container is still created.
void Consumables::AddWithoutReport(ConsumableType type, int count, ExpenseType expenseType) {
    ConsumableContainerSaveData& container = ContainerOf(type);
    if (expenseType == ExpenseType::Free) container.FreeContentCount = AddLimited(container.FreeContentCount, count);
    if (expenseType == ExpenseType::Paid) container.PaidContentCount = AddLimited(container.PaidContentCount, count);
    Storage::MarkForSaving<ConsumableContainersStorage>();
}

// The counts are changed first, so a type without a name throws before it reaches `unreported`,
// and ToJson() can rely on IdOf() for the entries there.
void Consumables::Add(ConsumableType type, int count, ExpenseType expenseType, const std::string& reason) {
    AddWithoutReport(type, count, expenseType);
    unreported.push_back({type, count, expenseType, reason});
    if (!isCollecting) Report();
}

// `count` must not be negative, since it is the upper bound of a clamp that starts at 0. A count
// of 0 takes nothing and gives Free.
ExpenseType Consumables::Spend(ConsumableType type, int count, int heldCount, const std::string& purpose) {
    ConsumableContainerSaveData& container = ContainerOf(type);
    // Whatever the player held beyond the recorded paid amount is free. With 100 held, 10 recorded
    // as free and 30 as paid, the free count rises to 70. It is never lowered here.
    container.FreeContentCount =
        std::max(container.FreeContentCount, std::max(heldCount, 0) - std::max(container.PaidContentCount, 0));
    // Continuing with 70 free and 30 paid, a price of 80 takes 70 free and 10 paid units. That
    // leaves 0 and 20, and the result is Paid, although most of the price was free.
    const int fromFree = std::clamp(container.FreeContentCount, 0, count);
    container.FreeContentCount -= fromFree;
    container.PaidContentCount = std::max(container.PaidContentCount - (count - fromFree), 0);
    Storage::MarkForSaving<ConsumableContainersStorage>();
    lastExpenseType = fromFree == count ? ExpenseType::Free : ExpenseType::Paid;
    if (purpose.empty()) {
        // The minus sign marks a spending for ToJson() and Report(). The reason stays empty
        // because the report takes it from the addition that follows.
        if (count > 0) unreported.push_back({type, -count, lastExpenseType, ""});
        return lastExpenseType;
    }
    GameValuesChange change{.Reason = purpose};
    std::string& spent = lastExpenseType == ExpenseType::Free ? change.FreeSpent : change.PaidSpent;
    if (count > 0) spent = Engine::Json::Object({{IdOf(type), count}}).ToText();
    // A spending with a purpose is reported alone and at once, even during a purchase. Entries in
    // `unreported` stay there. With a count of 0 the report holds just the reason.
    Raise(change);
    return lastExpenseType;
}

// Must run while the old fields still hold their values. The flag is cleared on the first run, so
// a later call can't overwrite counts that have changed since.
void Consumables::DefineAll(bool isPayingUser) {
    using enum ConsumableType;
    constexpr ConsumableType Infinite[] = {InfinityLives, InfinityStartBombBooster, InfinityStartColorBallBooster,
                                           InfinityStartRocketBooster, InfinityStartSeekerBooster};
    auto& saved = Storage::GetOrCreate<ConsumableContainersStorage>();
    if (!std::exchange(saved.IsNeedDefine, false)) return;
    const Base::DateTime now = Engine::App().clock.UtcNow();
    for (ConsumableContainerSaveData& container : saved.Consumables) {
        // An infinite type is counted in seconds, so its saved end becomes the time left: one that
        // ends in 90 seconds counts as 90. One that has run out gives a negative amount and is
        // skipped below.
        const double oldAmount =
            Base::Contains(Infinite, container.Type) ? (container.Duration - now).TotalSeconds() : container.Count;
        std::int32_t& newAmount = isPayingUser ? container.PaidContentCount : container.FreeContentCount;
        // The limit is applied before the cast, because converting a double beyond the range of
        // int is undefined.
        if (oldAmount > 0) newAmount = static_cast<int>(std::min(oldAmount, double(std::numeric_limits<int>::max())));
    }
    Storage::MarkForSaving<ConsumableContainersStorage>();
}

// Without a purchase the entries stay in `unreported`, and the amounts already added are not taken
// back. A price alone is not reported either: it waits until there is an addition to go with it.
void Consumables::EndPurchase(bool isBought) {
    isCollecting = false;
    if (isBought && std::ranges::any_of(unreported, [](auto& entry) { return entry.count >= 0; })) Report();
}

// Picks additions with a `sign` of 1 and spendings with -1, and gives both as positive numbers.
// Entries of one type are summed: free additions of 3 and 2 InGameBoosterSingle become 5 under
// "b4". Without a match the text is empty.
std::string Consumables::ToJson(ExpenseType expenseType, int sign) const {
    Engine::Json json = Engine::Json::Object();
    for (const Entry& entry : unreported)
        if (const char* id = IdOf(entry.type); entry.expenseType == expenseType && entry.count * sign > 0)
            json.Set(id, std::as_const(json)[id].Integer() + entry.count * sign);
    return json.Size() ? json.ToText() : "";
}

void Consumables::Report() {
    GameValuesChange change{.FreeReceived = ToJson(ExpenseType::Free, 1),
                            .PaidReceived = ToJson(ExpenseType::Paid, 1),
                            .FreeSpent = ToJson(ExpenseType::Free, -1),
                            .PaidSpent = ToJson(ExpenseType::Paid, -1)};
    // The first addition names the reason for the whole report. Prices are negative and skipped,
    // as they carry no reason.
    const auto gain = std::ranges::find_if(unreported, [](auto& entry) { return entry.count >= 0; });
    if (gain != unreported.end()) change.Reason = gain->reason;
    // Cleared before subscribers are called, so one that adds something in turn doesn't report
    // these entries again.
    unreported.clear();
    Raise(change);
}

// By now the counts are updated, so an exception from a subscriber is logged rather than treated
// as a failed change.
void Consumables::Raise(const GameValuesChange& change) const {
    Changed.RaiseGuarded([] { Engine::Log::Exception("a subscriber to Consumables::Changed"); }, change);
}

} // namespace Dodi
