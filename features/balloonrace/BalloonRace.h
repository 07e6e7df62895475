#pragma once

#include "base/EnumNames.h"
#include "engine/text/Languages.h"
#include "features/races/RaceController.h"
#include "ui/frames/BaseFrame.h"

#include <algorithm>

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;
class SimpleWindowAnimation;
class VariantsSelector;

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

/// Tells how the race goes, and how far the player has got in it.
class BalloonRaceInstructionWindow final : public BaseFrame {
public:
    void Show(const std::vector<BalloonRaceStageConfig>& stages, int completed);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Close(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    void Close();

    Engine::Ref<SimpleWindowAnimation> appearance;
    Engine::Ref<Engine::Button> clickArea;
    Engine::Ref<PaddingProgressBar> progressBar;
    std::vector<Engine::Ref<Engine::SceneObject>> marks;
    std::vector<Engine::Ref<PrizeView>> chests;
    Engine::Ref<VariantsSelector> shipIconVariant;
    Engine::Ref<RewardListTooltip> tooltip;
    Base::Connection click;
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

    void ClearAndResetEvent_ByCheats() override;
    void OnPreEnterMatch3(int levelNumber) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }

private:
    void Resume() override;
    void ButtonPressed() override;

    RaceEventRecord* Event() const override;
    bool CanBeAnnounced() const override { return true; }
    void ClearSaves_ByCheats() override;
    RaceEventRecord& AddEvent() override;
    void CloseEvent() override { save.StateType = BalloonRaceEventState::Rest; }
    BalloonRaceStageSave* OpenRecord() const override;
    RaceRecord& AddRecord() override;
    void MarkForSaving() const override;
    int SpeedLevel() const override { return save.AverageWinsByRace(); }

    const std::vector<BalloonRaceStageSave>& Stages() const; // of this event
    const BalloonRaceStageConfig& ConfigOf(const RaceRecord* race) const;
    RaceRules RulesOf(const RaceRecord* race) const override;
    void HasTakenPrize() override {
        ++save.Wins;
        MarkForSaving();
    }
    void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const override;
    std::string StartText(int previousPlace) const override;
    std::string RaceTitle(const RaceRecord* race) const override;
    std::string PlaceText(int) const override { return Engine::Translate("balloon-race.first"); }
    int Look() const override { return ConfigOf(OpenRecord()).StageNumber - 1; }
    std::string Picture() const override { return OfStage("features/balloonrace/BalloonRace"); }
    std::string StepPicture() const override { return OfStage("features/balloonrace/Balloon"); }
    std::string RunningTerm() const override { return "running" + std::to_string(std::clamp(Look(), 0, 2) + 1); }
    std::string OfStage(std::string picture) const;
    void ShowInfoWindow(std::function<void()> done) override;
    bool TakeFirstInfo() override {
        if (std::exchange(save.LeaderboardWindowShown, true)) return false;
        MarkForSaving();
        return true;
    }

    const BalloonRaceFeatureConfig& ownConfig;
    BalloonRaceSave& save;
};

} // namespace Dodi
