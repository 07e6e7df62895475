/*
 * Keeps the player's boosters in BoostersStorage and decides which of them a level begins with.
 * Counts, selection bits and end times are read from the shared storage on each call, changed in
 * place and then marked for saving. Unlimited time goes into a stash in minutes first, and
 * ApplyStash() turns it into an end time once the booster isn't locked. Before a level,
 * ResetStartBoosterSelection() clears old choices, SelectStartBooster() sets new ones, and
 * TakeBoostersToSpawn() spends what is used. Gains and spending are also passed on to Consumables,
 * and signals tell subscribers about new counts and end times.
 */
#include "app/economy/BoostersManager.h"

#include "app/economy/Amounts.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;

namespace {

// The order here is also the order of the boosters that TakeBoostersToSpawn() returns. A type that
// isn't listed is neither reset nor taken for a level.
constexpr StartBoosterType AllStartBoosters[] = {StartBoosterType::Bomb, StartBoosterType::Seeker,
                                                 StartBoosterType::Rocket, StartBoosterType::ColorBall};

/// Returns the bit of a booster, as saves have it. The bomb's number is 0, so it has the next free bit.
int BitOf(StartBoosterType type) { return type == StartBoosterType::Bomb ? 8 : static_cast<int>(type); }

// Unlimited time has consumables of its own, so that seconds of it aren't mixed with numbers of
// boosters.
ConsumableType ConsumableOf(StartBoosterType type, bool isInfinite = false) {
    using enum ConsumableType;
    switch (type) {
    case StartBoosterType::Bomb: return isInfinite ? InfinityStartBombBooster : StartBombBooster;
    case StartBoosterType::Seeker: return isInfinite ? InfinityStartSeekerBooster : StartSeekerBooster;
    case StartBoosterType::Rocket: return isInfinite ? InfinityStartRocketBooster : StartRocketBooster;
    case StartBoosterType::ColorBall: return isInfinite ? InfinityStartColorBallBooster : StartColorBallBooster;
    }
    // Reached only with a number that is none of the enum's cases above.
    return None;
}

ConsumableType ConsumableOf(InGameBoosterType type) {
    using enum ConsumableType;
    switch (type) {
    case InGameBoosterType::Single: return InGameBoosterSingle;
    case InGameBoosterType::Aoe: return InGameBoosterAoe;
    case InGameBoosterType::Move: return InGameBoosterMove;
    case InGameBoosterType::Shuffle: return InGameBoosterShuffle;
    case InGameBoosterType::Vertical: return InGameBoosterVertical;
    case InGameBoosterType::Horizontal: return InGameBoosterHorizontal;
    }
    return None;
}

// A missing entry gives the default, but an entry with 0 gives 0. So a player who has used up a
// first pack doesn't get it again: with a pack of 3, the count is 3 without an entry, and 0 once 0
// has been stored.
template <class List, class Booster>
int AmountOf(const List& list, Booster type, int defaultAmount = 0) {
    const auto found = std::ranges::find(list, type, &List::value_type::Type);
    return found == list.end() ? defaultAmount : found->Amount;
}

// Creates the entry if needed and stores at least 0, so -1 becomes 0. Adding an entry can move the
// list's elements, so don't keep a pointer to one across this call. It doesn't mark the storage
// for saving; the caller has to.
template <class List, class Booster>
void SetAmount(List& list, Booster type, int amount) {
    auto* booster = Base::FindBy(list, type, &List::value_type::Type);
    if (!booster) booster = &list.emplace_back(typename List::value_type{type, 0});
    booster->Amount = std::max(amount, 0);
}

// A booster without settings has no first pack, so its count begins at 0.
template <class Booster>
int PackSize(const BoostersSettings& settings, Booster type) {
    const auto* found = settings.Find(type);
    return found ? found->PackSize : 0;
}

/// Returns null if the booster has never been unlimited.
InfiniteBoosterSaveData* FindUnlimited(BoostersStorage& data, StartBoosterType type) {
    return Base::FindBy(data.InfiniteStartBoostersDuration, type, &InfiniteBoosterSaveData::Type);
}

void LogFailedHandler() { Engine::Log::Exception("a subscriber to changes of the boosters"); }

} // namespace

