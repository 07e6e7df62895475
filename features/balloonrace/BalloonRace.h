#pragma once

#include "base/EnumNames.h"
#include "features/races/RaceController.h"

namespace Dodi {

struct BalloonRaceStageConfig {
    std::int32_t StageNumber = 1;
    std::string LeaderboardId;
    FeatureRewardPackConfig WinnerRewards;
    std::int32_t ScoreGoal = 5, MaxPlayers = 5;

    std::string LocalizedStageName() const;
    std::string LocalizedLocationName() const;
    void Describe(Base::Fields& f);
};

class BalloonRaceFeatureConfig final : public EventControllerConfigWithInstance<BalloonRaceFeatureConfig> {
public:
    RaceEventRules Rules;
    std::vector<BalloonRaceStageConfig> StageConfigs;
    std::int32_t LoseInfoPriority = 0; // order among the things that the player would lose with a level
    std::string LoseInfoControl = "features/balloonrace/Loss"; // template that shows the loss
    void Describe(Base::Fields& f) override;
};

enum class BalloonRaceEventState : std::int32_t { Rest, InProgress };
ENUM_NAMES(BalloonRaceEventState, Rest, InProgress);

struct BalloonRaceStageSave : RaceRecord {
    /// Number of the stage's config, and a number that goes on through all events.
    std::int32_t StageConfigNumber = 0, GlobalStageNumber = 0;
    bool HasNotCompletedMatch3Result = false; // true during a level
    void Describe(Base::Fields& f);
};

class BalloonRaceSave final : public StorageItem, public RaceEventRecord {
public:
    static constexpr std::string_view StorageTypeName = "BalloonRace";
    static constexpr int StorageVersion = 1;

    BalloonRaceEventState StateType = BalloonRaceEventState::Rest;
    bool LeaderboardWindowShown = false;
    std::int32_t Wins = 0;
    std::map<std::int32_t, std::vector<BalloonRaceStageSave>> EventStages; // event id -> its stages

    int AverageWinsByRace() const;
    std::int32_t GetNextStageGlobalNumber() const;
    void Describe(Base::Fields& f) override;
};

/// Balloon race: a chain of stages, each a race with one winner. Whoever loses a level falls back to the start.
class BalloonRaceFeatureController final : public RaceController,
                                           public IPreEnterMatch3Handler,
                                           public ILoseProgressProvider,
                                           public IFeatureStatsHandler {
public:
    BalloonRaceFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                 const BalloonRaceFeatureConfig& config);

    /// Returns the number of the next stage: one more after a victory, else the same again. The last stage can be
    /// repeated.
    int GetNextStageNumber() const;
    int LastCompletedStageNumber() const;
    const std::vector<BalloonRaceStageSave>& Stages() const; // of the current event
    /// Returns the config of a race's stage; null stands for the next stage.
    const BalloonRaceStageConfig& ConfigOf(const RaceRecord* race) const;
    BalloonRaceStageSave* CurrentRecord() const override;

    RaceEventRecord* Event() const override;
    RaceRules RulesOf(const RaceRecord* race) const override;
    void OnPrizeTaken() override {
        ++save.Wins;
        MarkForSaving();
    }

    void ClearAndResetEvent_ByCheats() override;
    void OnPreEnterMatch3(int levelNumber) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }

private:
    void Resume() override;
    void ButtonPressed() override;

    bool CanBeAnnounced() const override { return true; }
    void ClearSaves_ByCheats() override;
    RaceEventRecord& AddEvent() override;
    void CloseEvent() override { save.StateType = BalloonRaceEventState::Rest; }
    RaceRecord& AddRecord() override;
    int SpeedLevel() const override { return save.AverageWinsByRace(); }
    void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const override;

    const BalloonRaceFeatureConfig& balloonConfig;
    BalloonRaceSave& save;
};

} // namespace Dodi
