#pragma once

#include "app/features/EventTimes.h"
#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/content/Json.h"
#include "engine/scene/Ref.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/common/EventControllerConfig.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/races/Race.h"
#include "ui/rewards/RewardsWindow.h"

#include <optional>

namespace Dodi {

class BaseFrame;
class LeaderboardsManager;
class MainManager;
class RaceScreen;

struct RaceEventRules {
    std::vector<FeatureStartEventTimeInfo> StartEventConfigs; // in the order of the week
    std::int32_t MinLeftMinutesForRace = 0;
    BottomContentConfig BriefingConfig;
};

/// An event as it is saved.
struct RaceEventRecord {
    std::int32_t EventId = 0;
    Base::DateTime EndTime;
    bool StartWindowShown = false;
};

/// An event in which the player races against others, again and again while there is time. Two of them never run at the
/// same time.
class RaceController : public EventFeature<EventControllerConfig>,
                       public IUpdatable,
                       public IMatch3LevelCompleteHandler,
                       public IEnterMetaHandler,
                       public IEnterMetaShowChainHandler,
                       public IBottomContentHandler {
public:
    /// Whatever the level of the player.
    bool IsInProgressState() const { return IsEnabled() && Event(); }
    bool IsEventCanBeStarted() const { return IsWindowOpen(config.StartEventTriggerData); }
    /// The one that runs, or whose end the player has not seen yet. None when its table is lost.
    std::optional<Race> ActualRace() const;
    bool StartNewRace();

    /// The race that runs, or an invitation to the next, and all that follows from it.
    void Open(Engine::Completion<Shown> done = {});
    void ShowStartWindow() { Open(); }

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override { SetEndTime_ByCheats(game.now()); }
    void SetEndTime_ByCheats(Base::DateTime end);
    void EndRaceAtPlace_ByCheats(int place);
    /// Another one begins now.
    virtual void ClearAndResetEvent_ByCheats();
    /// As if there had never been one.
    void Clear_ByCheats();
    std::vector<DeveloperCommand> DeveloperCommands() override;

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void EnterMeta(GameState from) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool HasEndLevelAnimation() const override {
        return HasScoreToShow() || (kind.unlocksAfterLevel && button.IsAboutToUnlock());
    }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;
    void RegisterPushNotifications() override;

protected:
    /// What differs from race to race.
    struct Kind {
        std::string startWindow, raceScreen, endWindow, picture, step; // the last one is what a level brings
        std::string rewardsWindow, texts, notifications;
        std::string id, event, values;   // in the statistics
        std::string logName, logMessage; // in the log; the second one before a message
        const char* panel = "features/races/Panel";
        const char* completed = "common.completed";

        double refreshTime = 0.5;       // seconds
        bool endsQuietly = false;       // when it runs out between two races; else he is told
        bool canBeHeldOpen = false;     // by developers, when it has run out
        bool unlocksAfterLevel = false; // he sees its button open before all else at home
        bool beginsAtOnce = false;      // as he accepts the invitation; else when he has said who he is
        bool showsEndOffline = false;   // without a network he may see how a race has ended,
        bool invitesOffline = false;    // and go on to the level from which it runs
        bool isTooLateForAll = false;   // when the time is over, who has won reads that, too

        // The button has a mark when something is new.
        bool callsOnlyAtEnd = false;   // else also when he has another place
        bool callsToPrize = true;      // it says that one waits, for as long as the event lasts
        bool keepsPlace = false;       // and the mark, when the time is over
        bool showsPlaceAtRest = false; // the new one, when it has come to rest; else as the step lands

        bool showsLastFirst = false; // below the windows of a level
        bool hasLowestLevel = true;  // nobody who takes part is below that of the event

        bool remindsOfNextWeek = false;    // when it begins only then
        bool remindsOfPrizeAtOnce = false; // else when the race ends
    };
    RaceController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                   const EventControllerConfig& config, const RaceEventRules& rules, Kind kind);

    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void ButtonPressed() override { Open(); }

    // --- the save

