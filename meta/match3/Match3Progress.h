#pragma once

#include "app/features/FeaturesManager.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>

namespace Dodi {

/// Difficulty of a level, as saves store it.
enum class LevelDifficulty : std::int32_t { Simple, Hard, SuperHard, EndContent };

/// Result of the last attempt at a level.
struct LevelOutcome {
    LevelDifficulty CurrentLevelDifficulty = LevelDifficulty::Simple;
    bool IsFirstLossOfTheDayLevel = false, IsFirstLossOf6HoursLevel = false;
    bool CurrentAttemptWinStatus = false;
    Base::DateTime FirstLossOfTheDayAttemptTime, FirstLossOf6HoursAttemptTime;

    void Describe(Base::Fields& f);
};

class Match3Storage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Match3";
    static constexpr int StorageVersion = 1;

    std::map<std::string, std::int32_t> BranchLevels, LevelAttempts; // by branch
    LevelOutcome CurrentLevelData;
    std::int32_t Match3LevelsPlayed = 0; // levels that were won
    std::int32_t OverallDaysPlayed = 0;
    bool BankLevelPlayed = false;

    void Describe(Base::Fields& f) override;
};

/// The player's progress in the levels. Besides the main branch there may be branches of events. One branch is active.
class Match3Progress final : public IMatch3LevelProvider {
public:
    static constexpr const char* MainBranch = "stubBranch"; // its name in saves

    /// Raised with the new level number of any branch.
    Base::Signal<int> OnLevelNumberChanged;

    static Match3Storage& Data();
    static void Save();

    /// Returns the number of the next level, from 1 on.
    int GetLevelNumber(const std::string& branch) const;
    int GetMainBranchLevelNumber() const { return GetLevelNumber(MainBranch); }
    int GetActiveBranchLevelNumber() const { return GetLevelNumber(activeBranch); }
    int CurrentMatch3LevelIndex() const override { return GetMainBranchLevelNumber(); }
    void SetLevelNumber(int levelNumber, const std::string& branch);
    void SetLevelNumber(int levelNumber) { SetLevelNumber(levelNumber, activeBranch); }
    void IncrementLevelNumber() { SetLevelNumber(GetActiveBranchLevelNumber() + 1); }

    const std::string& GetActiveBranch() const { return activeBranch; }
    void SetActiveBranch(const std::string& branch) { activeBranch = branch.empty() ? MainBranch : branch; }

    /// Number of attempts at the current level of the active branch.
    int GetCurrentLevelAttempt() const;
    void SetCurrentLevelAttempt(int count);
    void IncrementCurrentLevelAttempt() { SetCurrentLevelAttempt(GetCurrentLevelAttempt() + 1); }

    /// Notes the result of an attempt. `difficulty` is a DifficultyType of the level's rules.
    void AddCurrentLevelData(int difficulty, Base::DateTime now, bool hasWon);
    int GetAverageLevelsPerDay() const;

private:
    std::string activeBranch = MainBranch;
};

} // namespace Dodi
