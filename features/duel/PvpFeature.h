#pragma once

#include "app/time/Pace.h"
#include "features/GameFeature.h"
#include "features/duel/PvpEvent.h"

namespace Dodi {

class BotPlayer;
class LeaderboardsManager;
class LocalLeaderboard;
class PvpScreens;

/// The rules of the duels. What becomes of them is settled here at once; PvpScreens shows it.
class PvpFeature final : public GameFeature<PvpConfig, PvpStorage>,
                         public IUpdatable,
                         public IMatch3LevelStartHandler,
                         public IMatch3LevelCompleteHandler,
                         public IMultiplierBonusIconProvider,
                         public IMatch3FinalAwardHandler,
                         public IMatch3PreGameActivityHandler,
                         public IDuelLevelHandler,
                         public ILoseProgressProvider,
                         public IEnterMetaHandler,
                         public IEndLevelAnimationPlayer,
                         public IEnterMetaPostShowChainHandler,
                         public IUnlockableHandler,
                         public IPushNotificationRegister,
                         public IFeatureStatsHandler,
                         public IDeveloperEvent {
public:
    PvpFeature(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config);
    ~PvpFeature() override;

    void Save() const { MarkForSaving(); }
    /// Nobody knows it without a network.
    std::optional<int> OnlineCount() const {
        return Engine::App().web.IsOnline() ? std::optional(onlineCount) : std::nullopt;
    }

    // --- the event

    /// Why it does not go on.
    enum class FinishType { None, TimeOut, NotEnoughLives, Win };

    PvpState State() const { return save.State(); }
    /// It has not begun yet, and the player sees from which level on it will.
    bool IsAnnounced() const;
    bool IsEventTimeout() const { return !save.ActivePvp || game.now() >= save.ActivePvp->EndTime; }
    Base::TimeSpan EventTimeLeft() const;
    /// When another duel is to follow a won one, or else a lost one.
    FinishType GetFinishType(bool isNextDuel) const;
    void FinishPvp();

    /// The next opponent is looked for without a question.
    bool IsAutoSearchingOpponentMode() const {
        return CheatActivated() ? isAutoSearching : config.EventInfo.IsAutoSearchMode;
    }

    // --- the duel

    const PvpDuelInfo& GetCurrentDuelInfo() const;
    /// Also the health of both sides.
    int ScoreToWin() const { return GetCurrentDuelInfo().WinScoreAmount; }
    Base::TimeSpan DuelTimeLeft() const;
    int PlayerScore() const;
    int OpponentScore() const;
    BotPlayer Opponent() const;
    const PvpPackRewardInfo& PrizeFor(const PvpPrize& prize) const;
    std::vector<PvpMilestone> Milestones() const;

    /// Against somebody whom the player has not seen for a while.
    void StartDuel();
    /// A level brings points when it is won. With `isSkipBotLogic` the opponent does not answer it.
    void AddScoreForLocalPlayer(bool isWin, int score, int multiplyScoreFactor, bool isSkipBotLogic);
    bool HasWon() const;
    /// Pays what a won duel brings.
    void ClaimRewards();
    /// The next one after a victory, or the same again.
    void SetNextDuel();

    /// The opponent has scored; with both scores from before.
    Base::Signal<int /*player*/, int /*opponent*/> OnOpponentDealDamage;
    /// Between two duels, or the last one was decided since.
    Base::Signal<> OnEventTimeOut;
    /// When the opponent is going to score.
    std::optional<Base::DateTime> NextDamage() const;

    // --- for developers
    /// A new event, also while one runs.
    void ForceStart() override;
    Progress GetProgress() const override { return {!IsEventTimeout(), PlayerScore()}; }
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void SetMinuteBeforeFinish();
    /// Then this decides in place of the config.
    void SetAutoSearchingMode(bool isAuto) { isAutoSearching = isAuto; }
    /// The duel is decided now.
    void FinishDuel_ByCheats(bool isForceWin);
    void AddScoreForOpponent(int scoreAmount);
    void SetDuelNumber(int duelNumber);
    void Reset_ByCheats();

    // --- moments of the game
    void Update() override;
    void StartMatch3() override { isDuelLevel = State() == PvpState::ActiveDuel; }
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void AwardMatch3(bool isWin, int pointsFactor) override;
    void Match3GameplayStart() override;
    bool IsPvpEvent() const override { return State() == PvpState::ActiveDuel && Engine::App().web.IsOnline(); }
    int DuelPriority() const override { return 1; }
    void ShowVersus(std::function<void()> done) override;
    bool ShowStanding(Engine::SceneObject& above) override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void EnterMeta(GameState from) override;
    IUnlockable& Unlockable() override;
    void RefreshWidget() override;
    int EndLevelAnimationOrder() const override { return config.EndLevelAnimationOrder; }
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

private:
    PvpConfig::Window CurrentWindow() const;
    bool CanBeStarted(const TriggerData& trigger) const;
    bool CanBeStarted() const { return CanBeStarted(config.StartEventTriggerData); }
    void RunPvp();

    DuelSaveModel& Duel() const { return *save.ActivePvp->Duel; }
    std::string FindOpponent() const;
    void OpenLeaderboard(Base::DateTime end);
    void RestoreDuel();
    /// He may have met them while his clock was ahead.
    void SetOpponentMode() const;
    void CheckDuelWinner();
    void FinishDuel();
    void CloseDuel();
    void LookAtOpponent();
    void RememberScores();
    void TellHit(int score) const;
    int Health() const { return ScoreToWin() - OpponentScore(); }

    void MarkForSaving() const override;
    void ChangeOnlineCount();
    void TellPvp(const char* event, std::initializer_list<std::pair<const char*, Engine::Json>> values = {}) const;
    void Remind(const char* key, Base::DateTime time, Base::DateTime tooLate = Base::DateTime::Latest) const;

    LeaderboardsManager& leaderboards;
    LocalLeaderboard* leaderboard = nullptr; // of the duel
    int lastPlayerScore = 0, lastOpponentScore = 0;
    int levelScore = 0;       // of the last one, until the player has seen it arrive
    int untoldScore = 0;      // of it, for the statistics: they get it as a whole
    int latePoints = 0;       // of a level that was won when its duel was over; they count in the next one
    bool isDuelLevel = false; // it has begun in a duel
    int lastHealth = 0;       // that the statistics know
    bool isTimeOutDue = true, isAutoSearching = false;
    Pace updates{1};
    int onlineCount = 0; // others are online each time
    float untilOnlineChange = 0;
    const std::unique_ptr<PvpScreens> screens;
};

} // namespace Dodi
