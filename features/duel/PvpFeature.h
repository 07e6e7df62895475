#pragma once

#include "app/time/Pace.h"
#include "features/EventFeature.h"
#include "features/duel/OthersOnline.h"
#include "features/duel/PvpDuelController.h"

namespace Dodi {

class LeaderboardsManager;
class PvpScreens;

/// Event with duels: its dates, its duels and their prizes. Each result is settled here before PvpScreens shows it.
class PvpFeature final : public EventFeature<PvpConfig, PvpStorage>,
                         public IUpdatable,
                         public IMatch3LevelStartHandler,
                         public IMatch3LevelCompleteHandler,
                         public IMultiplierBonusIconProvider,
                         public IMatch3FinalAwardHandler,
                         public IMatch3PreGameActivityHandler,
                         public IDuelLevelHandler,
                         public ILoseProgressProvider,
                         public IEnterMetaHandler,
                         public IEnterMetaPostShowChainHandler,
                         public IFeatureStatsHandler {
public:
    PvpFeature(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config);
    ~PvpFeature() override;

    void MarkForSaving() const override;
    OthersOnline Others;

    // --- the event

    /// Why the event ends.
    enum class FinishType { None, TimeOut, NotEnoughLives, Win };

    PvpState State() const { return save.State(); }
    bool IsAnnounced() const override;
    bool IsEventTimeout() const { return !save.ActivePvp || game.now() >= save.ActivePvp->EndTime; }
    Base::TimeSpan EventTimeLeft() const;
    /// Returns why no other duel can follow, or None. `isNextDuel`: after a victory; false: the lost duel would be
    /// repeated.
    FinishType GetFinishType(bool isNextDuel) const;
    void FinishPvp();
    /// Raised when the time of the event is over and no duel is running.
    Base::Signal<> OnEventTimeOut;

    /// True if the next opponent is searched without a touch.
    bool IsAutoSearchingOpponentMode() const {
        return CheatActivated() ? isAutoSearching : config.EventInfo.IsAutoSearchMode;
    }

    PvpDuelController Duel;

    // --- prizes

    const PvpPackRewardInfo& PrizeFor(const PvpPrize& prize) const;
    std::vector<PvpMilestone> Milestones() const;
    /// Pays the prize of a won duel, and the chests that were reached with it.
    void ClaimRewards();

    // --- for developers
    /// Begins a new event, even while one runs.
    void ForceStart() override;
    Progress GetProgress() const override { return {!IsEventTimeout(), Duel.PlayerScore()}; }
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void SetMinuteBeforeFinish();
    /// Replaces the config's setting after ForceStart().
    void SetAutoSearchingMode(bool isAuto) { isAutoSearching = isAuto; }
    void Reset_ByCheats();

    // --- moments of the game
    void Update() override;
    void StartMatch3() override { Duel.StartLevel(); }
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void AwardMatch3(bool isWin, int pointsFactor) override;
    void Match3GameplayStart() override;
    bool IsPvpEvent() const override;
    int DuelPriority() const override { return 1; }
    void ShowVersus(std::function<void()> done) override;
    bool ShowStanding(Engine::SceneObject& parent) override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void EnterMeta(GameState from) override;
    void RefreshWidget() override;
    bool HasEndLevelAnimation() const override;
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void PostStart(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override;
    void End() override;
    void ButtonPressed() override;

private:
    PvpConfig::Window CurrentWindow() const;
    /// Returns true if there is an event at this time that the player has not finished yet, whatever their level is.
    bool IsNewEventDue() const;
    bool CanBeStarted() const { return MayRun() && IsNewEventDue(); }
    void RunPvp();

    void Remind(const char* key, Base::DateTime time, Base::DateTime tooLate = Base::DateTime::Latest) const;

    bool isTimeOutDue = true;     // OnEventTimeOut was not raised for this event yet
    bool isAutoSearching = false; // see SetAutoSearchingMode()
    Pace updates{1};
    const std::unique_ptr<PvpScreens> screens;
};

} // namespace Dodi
