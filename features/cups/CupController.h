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
class MainManager;

/// A cup: who wins levels gets points, and the best ones get prizes when its time is over. CupScreens shows it.
class CupController : public EventFeature<CupConfig, CupSave>,
                      public IUpdatable,
                      public IMatch3LevelCompleteHandler,
                      public IMultiplierBonusIconProvider,
                      public IEnterMetaHandler,
                      public IEnterMetaShowChainHandler {
public:
    const CupKind& Kind() const { return kind; }

    // --- when it is

    /// A competition is on, or a prize waits.
    bool IsStateInProgress() const { return IsEnabled() && State() != CupState::Rest; }
    CupState State() const;
    Base::TimeSpan TimeLeft() const;
    virtual bool CanBeStarted() const { return IsWindowOpen(config.StartEventTriggerData); }
    /// The player sees from which level on there will be one.
    virtual bool IsAnnounced() const;
    virtual void CompleteCurrentEvent();

    // --- the competition

    /// Null while there is none.
    LocalLeaderboard* Leaderboard() const;
    const std::string& LeaderboardId() const;
    int PlayerPlace() const; // 0 before he takes part
    /// Nobody who takes part is below it.
    virtual int LowestLevel() const { return config.UnlockTriggerData.Match3LevelIndex; }
    bool HasPrize(int place) const { return place > 0 && place <= std::ssize(config.RewardsByPlace); }
    /// After the table has changed; `isFinal` when it is there, and before the player looks at it.
    virtual void ArrangePlaces(bool /*isFinal*/) {}
    /// Where he has seen himself last: from there he climbs.
    virtual int PreviousPlace() { return 0; }
    struct Result {
        int place = 0;
        FeatureRewardPackConfig prize; // may be empty
    };
    /// He gets what he has won, and all else about this cup is forgotten.
    Result PayPrize();

    // --- what the player is told

    /// What the table says of the best place where it is special.
    virtual std::string FirstPrizeText() const { return ""; }
    /// He is invited to it when he comes home.
    virtual bool IsOffered() const { return State() == CupState::Rest && CanBeStarted(); }
    /// He still has to see the invitation.
    virtual bool IsInvitationDue() const { return !isInvited; }
    virtual void Invited() { isInvited = true; }
    /// He still has to see what he gets for taking part.
    virtual bool IsStartRewardDue() const { return State() == CupState::PreStarted; }
    virtual void Welcome() {}

    void ShowStartWindow();
    /// `onHidden` is called in any case. With points of the last level it shows how they arrive.
    void ShowLeaderboardWindow(std::function<void()> onHidden = {}, int newPoints = 0);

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
    void SetLastScore_Cheats(int score);
    /// It ends, and the player is there; from the second place on.
    void EndAtPlace_Cheats(int place);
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

    // --- when it is

    virtual EventWindow CurrentWindow() const;
    /// He may have qualified in a time that is over, and nobody knows when the next one is.
    bool IsItsTime() const;
    void SetState(CupState state);
    void SetEndTime();
    /// As the save has it, before anything else.
    virtual void ResumeCup() {}
    /// Who comes home finds out that it can begin. Before that his levels don't count.
    virtual void Opened() {}
    virtual bool CountsFirstLevel() const { return !button.IsUnlocking(); }
    virtual void Begin_ByCheats() = 0;
    /// The player is in it, with his first points.
    void StartEvent(int score);
    /// It is over, and everything about it is forgotten.
    void Rest();
    virtual void Forgotten() {}

    // --- the competition

    virtual int Difficulty() const;
    /// A level that counts, before its points do.
    virtual void LevelPlayed(bool isWin, int points) = 0;
    /// Of a won level.
    void AddPoints(int points);
    /// The others have played, too. The factor is what made more of the points.
    void LetOthersPlay(bool isWin, int factor);
    void GrantStartReward() const;
    virtual int FinalPlace() const { return PlayerPlace(); }

    // --- statistics

    virtual void Tell(const char* event, std::initializer_list<Engine::Json::Member> values = {}) const = 0;
    virtual int ToldPlace() const;
    int toldScore = 0; // of the last won level

    LeaderboardsManager& leaderboards;

private:
    bool IsWindowOpen(const TriggerData& trigger) const;
    void InitLeaderboard();
    void RefreshWidget() override;
    void Scored_ByCheats();

    const CupKind& kind;
    bool isInvited = false; // since the game was started
    Base::Connections refreshes;
    Base::Connection balanceChanges, network;
    Pace updates{1};
};

/// What each cup has of its own: its config and its record in the save.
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
