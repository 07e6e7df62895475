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
    std::int32_t LoseInfoPriority = 0;                         // among what a lost level costs
    std::string LoseInfoControl = "features/balloonrace/Loss"; // what is seen there
    void Describe(Base::Fields& f) override;
};

enum class BalloonRaceEventState : std::int32_t { Rest, InProgress };
ENUM_NAMES(BalloonRaceEventState, Rest, InProgress);

struct BalloonRaceStageSave : RaceRecord {
    std::int32_t StageConfigNumber = 0, GlobalStageNumber = 0; // the second one counts those of all events
    bool HasNotCompletedMatch3Result = false;                  // he is in a level
    void Describe(Base::Fields& f);
};

class BalloonRaceSave final : public StorageItem, public RaceEventRecord {
public:
    static constexpr std::string_view StorageTypeName = "BalloonRace";
    static constexpr int StorageVersion = 1;

    BalloonRaceEventState StateType = BalloonRaceEventState::Rest;
    bool LeaderboardWindowShown = false;
    std::int32_t Wins = 0;
    std::map<std::int32_t, std::vector<BalloonRaceStageSave>> EventStages; // by event

    int AverageWinsByRace() const;
    std::int32_t GetNextStageGlobalNumber() const;
    void Describe(Base::Fields& f) override;
};

/// Balloons: a chain of races, each with one winner. Who loses a level sinks to the ground.
class BalloonRaceFeatureController final : public RaceController,
                                           public IPreEnterMatch3Handler,
                                           public ILoseProgressProvider,
                                           public IFeatureStatsHandler {
public:
    BalloonRaceFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                 const BalloonRaceFeatureConfig& config);

    /// The next one after a victory, else the same again. The last one has no next one.
    int GetNextStageNumber() const;
    int LastCompletedStageNumber() const;
    const std::vector<BalloonRaceStageSave>& Stages() const; // of this event
    /// Of this one, or without one of the next.
    const BalloonRaceStageConfig& ConfigOf(const RaceRecord* race) const;
    BalloonRaceStageSave* OpenRecord() const override;

    RaceEventRecord* Event() const override;
    RaceRules RulesOf(const RaceRecord* race) const override;
    void PrizeTaken() override {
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

    const BalloonRaceFeatureConfig& ownConfig;
    BalloonRaceSave& save;
};

} // namespace Dodi