auto BoostersSettings::Find(StartBoosterType type) const -> const BoosterSettings<StartBoosterType>* {
    return Base::FindBy(StartBoostersSettings, type, &BoosterSettings<StartBoosterType>::BoosterType);
}
auto BoostersSettings::Find(InGameBoosterType type) const -> const BoosterSettings<InGameBoosterType>* {
    return Base::FindBy(InGameBoostersSettings, type, &BoosterSettings<InGameBoosterType>::BoosterType);
}

// These texts name the fields in the saved data and have to stay as they are, including the
// capital L in "StartBoostersUnLockStates". With another name, values saved before would no longer
// be matched to their field.
void BoostersStorage::Describe(Base::Fields& f) {
    f("SpawnOnBoardBoosterTypes", SpawnOnBoardBoosterTypes)("InGameBoostersCount", InGameBoostersCount);
    f("StartBoostersCount", StartBoostersCount)("AdsStartBoostersCount", AdsStartBoostersCount);
    f("InfiniteStartBoostersDuration", InfiniteStartBoostersDuration);
    f("InfiniteStartBoostersDurationStash", InfiniteStartBoostersDurationStash);
    f("InGameBoostersUnlockStates", InGameBoostersUnlockStates);
    f("StartBoostersUnLockStates", StartBoostersUnLockStates);
}

// Settings and consumables are kept as references, so both must outlive this object.
BoostersManager::BoostersManager(const BoostersSettings& settings, MainLevel level, CheckedTime now,
                                 Consumables& consumables)
    : Settings(settings), level(std::move(level)), now(std::move(now)), consumables(consumables) {}

// Static and not const, so that const methods such as InfinityTimeLeft() can also correct saved
// values.
BoostersStorage& BoostersManager::Data() { return Storage::GetOrCreate<BoostersStorage>(); }
void BoostersManager::Save() { Storage::MarkForSaving<BoostersStorage>(); }

// --- boosters for the start of a level

auto BoostersManager::GetState(StartBoosterType type) const -> StartBoosterState {
    // The order matters: a locked booster counts as locked whatever the player holds, and an
    // unlimited one is never empty, even with a count of 0.
    if (IsLocked(type)) return StartBoosterState::Locked;
    if (IsStartBoosterInfinity(type)) return StartBoosterState::InfinityForTime;
    return GetStartBoostersCount(type) > 0 ? StartBoosterState::Default : StartBoosterState::Empty;
}

int BoostersManager::GetStartBoostersCount(StartBoosterType type) const {
    // Boosters got for ads aren't included, so GetState() can return Empty while one of those is
    // waiting.
    return AmountOf(Data().StartBoostersCount, type, PackSize(Settings, type));
}

void BoostersManager::SetStartBoostersCount(StartBoosterType type, int count) {
    SetAmount(Data().StartBoostersCount, type, count);
    Save();
    StartBoosterCountChanged.RaiseGuarded(LogFailedHandler, type, count);
}

void BoostersManager::AddStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType,
                                            const std::string& reason) {
    // The first change turns the default pack into a stored number: with a pack of 3 and no entry,
    // adding 2 stores 5.
    SetStartBoostersCount(type, AddLimited(GetStartBoostersCount(type), count));
    consumables.Add(ConsumableOf(type), count, expenseType, reason);
}

void BoostersManager::AddAdsStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType,
                                               const std::string& reason) {
    SetAmount(Data().AdsStartBoostersCount, type, AddLimited(AmountOf(Data().AdsStartBoostersCount, type), count));
    Save();
    consumables.Add(ConsumableOf(type), count, expenseType, reason);
}

bool BoostersManager::HasAdsStartBoosters() const {
    return std::ranges::any_of(Data().AdsStartBoostersCount, [](auto& booster) { return booster.Amount > 0; });
}