    virtual void ClearSaves_ByCheats() = 0;
    /// Null between two events.
    virtual RaceEventRecord* Event() const = 0;
    /// Who can't take part yet is told of it.
    virtual bool CanBeAnnounced() const = 0;
    virtual RaceEventRecord& AddEvent() = 0;
    virtual void CloseEvent() = 0;
    /// The last one of the event that is not closed, or null.
    virtual RaceRecord* OpenRecord() const = 0;
    virtual RaceRecord& AddRecord() = 0;
    void MarkForSaving() const override = 0;
    /// How many levels he wins in a race.
    virtual int SpeedLevel() const = 0;

    // --- what kind of race it is

    /// Of this one, or without one of the next.
    virtual RaceRules RulesOf(const RaceRecord* race) const = 0;
    /// He claims the prize of this place; and later he has seen all of it.
    virtual void HasWon(int /*place*/) {}
    virtual void HasTakenPrize() {}
    virtual void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const = 0;
    /// What windows say, and how they look.
    virtual std::string StartText(int previousPlace) const = 0;
    /// Of this one, or without one of the next.
    virtual std::string RaceTitle(const RaceRecord* /*race*/) const { return ""; }
    virtual std::string PlaceText(int place) const = 0;
    virtual int Look() const { return 0; }
    /// Of the event, and of a step.
    virtual std::string Picture() const { return kind.picture; }
    virtual std::string StepPicture() const { return kind.step; }
    /// What the player is to do in a race that runs.
    virtual std::string RunningTerm() const { return "running"; }
    /// What races are about. Answers when the player has read it.
    virtual void ShowInfoWindow(std::function<void()> done) = 0;
    /// He has to, before he sees his first race.
    virtual bool TakeFirstInfo() { return false; }

    std::function<std::string()> TimeText() const;
    std::function<std::string()> EventTimeText() const;
    void ShowRacers(BaseFrame& frame) const;
    std::string RaceAnalyticsId(const RaceRecord& race) const;

private:
    EventWindow CurrentWindow() const;
    bool IsWindowOpen(const TriggerData& trigger) const;
    bool IsAnnounced() const;
    bool HasTimeForRace() const;
    /// Between two races. Developers may hold it open.
    bool HasRunOut() const;
    bool IsWithinReach() const;
    /// A prize waits, and the button says so.
    bool IsCalling(const Race& race) const;
    void RefreshEvent();
    void DisposeEvent();
    void CloseRace();

    void RefreshWidget() override;
    Engine::Routine PlayOn(Engine::Completion<Shown> done);
    Engine::Ask<bool> Invite(int previousPlace);
    Engine::Ask<bool> SayGoodbye();
    /// Where he left it: at its prize, or by the way out.
    Engine::Ask<Engine::Ref<Engine::SceneObject>> ShowRace();
    void ShowLevelsLeft() const;
    std::string ResultOf(const Race& race) const;
    void FillRaceScreen(RaceScreen& screen);
    void HasSeenRace(const std::vector<LeaderboardPlayerResultInfo>& rating);
    void ClaimRewards(Race& race, bool notify);
    PaidRewards PayPrize(Engine::Ref<Engine::SceneObject> chest);
    void FillPanel(LevelWindow window, StandingsPanel::Content& content) const;
    Engine::Routine PlaySteps();
    void Tell(const std::string& event, const Race* race = nullptr) const;

    LeaderboardsManager& leaderboards;
    const RaceEventRules& rules;
    const Kind kind;
    Engine::OwnRoutine playing;
    Base::Connections panelEvents;
    Base::Connection refreshes;
    Pace updates{kind.refreshTime};
    bool HasScoreToShow() const { return scoreChanges != 0 && button && ActualRace(); }
    int scoreChanges = 0;             // of the last level, until the player has seen them arrive
    bool hasNotifications = false;    // since he has last looked
    bool awaitsReEnteringMeta = true; // nothing begins or ends behind his back
    Base::Lifetime lifetime;
};

} // namespace Dodi
