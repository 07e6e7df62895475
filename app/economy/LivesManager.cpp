/*
 * Keeps the lives, the timer that restores them, the period of unlimited lives and the raised
 * maximums in the LivesData of UserStorage. Update() turns elapsed time into lives, and the timer
 * starts when a life is taken from a full set. SetCurrentLivesCount() keeps the number in range,
 * marks the save and tells subscribers. A negative saved number means that lives are full.
 */
#include "app/economy/LivesManager.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/UserStorage.h"
#include "app/storage/StorageManager.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;

LivesManager::LivesManager(CheckedTime now, Consumables& consumables, const BaseDataConfig& config)
    : now(std::move(now)), consumables(consumables), config(config) {
    // Takes the life that is still owed for a level, dated to when that level began. It comes
    // before Update(), so the time since then already counts towards restoring it.
    if (!Data().WereLivesDecrementedCorrectly) DecrementLivesCount(Data().LastMatch3GameStartTime);
    Update();
}

LivesManagerSavingData& LivesManager::Data() { return Storage::GetOrCreate<UserStorage>().LivesData; }

// Entries below the default have no effect: 8 and 3 give 8, while 3 alone gives 5. An entry of 120
// is cut to 100.
int LivesManager::MaxLivesCount() const {
    int maxCount = DefaultMaxLivesCount;
    for (auto& [reason, count] : Data().MaxLivesInfo) maxCount = std::max(maxCount, count);
    return std::min(maxCount, MaxLivesLimit);
}

int LivesManager::CurrentLivesCount() const {
    const int saved = Data().CurrentLivesCount;
    return saved < 0 ? MaxLivesCount() : std::min(saved, MaxLivesCount());
}

TimeSpan LivesManager::NextLifeRecoveryTimeLeft() const {
    return Data().LifeRecoveryStartTime + TimeSpan::FromSeconds(Data().CurrentLifeRecoverSeconds) - now();
}

static WonTime Unlimited(LivesManagerSavingData& data) {
    return {data.InfinityLivesModeStartTime, data.InfinityLivesModeEndsTime, data.OlderInfinityLivesMode};
}

TimeSpan LivesManager::InfinityLivesModeTimeLeft() const {
    if (Unlimited(Data()).FollowClock(now())) Storage::MarkForSaving<UserStorage>();
    return Data().InfinityLivesModeEndsTime - now();
}

void LivesManager::SetCurrentLivesCount(int count) {
    // Refilling lives that are already full ends here, so a negative saved number stays as it is.
    if (count == CurrentLivesCount()) return;
    count = std::clamp(count, 0, MaxLivesCount());
    Data().CurrentLivesCount = count;
    Storage::MarkForSaving<UserStorage>();
    CurrentLivesCountChanged.Raise(count);
}

void LivesManager::BeginRecovery(Base::DateTime start) {
    Data().LifeRecoveryStartTime = start;
    // The length is saved with the start, so a change in the config only affects the lives that
    // begin to recover later.
    Data().CurrentLifeRecoverSeconds = config.LivesRestoreTime;
}

/// After a long absence several lives are restored at once.
void LivesManager::Update() {
    if (!isEnabled || IsMaxLives()) return;
    if (Base::DateTime start = Data().LifeRecoveryStartTime; CorrectSavedTime(start, now())) {
        BeginRecovery(start);
        Storage::MarkForSaving<UserStorage>();
    }
    int count = CurrentLivesCount();
    // The start moves on by whole periods, so the remainder isn't lost. With 2 lives, periods of
    // 1800 seconds and 4000 seconds gone, two lives are restored, and the last 400 seconds count
    // towards the next one.
    while (count < MaxLivesCount() && NextLifeRecoveryTimeLeft() <= TimeSpan()) {
        ++count;
        BeginRecovery(Data().LifeRecoveryStartTime + TimeSpan::FromSeconds(Data().CurrentLifeRecoverSeconds));
    }
    SetCurrentLivesCount(count);
    NextLifeRecoveryTimeLeftChanged.Raise(NextLifeRecoveryTimeLeft());
}

void LivesManager::DecrementLivesCount(std::optional<Base::DateTime> when) {
    Data().WereLivesDecrementedCorrectly = true;
    if (IsInfinityLives() || CurrentLivesCount() == 0) return;
    // Only a full set starts the timer; otherwise each further loss would restart the wait for the
    // next life. This has to be checked before the life is taken, while the set is still full.
    if (IsMaxLives()) {
        BeginRecovery(when.value_or(now()));
        NextLifeRecoveryTimeLeftChanged.Raise(NextLifeRecoveryTimeLeft());
    }
    SetCurrentLivesCount(CurrentLivesCount() - 1);
}

void LivesManager::StartOrExtendInfinityLivesMode(TimeSpan duration, ExpenseType expenseType,
                                                  const std::string& reason) {
    // Asked before the extension, after which unlimited lives would already be running and the
    // refill would be skipped.
    const bool isRunning = IsInfinityLives();
    Unlimited(Data()).Extend(now(), duration);
    if (!isRunning) RefillLivesCount(); // its subscribers already find unlimited lives
    Storage::MarkForSaving<UserStorage>();
    InfinityLivesModeTimeLeftChanged.Raise(InfinityLivesModeTimeLeft());
    consumables.Add(ConsumableType::InfinityLives, static_cast<int>(duration.TotalSeconds()), expenseType, reason);
}

// The number of lives stays as it is, and no signal is raised.
void LivesManager::ForcedStopInfinityLivesMode() {
    Data().InfinityLivesModeEndsTime = {};
    Data().OlderInfinityLivesMode = {};
    Storage::MarkForSaving<UserStorage>();
}

void LivesManager::SetNewMaxLives(int count, const std::string& reason) {
    const int previousMax = MaxLivesCount();
    Data().MaxLivesInfo[reason] = count;
    OnMaxLivesChanged(previousMax);
}

void LivesManager::RemoveMaxLives(const std::string& reason) {
    // Read before the entry is erased, while the old maximum still applies. If 8 of 8 lives are
    // saved and the maximum falls to 5, CurrentLivesCount() reads the 8 as 5.
    const int previousMax = MaxLivesCount(), lives = CurrentLivesCount();
    Data().MaxLivesInfo.erase(reason);
    Data().CurrentLivesCount = lives;
    OnMaxLivesChanged(previousMax);
}

bool LivesManager::HasMaxLives(const std::string& reason) const { return Data().MaxLivesInfo.contains(reason); }

// A higher maximum fills up all lives, while a lower one only limits what CurrentLivesCount()
// returns. The lives are announced at the end in both cases, since a lower maximum changes them
// without a call to SetCurrentLivesCount().
void LivesManager::OnMaxLivesChanged(int previousMax) {
    const int newMax = MaxLivesCount();
    Storage::MarkForSaving<UserStorage>();
    if (newMax == previousMax) return;
    if (newMax > previousMax) RefillLivesCount();
    CurrentMaxLivesCountChanged.Raise(newMax);
    CurrentLivesCountChanged.Raise(CurrentLivesCount());
}

} // namespace Dodi
