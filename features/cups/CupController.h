#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/content/Json.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/cups/CupConfig.h"

namespace Dodi {

class CupStartWindow;
class LeaderboardsManager;
class LeaderboardWindow;
class LocalLeaderboard;
class MainManager;
struct LeaderboardPage;
struct PaidRewards;

/// A cup: who wins levels gets points, and the best ones get prizes when its time is over.
class CupController : public EventFeature<CupConfig>,
                      public IUpdatable,
                      public IMatch3LevelCompleteHandler,
                      public IMultiplierBonusIconProvider,
                      public IEnterMetaHandler,
                      public IEnterMetaShowChainHandler {
public:
    /// A competition is on, or a prize waits.
    bool IsStateInProgress() const { return IsEnabled() && State() != CupState::Rest; }
    CupState State() const { return kind.states[static_cast<std::size_t>(save.StateType)]; }
    Base::TimeSpan TimeLeft() const;
    /// Null while there is none.
    LocalLeaderboard* Leaderboard() const;
    int PlayerPlace() const; // 0 before he takes part

    /// `onHidden` is called in any case. With points of the last level it shows how they arrive.
    void ShowLeaderboardWindow(std::function<void()> onHidden = {}, int newPoints = 0);
    void ShowStartWindow();
    virtual void CompleteCurrentEvent();

    // --- for developers

    /// Now, whatever the player has won.
    void ForceStart() override;
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override { AddScore_Cheats(score); }
    void CompleteEvent_ByCheats() override {
        if (State() == CupState::InProgress) CompleteCurrentEvent();
    }
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void SetScore_Cheats(int score);
    void AddScore_Cheats(int score);
    /// What the next flight to the button brings.
    void SetLastScore_Cheats(int score) { lastScore = score; }
    /// It ends, and the player is there; from the second place on.
    void EndAtPlace_Cheats(int place);
    void Complete_ByCheats() { CompleteCurrentEvent(); }
    virtual void Reset_ByCheats();
    /// Those who play already take it over.
    void OnBalanceCheatChanged();
    /// As after a level that has moved him from one place to another.
    void ShowDebugMatch3Flow(int fromPosition, int toPosition, int cups);

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) final;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool HasEndLevelAnimation() const override { return lastScore != 0 && button && State() == CupState::InProgress; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    void RegisterPushNotifications() override;

protected:
    enum class OfflineResult { Hidden, Refused, Shown };
    /// What differs from cup to cup.
    struct Kind {
        const char *name, *startWindow, *leaderboardWindow, *startRewardWindow, *rewardWindow;
        const char *texts, *notifications, *startReason, *completeReason;
        std::array<CupState, 4> states;             // by their numbers in the save
        const char* completed = "common.completed"; // said when its time is over
        const char* tableCompleted = nullptr;       // where the table says it in other words
        const char* missingTable = "Invalid leaderboard {0}";

        bool isAlone = false;          // of those that are, one runs at a time
        bool beginsTogether = false;   // nobody has points then
        bool endsAnywhere = false;     // also in a level
        bool canPlayFromTable = false; // the standings lead to the next level,
        bool playsOn = false;          // or the first reward does
        bool opensPrize = false;       // he sees what lies on top in his chest, and gets the rest unseen
        bool keepsTable = false;       // below his chest until that has come; else it goes at once
        bool endsAtPlayer = false;     // the table stands at his line then; else it glides there
        bool callsPlayer = true;       // its button has a mark when something is new or waits, until he touches it,
        bool callsAtOnce = true;       // and as soon as it ends; else from his next homecoming on

        bool needsInternet = false; // also to be told of it
        // Without a network the player may still see his first reward, the standings, his place on the button, and how
        // it has ended; and take his prize.
        bool givesOffline = false, showsTableOffline = false, showsPlaceOffline = false;
        OfflineResult resultOffline = OfflineResult::Hidden;
        bool paysOffline = false;
        bool closesOffline = false; // its windows go when the network does
    };
    CupController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                  const CupConfig& config, CupSave& save, const Kind& kind);

    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void End() override;
    void ButtonPressed() override;

    /// The rules can be read at its table.
    virtual bool HasRules() const { return State() != CupState::Completed; }

