#pragma once

#include "app/player/Players.h"
#include "app/time/Pace.h"
#include "features/EventFeature.h"
#include "features/contest/PvpContest.h"

#include <algorithm>

namespace Dodi {

class LeaderboardsManager;
class LocalLeaderboard;
class PvpContestScreens;

enum class ContestState {
    None,
    Locked,  // the button shows from which level on the player can take part
    Waiting, // no duel runs: the player can bet
    Duel,
    Finished, // the player has not seen the result of the last duel yet
};

/// Rules of the contest. PvpContestScreens has the windows.
class PvpContestFeature final : public EventFeature<PvpContestConfig, PvpFeatureState>,
                                public IUpdatable,
                                public IMatch3LevelStartHandler,
                                public IMatch3LevelCompleteHandler,
                                public IMatch3FinalAwardHandler,
                                public IMultiplierBonusIconProvider,
                                public IDuelLevelHandler,
                                public IEnterMetaHandler,
                                public IEnterMetaShowChainHandler {
public:
    PvpContestFeature(MainManager& game, LeaderboardsManager& leaderboards, const PvpContestConfig& config);
    ~PvpContestFeature() override;

    ContestState State() const;
    /// Time left in the duel, or in the event if no duel runs.
    Base::TimeSpan TimeLeft() const;
    /// Coins for the next duel. The first duel of an event is free.
    int DuelPrice() const;
    int Reward() const { return 2 * config.PvpEventConfig.NewDuelPrice; }

    /// Returns false if the config has no rules for the opponent: no duel can start then.
    bool HasRules() const;
    /// Pays the bet and starts a duel. Returns false if no duel can start now, or if the player has too few coins.
    bool TryStartDuel();
    /// Scores of the running duel, or of the last one until TakeResults().
    int PlayerScore() const;
    int OpponentScore() const;
    BotPlayer Opponent() const { return Bot(OpponentId()); }
    BotPlayer Bot(const std::string& id) const;

    bool HasWon() const;
    /// Called when the player has seen the result of a duel. Pays the prize and returns its coins; 0 after a defeat.
    int TakeResults();
    /// Returns true once for each event that has started since the start of the game.
    bool TakeAnnouncement() { return std::exchange(isNew, false); }

    // --- for developers
    Progress GetProgress() const override { return {save.Event && game.now() < save.Event->EndTime, PlayerScore()}; }
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void ForceFinish(bool withWin);
    void SetScore(int score);
    void ForceStart() override;

    // --- moments of the game
    void Update() override;
    void StartMatch3() override {
        isPlaying = State() == ContestState::Duel;
        hasJustEnded = false;
    }
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void AwardMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    bool IsPvpEvent() const override { return State() == ContestState::Duel; }
    void ShowVersus(std::function<void()> done) override;
    bool ShowStanding(Engine::SceneObject& parent) override;
    void EnterMeta(GameState from) override;
    void RefreshWidget() override;
    bool HasEndLevelAnimation() const override { return levelScore != 0; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    /// Unlike other events, uses ShowPriority for results, and ApplyRewardPriority for everything else. The config
    /// takes that into account.
    int GetPriority() const override { return save.Results ? config.ShowPriority : config.ApplyRewardPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override;
    void End() override;
    void ButtonPressed() override;

private:
    EventWindow Window() const { return GetStartEventTimeInfo(config.Times(), game.now()); }
    bool IsOpen(const TriggerData& trigger) const;
    bool CanBeStarted() const;
    void Refresh();
    void StartEvent();

    void OpenLeaderboard();
    std::string OpponentId() const;
    int ScoreOf(const std::string& id) const;
    bool ShouldPlayerWin() const;
    void FinishDuel();
    void CallOffDuel();
    void CloseDuel();

    /// Won levels per duel, for analytics.
    int WinRate() const { return save.WonMatchesCount / std::max(save.CompletedDuelsCount, 1); }
    void SendPvpAnalytics(const char* event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    LeaderboardsManager& leaderboards;
    LocalPlayer player;
    LocalLeaderboard* leaderboard = nullptr; // leaderboard of the duel; null if none runs
    /// See TakeAnnouncement().
    bool isNew = false;
    bool isPlaying = false;    // a level that counts is running; the duel doesn't end before the level does
    bool hasJustEnded = false; // the duel has ended since the last level began
    int levelScore = 0;        // points of the last level; 0 once they were shown
    bool hasWonMatch = false;  // a won level is being celebrated, which may bring more points
    int latePoints = 0;        // points from the celebration, which count in the next level
    Base::Connection unlocking;
    Pace updates{1};
    const std::unique_ptr<PvpContestScreens> screens;
};

} // namespace Dodi