TimeSpan BoostersManager::InfinityTimeLeft(StartBoosterType type) const {
    auto* unlimited = FindUnlimited(Data(), type);
    if (!unlimited) return TimeSpan();
    // Asking for the time left can change the saved data, which is why a const method saves here.
    if (unlimited->Time().FollowClock(now())) Save();
    // A time that has ended gives zero rather than a negative span, and IsStartBoosterInfinity()
    // then returns false.
    return std::max(unlimited->Duration - now(), TimeSpan());
}

void BoostersManager::StartOrExtendInfinityMode(StartBoosterType type, TimeSpan duration, ExpenseType expenseType,
                                                const std::string& reason) {
    auto& stash = Data().InfiniteStartBoostersDurationStash;
    // The stash counts whole minutes, while the consumables below get seconds: half an hour is 30
    // here and 1800 there. Time that already waits in the stash is added up.
    SetAmount(stash, type, AddLimited(std::max(AmountOf(stash, type), 0), static_cast<int>(duration.TotalMinutes())));
    Save();
    consumables.Add(ConsumableOf(type, true), static_cast<int>(duration.TotalSeconds()), expenseType, reason);
    // Starts the time at once if the booster is available; otherwise the minutes stay in the
    // stash.
    ApplyStash(type);
}

void BoostersManager::ForcedStopInfinityMode(StartBoosterType type) {
    auto* unlimited = FindUnlimited(Data(), type);
    if (!unlimited) return;
    // An empty date marks the time as stopped, and CheatUpdateInfinityModeEndsTime() skips such
    // entries. Minutes in the stash are not touched.
    unlimited->Duration = {};
    unlimited->Older = {};
    InfinityEndChanged(*unlimited);
}

void BoostersManager::CheatUpdateInfinityModeEndsTime(TimeSpan earlier) {
    for (const StartBoosterType type : AllStartBoosters) {
        auto* unlimited = FindUnlimited(Data(), type);
        if (!unlimited || unlimited->Duration == Base::DateTime()) continue;
        unlimited->Duration = unlimited->Duration - earlier;
        InfinityEndChanged(*unlimited);
    }
}

void BoostersManager::InfinityEndChanged(const InfiniteBoosterSaveData& changed) {
    Save();
    StartInfinityBoosterEndTimeChanged.RaiseGuarded(LogFailedHandler, changed.Type, changed.Duration);
}

void BoostersManager::ApplyStash(StartBoosterType type) {
    auto& stash = Data().InfiniteStartBoostersDurationStash;
    const int minutes = AmountOf(stash, type);
    // Minutes of a locked booster stay where they are, so this can be called again at any time
    // until the level is reached.
    if (minutes <= 0 || IsLocked(type)) return;
    // Emptied before the time is extended, so that the same minutes can't be used twice.
    // InfinityEndChanged() below saves both changes together.
    SetAmount(stash, type, 0);
    auto* unlimited = FindUnlimited(Data(), type);
    if (!unlimited)
        unlimited = &Data().InfiniteStartBoostersDuration.emplace_back(InfiniteBoosterSaveData{.Type = type});
    unlimited->Time().Extend(now(), TimeSpan::FromMinutes(minutes));
    InfinityEndChanged(*unlimited);
}

void BoostersManager::SelectStartBooster(StartBoosterType type, bool isSelected) {
    int& selection = Data().SpawnOnBoardBoosterTypes;
    // Only the bit of this booster changes: with 9 stored, clearing the bomb's 8 leaves 1.
    // Choosing a booster twice has no further effect.
    selection = isSelected ? selection | BitOf(type) : selection & ~BitOf(type);
    Save();
}

bool BoostersManager::IsSelected(StartBoosterType type) const {
    const auto state = GetState(type);
    const bool isAvailable = state == StartBoosterState::Default || state == StartBoosterState::InfinityForTime;
    // The bit can still be set for a booster that is locked or used up, so it counts only together
    // with the state.
    return isAvailable && (Data().SpawnOnBoardBoosterTypes & BitOf(type));
}

