#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/missionbonus/MissionBonus.h"
#include "meta/screens/LevelLabels.h"

namespace Dodi {

/// Counts won levels on the event's button. After enough of them a bulb lights up: from then on each level begins with
/// more moves, until a lost level turns the bulb off.
class MissionBonusFeatureController final : public EventFeature<MissionBonusConfig, MissionBonusSave>,
                                            public IAdditionalMovesBeforeHandler,
                                            public ILevelLabelProvider,
                                            public ILoseProgressProvider,
                                            public IMatch3LevelStartHandler,
                                            public IMatch3LevelCompleteHandler,
                                            public IEnterMetaHandler,
                                            public IEnterMetaShowChainHandler {
public:
    MissionBonusFeatureController(MainManager& game, const MissionBonusConfig& config);

    // --- for developers
    Progress GetProgress() const override {
        return {Activated() && !IsAnnounced() && IsNeedToBeActive(), save.CurrentProgress};
    }
    void CompleteEvent_ByCheats() override {
        ResetSave();
        RefreshWidget();
    }

    // --- moments of the game
    int GetAdditionalMoves() const override;
    Match3LevelLabelsType LevelLabel() const override { return Match3LevelLabelsType::MissionBonus; }
    std::string LevelLabelView() const override;
    int GetReduceMoves() const override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void StartMatch3() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void EnterMeta(GameState from) override;
    bool IsInQueue() const override { return save.NeedShowRewardWindow; }
    float AnimationDelay() const override { return 0.15f; }
    bool HasEndLevelAnimation() const override { return hasNewProgress && button; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override { return save.NeedShowRewardWindow || IsNewToPlayer(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;

protected:
    bool IsNeedToBeActive() const override;
    void Resume() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"LightBallMainWindow", "LightBallInfoWindow"}; }
    void ButtonPressed() override;

private:
    // --- state for this player
    bool IsEnableBySegment() const;
    bool IsNewToPlayer() const {
        return IsNeedToBeActive() && !IsAnnounced() && !save.FirstEntryShowed && save.CurrentProgress == 0;
    }
    int WinsToBonus() const;
    struct Moves {
        int real, fake; // moves that the level gains, and moves that the player sees; see MissionBonusConfig
    };
    Moves Reward() const;
    bool Matches(const MissionBonusConfig::MovesRewardSegment& segment) const;

    /// True if the player has seen the bonus. Before that it adds no moves and can't be lost.
    bool IsBonusInUse() const { return save.IsBonusActive && !save.NeedShowRewardWindow; }
    void ActivateBonus();
    void DisableBonus();
    void ResetSave();
    void SendAnalytics(const char* event) const;

    void RefreshWidget() override;
    Engine::Routine PlayProgress(Engine::Completion<> done);
    void ShowReward(std::function<void()> done);
    void Open(bool isFirstEntry = false, Engine::Completion<Shown> done = {});
    Engine::Routine ShowMainWindow(bool isFirstEntry, Engine::Completion<Shown> done);
    /// Returns the name of the event with the colour that it has in the main window.
    std::string ColoredName() const;

    bool hasNewProgress = false;
    Base::Connection unlocking;
    Engine::OwnRoutine showing;
};

} // namespace Dodi
