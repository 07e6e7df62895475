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
    Locked,  // the player sees from which level on he may take part
    Waiting, // for the player to bet
    Duel,
    Finished, // the player has still to see how a duel came out
};

/// The rules of the contest. PvpContestScreens shows it.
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
    /// Of the duel, or else of the event.
    Base::TimeSpan TimeLeft() const;
    /// The first one of an event is free.
    int DuelPrice() const;
    int Reward() const { return 2 * config.PvpEventConfig.NewDuelPrice; }

    /// False when the player cannot pay for it.
    bool TryStartDuel();
    /// Of the duel; of one that is over, until the player has seen how it came out.
    int PlayerScore() const;
    int OpponentScore() const;
    BotPlayer Opponent() const { return Bot(OpponentId()); }
    BotPlayer Bot(const std::string& id) const;

    bool HasWon() const;
    /// The player has seen how the duel came out. Pays and answers what he has won.
    int TakeResults();
    /// Once for each event that has begun since the game was started.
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
    bool ShowStanding(Engine::SceneObject& above) override;
    void EnterMeta(GameState from) override;
    void RefreshWidget() override;
    bool HasEndLevelAnimation() const override { return levelScore != 0; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    /// The other way round than elsewhere, and the config knows it.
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
    void EndMatch(bool isWin, int pointsFactor);
    void FinishDuel();
    void CallOffDuel();
    void CloseDuel();

    int WinRate() const { return save.WonMatchesCount / std::max(save.CompletedDuelsCount, 1); }
    void TellPvp(const char* event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    LeaderboardsManager& leaderboards;
    LocalPlayer player;
    LocalLeaderboard* leaderboard = nullptr; // of the duel
    bool isNew = false;
    bool isPlaying = false;    // a level that counts; the duel waits for its end
    bool hasJustEnded = false; // the duel, since the last level began
    int levelScore = 0;        // until the player has seen it arrive
    bool hasWonMatch = false;  // and celebrates it
    int latePoints = 0;        // of the celebration
    Base::Connection unlocking;
    Pace updates{1};
    const std::unique_ptr<PvpContestScreens> screens;
};

} // namespace Dodi
