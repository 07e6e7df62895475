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
    std::int32_t PackSize = 0; // also what a new player has
    std::string NameTerm, DescriptionTerm, Icon, Shadow;

    void Describe(Base::Fields& f) {
        FIELDS(f, BoosterType, LevelAllowedFrom, Price, PackSize, NameTerm, DescriptionTerm, Icon, Shadow);
    }
};

class BoostersSettings final : public Engine::Config {
public:
    std::vector<BoosterSettings<StartBoosterType>> StartBoostersSettings;
    std::vector<BoosterSettings<InGameBoosterType>> InGameBoostersSettings;

    /// Null for a booster that the game doesn't have yet.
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
    Base::DateTime Duration; // its end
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

    std::int32_t SpawnOnBoardBoosterTypes = 0; // a bit for each booster that is chosen
    InGameBoosters InGameBoostersCount, InGameBoostersUnlockStates;
    StartBoosters StartBoostersCount, StartBoostersUnLockStates;
    StartBoosters AdsStartBoostersCount;              // seen for an ad; they are used first
    StartBoosters InfiniteStartBoostersDurationStash; // minutes that wait for the booster's level
    std::vector<InfiniteBoosterSaveData> InfiniteStartBoostersDuration;

    void Describe(Base::Fields& f) override;
};

/// The boosters of the player. Those for the start of a level may also be without end for a while.
class BoostersManager {
public:
    using MainLevel = std::function<int()>;

    BoostersManager(const BoostersSettings& settings, MainLevel level, CheckedTime now, Consumables& consumables);

    const BoostersSettings& Settings;
    Base::Signal<InGameBoosterType, int> InGameBoosterCountChanged;
    StartBoosterType LastSelectedBoosterType{}; // that the player has bought

    // --- for the start

    enum class StartBoosterState { Default, Empty, Locked, InfinityForTime };
    StartBoosterState GetState(StartBoosterType type) const;
    int GetStartBoostersCount(StartBoosterType type) const;
    void AddStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    void AddAdsStartBoostersCount(StartBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    bool HasAdsStartBoosters() const;

    bool IsStartBoosterInfinity(StartBoosterType type) const { return InfinityTimeLeft(type) > Base::TimeSpan(); }
    Base::TimeSpan InfinityTimeLeft(StartBoosterType type) const;
    /// For a booster that the player can't use yet, the time begins when he can.
    void StartOrExtendInfinityMode(StartBoosterType type, Base::TimeSpan duration, ExpenseType expenseType,
                                   const std::string& reason);
    void ForcedStopInfinityMode(StartBoosterType type);
    /// For developers: all that are without end now end earlier.
    void CheatUpdateInfinityModeEndsTime(Base::TimeSpan earlier);

    /// The player's choice for the next level. What he has none of cannot be chosen.
    void SelectStartBooster(StartBoosterType type, bool isSelected);
    bool IsSelected(StartBoosterType type) const;
    /// He chooses anew before each level, but for what is endless.
    void ResetStartBoosterSelection();
    /// What is on the board when the level begins: it is spent with this.
    std::vector<StartBoosterType> TakeBoostersToSpawn();

    // --- on the board

    int GetInGameBoosterCount(InGameBoosterType type) const;
    void AddInGameBooster(InGameBoosterType type, int count, ExpenseType expenseType, const std::string& reason);
    bool TrySpendInGameBooster(InGameBoosterType type);

    // --- both

    /// Until its level.
    template <class Booster>
    bool IsLocked(Booster type) const {
        const auto* own = Settings.Find(type);
        return !own || level() < own->LevelAllowedFrom;
    }
    /// The player has been told of it.
    bool IsUnlocked(StartBoosterType type) const;
    bool IsUnlocked(InGameBoosterType type) const;
    void Unlock(StartBoosterType type);
    void Unlock(InGameBoosterType type);

private:
    static BoostersStorage& Data();
    static void Save();
    void ApplyStash(StartBoosterType type);

    const MainLevel level;
    const CheckedTime now;
    Consumables& consumables;
};

} // namespace Dodi
