#pragma once

#include "app/economy/Consumables.h"
#include "app/time/CheckedTime.h"

#include <optional>
#include <set>

namespace Dodi {

class BaseDataConfig;
struct LivesManagerSavingData;

/// Lives of the player. A level costs one, and a victory gives it back. Lost lives are restored over time.
class LivesManager {
public:
    static constexpr int DefaultMaxLivesCount = 5, MaxLivesLimit = 100;

    /// `config` says how long it takes to restore a life.
    LivesManager(CheckedTime now, Consumables& consumables, const BaseDataConfig& config);

    Base::Signal<int> CurrentLivesCountChanged, CurrentMaxLivesCountChanged;
    /// Raised with the time left until the next life at each Update() while lives are missing, and when the first one
    /// is taken.
    Base::Signal<Base::TimeSpan> NextLifeRecoveryTimeLeftChanged;
    /// Raised with the time left when unlimited lives begin or are extended.
    Base::Signal<Base::TimeSpan> InfinityLivesModeTimeLeftChanged;

    int CurrentLivesCount() const;
    int MaxLivesCount() const;
    bool IsMaxLives() const { return CurrentLivesCount() >= MaxLivesCount(); }
    Base::TimeSpan NextLifeRecoveryTimeLeft() const;
    bool IsInfinityLives() const { return InfinityLivesModeTimeLeft() > Base::TimeSpan(); }
    /// Returns the time left. First corrects the saved times if the device's clock was changed.
    Base::TimeSpan InfinityLivesModeTimeLeft() const;
    /// Returns true if the player has a life or unlimited lives.
    bool CanPlay() const { return CurrentLivesCount() > 0 || IsInfinityLives(); }

    /// Restores the lives that are due. Must be called regularly.
    void Update();
    /// Whether lives are restored: always, until one of the next two functions is called; then only while there is a
    /// subscriber. `inflictor` identifies the subscriber.
    bool IsEnabled() const { return isEnabled; }
    void SubscribeEnabled(const void* inflictor) {
        inflictors.insert(inflictor);
        isEnabled = true;
    }
    void UnsubscribeEnabled(const void* inflictor) {
        inflictors.erase(inflictor);
        isEnabled = !inflictors.empty();
    }

    void IncrementLives(int count = 1) { SetCurrentLivesCount(CurrentLivesCount() + count); }
    /// Takes a life, unless lives are unlimited. `when` is only needed if the life for a level is taken later than it
    /// began: it is the time of that beginning.
    void DecrementLivesCount(std::optional<Base::DateTime> when = {});
    void RefillLivesCount() { SetCurrentLivesCount(MaxLivesCount()); }
    /// Sets the number of lives, whatever it was before. A reward of lives does the same, but never lowers the number.
    void FillLivesCount(int count) { SetCurrentLivesCount(count); }

    void StartOrExtendInfinityLivesMode(Base::TimeSpan duration, ExpenseType expenseType, const std::string& reason);
    void ForcedStopInfinityLivesMode();

    /// Features can raise the maximum number of lives. `reason` names the feature; the highest maximum counts.
    void SetNewMaxLives(int count, const std::string& reason);
    void RemoveMaxLives(const std::string& reason);
    bool HasMaxLives(const std::string& reason) const;

private:
    static LivesManagerSavingData& Data();
    void SetCurrentLivesCount(int count);
    void BeginRecovery(Base::DateTime start);
    void OnMaxLivesChanged(int previousMax);

    const CheckedTime now;
    Consumables& consumables;
    const BaseDataConfig& config;
    std::set<const void*> inflictors;
    bool isEnabled = true;
};

} // namespace Dodi
