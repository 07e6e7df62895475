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
    bool IsReceivedFromBackToGameBonus = false; // and not yet told

    void Describe(Base::Fields& f) override;
};

/// What so many victories in a row bring to the next level.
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
    std::string atlasedDefaultIcon, atlasedDefaultMirroredIcon; // without a victory
    std::string labelTerm, descriptionTerm;
    std::string labelAvailableLevelTerm, levelTerm, preDescriptionTerm; // until there is a streak
    std::string OutOfMovesItem; // how it looks among what a player without moves would lose; empty: as all else there
    std::vector<WinStreakData> winStreaks;
    void Describe(Base::Fields& f) override {
        FIELDS(f, atlasedDefaultIcon, atlasedDefaultMirroredIcon, labelTerm, descriptionTerm, labelAvailableLevelTerm,
               levelTerm, preDescriptionTerm, OutOfMovesItem, winStreaks);
    }
};

/// Counts the levels that the player wins in a row. One that he has left by closing the game is lost.
class WinStreakManager {
public:
    /// The second config says from which level on there is a streak.
    WinStreakManager(const WinStreakConfig& config, const BaseDataConfig& data, const Match3Progress& progress,
                     const Analytics& analytics);

    bool IsEnabled() const { return progress.GetMainBranchLevelNumber() >= ActivationLevel(); }
    /// A level in which the game was closed, here or where the save comes from, is lost.
    void EndUnfinished();
    /// The player is told that it will come.
    bool IsAnnounced() const;
    int ActivationLevel() const;
    /// Up to the last step.
    int GetStepIndex() const;
    int StepCount() const { return static_cast<int>(Steps().size()); }
    /// Of the step.
    const std::string& GetIcon() const;
    const std::string& GetMirroredIcon() const;
    const std::string& LabelTerm() const { return IsEnabled() ? config.labelTerm : config.labelAvailableLevelTerm; }
    const std::string& OutOfMovesItem() const { return config.OutOfMovesItem; }
    /// From which level on there is a streak.
    std::string GetLevelText() const;
    std::string GetProgressText() const;
    /// A share of all steps.
    float GetProgress() const;
    std::string GetDescriptionText() const;
    /// What so many victories bring.
    const std::vector<StartBoosterType>& Boosters(int victories) const;
    /// For the next level.
    std::vector<StartBoosterType> GetBoosters() const;
    /// The step that the player has seen last.
    int ShownStep = 0;
    /// When he saw it last, it was still to come.
    bool WasShownLocked = false;
    /// Whether he is to be shown a streak that he was given; once.
    bool TakeGiftToShow() const;

    void LevelStarted();
    void LevelFinished(bool hasWon);
    /// For a player who has been away.
    void GiveStreak(int count);

private:
    static WinStreakStorage& Data();
    /// Of the player's kind of streak.
    const std::vector<WinStreakStep>& Steps() const;

    const WinStreakConfig& config;
    const BaseDataConfig& data;
    const Match3Progress& progress;
    const Analytics& analytics;
};

} // namespace Dodi
