#pragma once

#include "app/economy/Consumables.h"
#include "app/time/CheckedTime.h"

#include <optional>
#include <set>

namespace Dodi {

class BaseDataConfig;
struct LivesManagerSavingData;

/// A level costs a life, and a victory gives it back. Lost ones come back with time.
class LivesManager {
public:
    static constexpr int DefaultMaxLivesCount = 5, MostLives = 100;

    /// The config says how long a life takes to come back.
    LivesManager(CheckedTime now, Consumables& consumables, const BaseDataConfig& data);

    Base::Signal<int> CurrentLivesCountChanged, CurrentMaxLivesCountChanged;

    int CurrentLivesCount() const;
    int MaxLivesCount() const;
    bool IsMaxLives() const { return CurrentLivesCount() >= MaxLivesCount(); }
    Base::TimeSpan NextLifeRecoveryTimeLeft() const;
    bool IsInfinityLives() const { return InfinityLivesModeTimeLeft() > Base::TimeSpan(); }
    Base::TimeSpan InfinityLivesModeTimeLeft() const;
    /// He has a life, or needs none.
    bool CanPlay() const { return CurrentLivesCount() > 0 || IsInfinityLives(); }

    /// Each frame, or as often as somebody looks.
    void Update();
    /// Lives come back with time. As soon as anybody has had a say in it, only while somebody wants it.
    bool IsEnabled() const { return isEnabled; }
    void SubscribeEnabled(const void* inflictor) { inflictors.insert(inflictor), isEnabled = true; }
    void UnsubscribeEnabled(const void* inflictor) { inflictors.erase(inflictor), isEnabled = !inflictors.empty(); }

    void IncrementLives(int count = 1) { SetCurrentLivesCount(CurrentLivesCount() + count); }
    /// Nothing is taken while lives are infinite. The time is that of a level start that was not paid for then.
    void DecrementLivesCount(std::optional<Base::DateTime> when = {});
    void RefillLivesCount() { SetCurrentLivesCount(MaxLivesCount()); }
    /// So many there are then, however many there were.
    void FillLivesCount(int count) { SetCurrentLivesCount(count); }

    void StartOrExtendInfinityLivesMode(Base::TimeSpan duration, ExpenseType expenseType, const std::string& reason);
    void ForcedStopInfinityLivesMode();

    /// A feature lets the player have more lives, for as long as it runs.
    void SetNewMaxLives(int count, const std::string& reason);
    void RemoveMaxLives(const std::string& reason);
    bool HasMaxLives(const std::string& reason) const;

private:
    static LivesManagerSavingData& Data();
    void SetCurrentLivesCount(int count);
    void BeginRecovery(Base::DateTime start);
    void MaxChanged(int before);

    const CheckedTime now;
    Consumables& consumables;
    const BaseDataConfig& data;
    std::set<const void*> inflictors;
    bool isEnabled = true;
};

} // namespace Dodi