void BoostersManager::ResetStartBoosterSelection() {
    for (const StartBoosterType type : AllStartBoosters) {
        ApplyStash(type); // the booster may have been unlocked since
        if (GetState(type) != StartBoosterState::InfinityForTime) SelectStartBooster(type, false);
    }
}

std::vector<StartBoosterType> BoostersManager::TakeBoostersToSpawn() {
    std::vector<StartBoosterType> boosters;
    for (const StartBoosterType type : AllStartBoosters) {
        ApplyStash(type);
        auto& adsBoosters = Data().AdsStartBoostersCount;
        const bool isInfinite = GetState(type) == StartBoosterState::InfinityForTime;
        const bool isFromAds = AmountOf(adsBoosters, type) > 0;
        if (!isFromAds && !isInfinite && !IsSelected(type)) continue;
        // Must be read before anything is subtracted, as Spend() gets the number held before. With
        // 2 from ads and 3 others it is 5; then one from ads is used, which leaves 1 and 3.
        const int heldCount = GetStartBoostersCount(type) + AmountOf(adsBoosters, type);
        if (isFromAds)
            SetAmount(adsBoosters, type, AmountOf(adsBoosters, type) - 1);
        else if (!isInfinite)
            SetStartBoostersCount(type, GetStartBoostersCount(type) - 1);
        // Unlimited use costs nothing, but a booster from ads is used up even while the time runs.
        if (isFromAds || !isInfinite) consumables.Spend(ConsumableOf(type), 1, heldCount, "match3");
        boosters.push_back(type);
        if (!isInfinite) SelectStartBooster(type, false); // the player chooses anew before each level
    }
    // Needed for a booster from ads that is taken during unlimited time: SetAmount() doesn't save,
    // and the calls above that do are skipped then.
    Save();
    return boosters;
}

// --- boosters for use during a level

int BoostersManager::GetInGameBoosterCount(InGameBoosterType type) const {
    return AmountOf(Data().InGameBoostersCount, type, PackSize(Settings, type));
}

void BoostersManager::AddInGameBooster(InGameBoosterType type, int count, ExpenseType expenseType,
                                       const std::string& reason) {
    SetAmount(Data().InGameBoostersCount, type, AddLimited(GetInGameBoosterCount(type), count));
    Save();
    consumables.Add(ConsumableOf(type), count, expenseType, reason);
    // Subscribers get the new total, not the number added: 3 added to 2 gives 5.
    InGameBoosterCountChanged.RaiseGuarded(LogFailedHandler, type, GetInGameBoosterCount(type));
}

bool BoostersManager::TrySpendInGameBooster(InGameBoosterType type) {
    const int heldCount = GetInGameBoosterCount(type);
    if (heldCount < 1) return false;
    // This count is marked for saving only by the Save() within Unlock() below.
    SetAmount(Data().InGameBoostersCount, type, heldCount - 1);
    Unlock(type); // otherwise the player would be shown a new pack at home
    consumables.Spend(ConsumableOf(type), 1, heldCount, "match3");
    InGameBoosterCountChanged.Raise(type, GetInGameBoosterCount(type));
    return true;
}

// --- boosters that the player has been told of

bool BoostersManager::IsUnlocked(StartBoosterType type) const {
    // Without an entry the amount is 0, so the player counts as not told yet.
    return AmountOf(Data().StartBoostersUnLockStates, type) > 0;
}
bool BoostersManager::IsUnlocked(InGameBoosterType type) const {
    return AmountOf(Data().InGameBoostersUnlockStates, type) > 0;
}
void BoostersManager::Unlock(StartBoosterType type) {
    // Stores 1 instead of adding, so repeated calls change nothing.
    SetAmount(Data().StartBoostersUnLockStates, type, 1);
    Save();
}
void BoostersManager::Unlock(InGameBoosterType type) {
    SetAmount(Data().InGameBoostersUnlockStates, type, 1);
    Save();
}

} // namespace Dodi