    /// Who comes home finds out that it can begin. Before that his levels don't count.
    virtual void HasOpened() {}
    virtual bool CountsFirstLevel() const { return !button.IsUnlocking(); }
    /// As the save has it, before anything else.
    virtual void ResumeCup() {}
    /// A level that counts, before its points do.
    virtual void LevelPlayed(bool isWin, int points) = 0;
    virtual void Begin_ByCheats() = 0;
    /// Answers whether the player is to see that it can begin, or what he gets for taking part.
    virtual bool TakeAnnouncement() = 0;
    virtual bool TakeStartReward() = 0;
    virtual int Difficulty() const;
    /// After the table has changed; `isFinal` when it is there, and before the player looks at it.
    virtual void ArrangePlaces(bool /*isFinal*/) {}
    virtual void HasWon(int /*place*/) {}
    virtual int FinalPlace() const { return PlayerPlace(); }
    bool HasPrize(int place) const { return place > 0 && place <= std::ssize(config.RewardsByPlace); }
    /// Nobody who takes part is below it.
    virtual int LowestLevel() const { return config.UnlockTriggerData.Match3LevelIndex; }
    virtual void IsReset() {}
    void MarkForSaving() const override = 0;
    virtual void Tell(const char* event, std::initializer_list<Engine::Json::Member> values = {}) const = 0;
    /// What is said of it where it is special.
    virtual std::string FirstPrizeText() const { return ""; }
    /// Where he has seen himself last: from there he climbs.
    virtual int PreviousPlace() { return 0; }
    virtual int ToldPlace() const; // for the statistics

    virtual bool CanBeStarted() const { return IsWindowOpen(config.StartEventTriggerData); }
    virtual bool IsAnnounced() const;
    virtual EventWindow CurrentWindow() const;
    /// The player is invited to it when he comes home.
    virtual bool IsOffered() const { return State() == CupState::Rest && CanBeStarted(); }
    /// Whether he still has to see the invitation, or what he gets for taking part.
    virtual bool IsInvitationDue() const { return true; }
    virtual bool IsStartRewardDue() const { return State() == CupState::PreStarted; }
    /// The invitation is accepted: he goes on to the next level.
    virtual Engine::Routine Join(Engine::Completion<Shown> done);
    /// What it is about, over the standings.
    virtual void ShowInfo(std::function<void()> onPlay);
    Engine::Routine ShowTable(Engine::Completion<Shown> done, int newPoints = 0);
    bool IsTableOpen() const;
    /// In place of what he was at.
    void Play(std::function<Engine::Routine()> way);
    void SetState(CupState state);
    void SetEndTime();
    /// He may have qualified in a time that is over, and nobody knows when the next one is.
    bool IsItsTime() const;
    void GrantStartReward() const;
    /// The player is in it, with his first points.
    void StartEvent(int score);
    /// Of a won level.
    void AddPoints(int points);
    /// The others have played, too. The factor is what made more of the points.
    void LetOthersPlay(bool isWin, int factor);
    void InitLeaderboard();
    void RefreshWidget() override;
    /// His place is the old one on the button until the points of the last level have reached it.
    virtual bool AwaitsPoints() const { return lastScore > 0; }
    virtual bool HasWidget() const { return State() != CupState::Rest || CanBeStarted(); }
    std::function<std::string()> TimeText(bool hasSeconds = false) const;
    /// It is over, and everything about it is forgotten.
    void Rest();

    /// What he has got for beginning, as its window shows it.
    PaidRewards StartGift() const;

    LeaderboardsManager& leaderboards;
    int lastScore = 0; // of the last level, until the player has seen it arrive
    int toldScore = 0; // of the last won one, for the statistics

private:
    bool IsWindowOpen(const TriggerData& trigger) const;
    void NetworkChanged(bool isOnline);
    /// Answers whether the player has seen one.
    bool CloseWindows() const;
    void CallPlayer();
    Engine::Routine Invite(Engine::Completion<Shown> done);
    Base::Connection FillStartWindow(CupStartWindow& window, std::function<void()> onPlay) const;
    Engine::Routine Accept(Engine::Completion<Shown> done);
    Engine::Routine ShowStartReward(Engine::Completion<Shown> done);
    LeaderboardPage Page() const;
    void HasScored_ByCheats();
    void FillLeaderboard(LeaderboardWindow& window, int previousPlace, int newPoints = 0);
    enum class TableChoice { Play, Join, Claim };
    Engine::Routine Claim(Engine::Completion<Shown> done);
    Engine::Routine PlayPoints();

    CupSave& save;
    const Kind kind;
    Base::Connections refreshes;
    Base::Connection balanceChanges, network;
    Engine::OwnRoutine playing;
    Pace updates{1};
    bool isResultShown = false; // since the game was started
    bool hasMark = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi
