#pragma once

#include "features/GameFeature.h"
#include "meta/screens/LevelLabels.h"

namespace Dodi {

class PersonalRewardConfig final : public RemoteConfigForControllerWithInstance<PersonalRewardConfig> {
public:
    std::int32_t ShowPriority = 0;
    TriggerData EndEventTriggerData;
    // Moves that the player reads about, and moves that a level really gets. The difference is taken from its own
    // moves.
    std::int32_t Match3FakeLevelBonus = 0, Match3RealLevelBonus = 0;
    std::string Match3LevelButtonLabel; // template that is shown beside the additional moves on the level button

    void Describe(Base::Fields& f) override;
};

enum class PersonalRewardState : std::int32_t { Inactive, Active };

class PersonalRewardStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "PersonalReward";
    static constexpr int StorageVersion = 1;

    PersonalRewardState State = PersonalRewardState::Inactive;
    bool WindowShowed = false, Finished = false;
    std::int32_t StartLevel = 0, EndLevel = 0;

    void Describe(Base::Fields& f) override;
};

/// Adds moves to each level from one level to another. The player accepts them in a window.
class PersonalRewardFeatureController final : public GameFeature<PersonalRewardConfig, PersonalRewardStorage>,
                                              public IEnterMetaShowChainHandler,
                                              public IAfterEnterMetaExtraShowChainHandler,
                                              public IAdditionalMovesBeforeHandler,
                                              public ILevelLabelProvider,
                                              public IMatch3LevelStartHandler,
                                              public IMatch3LevelCompleteHandler {
public:
    PersonalRewardFeatureController(MainManager& game, const PersonalRewardConfig& config)
        : GameFeature("PersonalRewardFeatureController", game, config) {}

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return IsDueInShowChain(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void ExtraEnterMeta(Engine::Completion<> done) override;
    int GetAdditionalMoves() const override { return IsRunning() ? config.Match3FakeLevelBonus : 0; }
    Match3LevelLabelsType LevelLabel() const override { return Match3LevelLabelsType::PersonalReward; }
    std::string LevelLabelView() const override { return config.Match3LevelButtonLabel; }
    int GetReduceMoves() const override {
        return IsRunning() ? config.Match3FakeLevelBonus - config.Match3RealLevelBonus : 0;
    }
    void StartMatch3() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Starts again from the current level on.
    void Cheat_Start();
    void Cheat_Finish() { End(); }

protected:
    bool IsNeedToBeActive() const override;
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"PersonalRewardStartWindow"}; }

private:
    /// Adds moves to each level from the current one to `endLevel`, as soon as the player has accepted them.
    void Start(int endLevel);
    /// Returns true if the window was not shown yet. False during tutorials on the home screen.
    bool IsDue() const;
    bool IsDueInShowChain() const;
    void ShowStartWindow(std::function<void()> done);
    bool IsRunning() const { return save.State == PersonalRewardState::Active && save.WindowShowed && !save.Finished; }
};

} // namespace Dodi
