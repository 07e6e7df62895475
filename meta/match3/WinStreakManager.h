#pragma once

#include "app/analytics/Analytics.h"
#include "app/economy/BoostersManager.h"
#include "meta/match3/Match3Progress.h"

namespace Dodi {

class BaseDataConfig;

enum class WinStreakType : std::int32_t { None = 0, Winstreak3 = 10, Winstreak5 = 20 };
ENUM_NAMES(WinStreakType, None, Winstreak3, Winstreak5);

class WinStreakStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "WinStreak";
    static constexpr int StorageVersion = 1;

    WinStreakType Type = WinStreakType::Winstreak3;
    std::int32_t StreakCount = 0;
    bool IsWinStreakMatchStarted = false;
    bool IsReceivedFromBackToGameBonus = false; // set by GiveStreak() until the player is told of the gift

    void Describe(Base::Fields& f) override;
};

/// What the player gets in the next level after a number of victories in a row.
struct WinStreakStep {
    std::string atlasedInfoIcon, atlasedInfoIconMirrored;
    std::vector<StartBoosterType> startBoostersPrizes;
    void Describe(Base::Fields& f) { FIELDS(f, atlasedInfoIcon, atlasedInfoIconMirrored, startBoostersPrizes); }
};

struct WinStreakData {
    WinStreakType winStreakType = WinStreakType::None;
    std::vector<WinStreakStep> steps;
    void Describe(Base::Fields& f) { FIELDS(f, winStreakType, steps); }
};

class WinStreakConfig final : public Engine::Config {
public:
    std::string atlasedDefaultIcon, atlasedDefaultMirroredIcon; // for a streak of 0
    std::string labelTerm, descriptionTerm;
    std::string labelAvailableLevelTerm, levelTerm, preDescriptionTerm; // until the win streak is unlocked
    // Template for the list of what a player without moves would lose; empty = the default one.
    std::string OutOfMovesItem;
    std::vector<WinStreakData> winStreaks;
    void Describe(Base::Fields& f) override {
        FIELDS(f, atlasedDefaultIcon, atlasedDefaultMirroredIcon, labelTerm, descriptionTerm, labelAvailableLevelTerm,
               levelTerm, preDescriptionTerm, OutOfMovesItem, winStreaks);
    }
};

/// Counts the levels that the player wins in a row. Closing the game during a level ends the streak.
class WinStreakManager {
public:
    /// `data` has the level from which on there is a streak.
    WinStreakManager(const WinStreakConfig& config, const BaseDataConfig& data, const Match3Progress& progress,
                     const Analytics& analytics);

    bool IsEnabled() const { return progress.GetMainBranchLevelNumber() >= ActivationLevel(); }
    /// Ends the streak if the game was closed during a level, on this device or on the one that the save comes from.
    void EndUnfinished();
    /// True if the player has reached the level at which the coming win streak is announced.
    bool IsAnnounced() const;
    int ActivationLevel() const;
    /// Returns the number of victories in a row, at most StepCount().
    int GetStepIndex() const;
    int StepCount() const { return static_cast<int>(Steps().size()); }
    /// Icons of the current step.
    const std::string& GetIcon() const;
    const std::string& GetMirroredIcon() const;
    const std::string& LabelTerm() const { return IsEnabled() ? config.labelTerm : config.labelAvailableLevelTerm; }
    const std::string& OutOfMovesItem() const { return config.OutOfMovesItem; }
    /// Returns the level that unlocks the streak, as text.
    std::string GetLevelText() const;
    std::string GetProgressText() const;
    /// From 0 to 1.
    float GetProgress() const;
    std::string GetDescriptionText() const;
    /// Returns the boosters for `victories` in a row, from 1 to StepCount().
    const std::vector<StartBoosterType>& Boosters(int victories) const;
    /// Returns the boosters for the next level.
    std::vector<StartBoosterType> GetBoosters() const;
    /// Step that was last shown to the player. Views animate from there to the current one.
    int ShownStep = 0;
    /// True if the streak was still locked when it was last shown.
    bool WasShownLocked = false;
    /// Returns true once after GiveStreak(), so that the player can be told of the gift.
    bool TakeGiftToShow() const;

    void LevelStarted();
    void LevelFinished(bool hasWon);
    /// Gives a streak to a player who returns after a long time.
    void GiveStreak(int count);

private:
    static WinStreakStorage& Data();
    /// Returns the steps of the player's type of streak.
    const std::vector<WinStreakStep>& Steps() const;

    const WinStreakConfig& config;
    const BaseDataConfig& data;
    const Match3Progress& progress;
    const Analytics& analytics;
};

} // namespace Dodi
