#pragma once

#include "app/economy/Consumables.h"
#include "app/time/CheckedTime.h"
#include "app/time/WonTime.h"
#include "engine/content/Config.h"
#include "match3/rules/boosters/BoosterTypes.h"

#include <vector>

namespace Dodi {

using Puzzle::Match3::InGameBoosterType;
using Puzzle::Match3::StartBoosterType;

template <class Booster>
struct BoosterSettings {
    Booster BoosterType{};
    std::int32_t LevelAllowedFrom = 1, Price = 0;
    std::int32_t PackSize = 0; // boosters in a pack; a new player has as many
    std::string NameTerm, DescriptionTerm, Icon, Shadow;

    void Describe(Base::Fields& f) {
        FIELDS(f, BoosterType, LevelAllowedFrom, Price, PackSize, NameTerm, DescriptionTerm, Icon, Shadow);
    }
};

class BoostersSettings final : public Engine::Config {
public:
    std::vector<BoosterSettings<StartBoosterType>> StartBoostersSettings;
    std::vector<BoosterSettings<InGameBoosterType>> InGameBoostersSettings;

    /// Returns null for a booster that the game doesn't have yet.
    const BoosterSettings<StartBoosterType>* Find(StartBoosterType type) const;
    const BoosterSettings<InGameBoosterType>* Find(InGameBoosterType type) const;

    void Describe(Base::Fields& f) override { FIELDS(f, StartBoostersSettings, InGameBoostersSettings); }
};

template <class Booster>
struct BoosterSaveData {
    Booster Type{};
    std::int32_t Amount = 0;
    void Describe(Base::Fields& f) { f("Type", Type)("Amount", Amount); }
};

struct InfiniteBoosterSaveData {
    StartBoosterType Type{};
    Base::DateTime Duration; // the end of the time, not its length
    Base::DateTime StartTime;
    OlderTime Older;
    WonTime Time() { return {StartTime, Duration, Older}; }
    void Describe(Base::Fields& f) { f("Type", Type)("Duration", Duration)("StartTime", StartTime)("Older", Older); }
};

class BoostersStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Boosters";
    static constexpr int StorageVersion = 1;
    using StartBoosters = std::vector<BoosterSaveData<StartBoosterType>>;
    using InGameBoosters = std::vector<BoosterSaveData<InGameBoosterType>>;

    std::int32_t SpawnOnBoardBoosterTypes = 0; // one bit for each chosen booster
    /// In the unlock states, the amount 1 means that the player has been told that the booster is available.
    InGameBoosters InGameBoostersCount, InGameBoostersUnlockStates;
    StartBoosters StartBoostersCount, StartBoostersUnLockStates;
    StartBoosters AdsStartBoostersCount;              // got for watching ads; used first
    StartBoosters InfiniteStartBoostersDurationStash; // minutes won while it is locked
    std::vector<InfiniteBoosterSaveData> InfiniteStartBoostersDuration;

    void Describe(Base::Fields& f) override;
};

/// Boosters of the player. Those for the start of a level can also be unlimited for a while.
class BoostersManager {
public:
    using MainLevel = std::function<int()>;

    BoostersManager(const BoostersSettings& settings, MainLevel level, CheckedTime now, Consumables& consumables);

    const BoostersSettings& Settings;
    Base::Signal<InGameBoosterType, int> InGameBoosterCountChanged;
    Base::Signal<StartBoosterType, int> StartBoosterCountChanged;
    Base::Signal<StartBoosterType, Base::DateTime> StartInfinityBoosterEndTimeChanged;
    StartBoosterType LastSelectedBoosterType{}; // the one that was bought last

    // --- boosters for the start of a level

    enum class StartBoosterState { Default, Empty, Locked, InfinityForTime };
    StartBoosterState GetState(StartBoosterType type) const;
    int GetStartBoostersCount(StartBoosterType type) const;
    void AddStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    void AddAdsStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    bool HasAdsStartBoosters() const;

    bool IsStartBoosterInfinity(StartBoosterType type) const { return InfinityTimeLeft(type) > Base::TimeSpan(); }
    /// Returns the time left. First corrects the saved times if the device's clock was changed.
    Base::TimeSpan InfinityTimeLeft(StartBoosterType type) const;
    /// Makes a booster unlimited for a while. If it is still locked, the time begins with the first call of
    /// ResetStartBoosterSelection() or TakeBoostersToSpawn() after the player has reached its level.
    void StartOrExtendInfinityMode(StartBoosterType type, Base::TimeSpan duration, ExpenseType expenseType,
                                   const std::string& reason);
    void ForcedStopInfinityMode(StartBoosterType type);
    /// For developers: shortens the time of all unlimited boosters.
    void CheatUpdateInfinityModeEndsTime(Base::TimeSpan earlier);

    /// Chooses a booster for the next level, or not. A booster that the player doesn't have counts as not chosen.
    void SelectStartBooster(StartBoosterType type, bool isSelected);
    bool IsSelected(StartBoosterType type) const;
    /// Clears the choice of the last level; only unlimited boosters stay chosen. Also starts the unlimited time that
    /// the player has won for a booster while it was locked.
    void ResetStartBoosterSelection();
    /// Returns the boosters with which the level begins: those for ads, and those that are chosen. They are spent with
    /// this call.
    std::vector<StartBoosterType> TakeBoostersToSpawn();

    // --- boosters for use during a level

    int GetInGameBoosterCount(InGameBoosterType type) const;
    void AddInGameBooster(InGameBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    bool TrySpendInGameBooster(InGameBoosterType type);

    // --- both

    /// Returns true until the player has reached the level of the booster.
    template <class Booster>
    bool IsLocked(Booster type) const {
        const auto* boosterSettings = Settings.Find(type);
        return !boosterSettings || level() < boosterSettings->LevelAllowedFrom;
    }
    /// Returns true if the player has been told that the booster is available. This is not the opposite of IsLocked():
    /// a booster can be neither for a while.
    bool IsUnlocked(StartBoosterType type) const;
    bool IsUnlocked(InGameBoosterType type) const;
    void Unlock(StartBoosterType type);
    void Unlock(InGameBoosterType type);

private:
    static BoostersStorage& Data();
    static void Save();
    void SetStartBoostersCount(StartBoosterType type, int count);
    void ApplyStash(StartBoosterType type);
    /// Must be called when the end of an unlimited time has changed.
    void InfinityEndChanged(const InfiniteBoosterSaveData& changed);

    const MainLevel level;
    const CheckedTime now;
    Consumables& consumables;
};

} // namespace Dodi
