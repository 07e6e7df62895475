#pragma once

#include "app/storage/StorageManager.h"
#include "app/time/Pace.h"
#include "engine/content/Json.h"
#include "features/EventFeature.h"
#include "features/cups/CupScreens.h"

#include <memory>

namespace Dodi {

class LeaderboardsManager;
class LocalLeaderboard;

/// Base class of cups: players get points for won levels, and the best ones get prizes when the time is over.
/// CupScreens shows the cup.
class CupController : public EventFeature<CupConfig, CupSave>,
                      public IUpdatable,
                      public IMatch3LevelCompleteHandler,
                      public IMultiplierBonusIconProvider,
                      public IEnterMetaHandler,
                      public IEnterMetaShowChainHandler {
public:
    const CupKind& Kind() const { return kind; }

    // --- dates and state

    /// True if the cup runs, or the player has not claimed the prize.
    bool IsStateInProgress() const { return IsEnabled() && State() != CupState::Rest; }
    CupState State() const;
    Base::TimeSpan TimeLeft() const;
    virtual bool CanBeStarted() const { return MayRun() && IsNewEventDue(); }
    bool IsAnnounced() const override;
    virtual void CompleteCurrentEvent();

    // --- the competition

    /// Null if no cup runs.
    LocalLeaderboard* Leaderboard() const;
    const std::string& LeaderboardId() const;
    /// Tells the cups of one leaderboard apart, also after their end.
    Base::DateTime EndTime() const { return save.EndTime; }
    int PlayerPlace() const; // 0 = does not take part
    /// Lowest level of all players who take part.
    virtual int LowestLevel() const { return config.UnlockTriggerData.Match3LevelIndex; }
    bool HasPrize(int place) const { return place > 0 && place <= std::ssize(config.RewardsByPlace); }
    /// Called when the leaderboard has changed, or is about to be shown. A cup that keeps the player from the first
    /// place gives an opponent more points here. With `isForced` it must do so now, else it may wait for its last
    /// minutes.
    virtual void CorrectPlaces(bool /*isForced*/) {}
    /// Returns the place at which the climb after a won level begins; 0 = there is no climb. The next climb begins at
    /// the present place.
    virtual int TakePreviousPlace() { return 0; }
    struct Result {
        int place = 0;
        FeatureRewardPackConfig prize; // may be empty
    };
    /// Pays the player's prize, and deletes everything else about this cup.
    Result PayPrize();

    // --- what the windows show

    /// Text about the first prize; empty = none.
    virtual std::string FirstPrizeText() const { return ""; }
    /// True if the player can join the cup, but has not done so yet.
    virtual bool IsOffered() const { return State() == CupState::Rest && CanBeStarted(); }
    /// True if the player has not seen the invitation.
    virtual bool IsInvitationDue() const { return !isInvited; }
    virtual void MarkInvited() { isInvited = true; }
    /// True if the player has not seen the reward for taking part.
    virtual bool IsStartRewardDue() const { return State() == CupState::PreStarted; }
    /// Called before the player sees the reward for taking part. Some cups begin only now.
    virtual void BeforeStartReward() {}

    void ShowStartWindow();
    /// `onHidden` is called in any case. `newPoints`: won in the last level; the player sees them arrive.
    void ShowLeaderboardWindow(std::function<void()> onHidden = {}, int newPoints = 0);

    // --- for developers

    /// Begins the cup now, whatever the player's level is.
    void ForceStart() override;
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override { AddScore_Cheats(score); }
    void CompleteEvent_ByCheats() override {
        if (State() == CupState::InProgress) CompleteCurrentEvent();
    }
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void SetScore_Cheats(int score);
    void AddScore_Cheats(int score);
    /// Sets the points that fly to the button the next time.
    void SetLastScore_Cheats(int score);
    /// Ends the cup with the player on this place. The first place is not possible.
    void EndAtPlace_Cheats(int place);
    virtual void Reset_ByCheats();
    /// Opponents of the running cup adapt to the new balance.
    void OnBalanceCheatChanged();
    /// Shows the standings as after a level that has moved the player.
    void ShowDebugMatch3Flow(int fromPosition, int toPosition, int cups);

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) final;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool HasEndLevelAnimation() const override;
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    void RegisterPushNotifications() override;

protected:
    CupController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                  const CupConfig& config, CupSave& save, const CupKind& kind);
    virtual CupScreens& Screens() const = 0;

    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    void ButtonPressed() override;

    // --- dates and state

    virtual EventWindow CurrentWindow() const;
    /// True during the current time window. A player may have qualified in one that is over.
    bool IsWithinWindow() const;
    void SetState(CupState state);
    void SetEndTime();
    /// Called when the state was loaded from the save, before anything else.
    virtual void ResumeCup() {}
    /// Called when the player comes home and the cup can begin.
    virtual void OnStartPossible() {}
    /// Whether levels count before the player takes part, once the cup can begin.
    virtual bool CountsFirstLevel() const { return !button.IsUnlocking(); }
    virtual void Begin_ByCheats() = 0;
    /// Begins the cup for the player, with their first points.
    void StartEvent(int score);
    /// Ends the cup, and deletes everything about it.
    void Rest();
    /// Called by Rest(), to reset what only this cup has.
    virtual void OnRest() {}

    // --- the competition

    virtual int Difficulty() const;
    /// Called after each level that counts. Has to add the points with AddPoints(), and to call LetOthersPlay().
    /// `points` is what a victory in this level is worth to events.
    virtual void LevelPlayed(bool isWin, int points) = 0;
    /// Adds the points of a won level.
    void AddPoints(int points);
    /// Lets the opponents play, too. `factor`: what has multiplied the player's points.
    void LetOthersPlay(bool isWin, int factor);
    void GrantStartReward() const;
    virtual int FinalPlace() const { return PlayerPlace(); }

    // --- analytics

    /// Reports an event of the cup to analytics.
    virtual void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values = {}) const = 0;
    /// Returns the player's place for analytics; -1 without a leaderboard.
    virtual int ReportedPlace() const;
    int reportedScore = 0; // points of the last won level

    LeaderboardsManager& leaderboards;

private:
    /// Returns true if a new event can begin at this time, whatever the player's level is.
    bool IsNewEventDue() const;
    void InitLeaderboard();
    void RefreshWidget() override;
    void Scored_ByCheats();

    const CupKind& kind;
    bool isInvited = false; // since the game was started
    Base::Connections refreshes;
    Base::Connection balanceChanges, networkChanges;
    Pace updates{1};
};

/// Adds the config and the record of a certain cup.
template <class Config, class Save>
class CupFeature : public CupController {
protected:
    CupFeature(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards, const Config& config,
               const CupKind& kind)
        : CupController(className, game, leaderboards, config, game.storage.GetOrCreateItem<Save>(), kind),
          config(config), save(game.storage.GetOrCreateItem<Save>()) {}

    const Config& config;
    Save& save;
};

} // namespace Dodi
