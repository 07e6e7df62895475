#pragma once

#include "app/features/EventTimes.h"
#include "app/time/Pace.h"
#include "engine/content/Json.h"
#include "features/EventFeature.h"
#include "features/common/EventControllerConfig.h"
#include "features/races/Race.h"

#include <memory>
#include <optional>

namespace Dodi {

class LeaderboardsManager;
class RaceScreens;

struct RaceEventRules {
    std::vector<FeatureStartEventTimeInfo> StartEventConfigs; // sorted by their time in the week
    std::int32_t MinLeftMinutesForRace = 0;
    BottomContentConfig BriefingConfig;
};

/// Saved state of one event, in which several races may follow each other.
struct RaceEventRecord {
    std::int32_t EventId = 0;
    Base::DateTime EndTime;
    bool StartWindowShown = false;
};

/// Base of events in which the player races against opponents, one race after the other until the time is over. Two of
/// these events never run at the same time. RaceScreens has the windows.
class RaceController : public EventFeature<EventControllerConfig, StorageItem>,
                       public IUpdatable,
                       public IMatch3LevelCompleteHandler,
                       public IEnterMetaHandler,
                       public IEnterMetaShowChainHandler,
                       public IBottomContentHandler {
public:
    ~RaceController() override;

    /// Returns true while an event runs, even if the player's level is too low to take part.
    bool IsInProgressState() const { return IsEnabled() && Event(); }
    bool IsEventCanBeStarted() const { return MayRun() && IsNewEventDue(); }
    bool IsAnnounced() const override;
    /// The running event; null between two events.
    virtual RaceEventRecord* Event() const = 0;
    /// Ends the running event. Another one can't start before the player comes home again.
    void DisposeEvent();
    /// Returns true if there is no time left for another race, and the event ends without a window.
    bool HasEndedQuietly() const;
    /// Returns true if the event can be opened now. Offline, only a running race can be looked at, or with
    /// showsEndOffline any race.
    bool CanBeOpened() const;

    // --- races

    /// The running race, or the last one until the player has seen its result. Empty if its leaderboard is lost.
    std::optional<Race> ActualRace() const;
    /// Returns the rules of a race; null stands for the next one.
    virtual RaceRules RulesOf(const RaceRecord* race) const = 0;
    /// Returns `count` opponents of the current race. Placeholders fill up the list, also before the first race.
    std::vector<LeaderboardPlayerResultInfo> Opponents(std::size_t count) const;
    bool HasTimeForRace() const;
    bool StartNewRace();
    /// Ends the current race. A prize that the player has not taken is paid without a window.
    void CloseRace();
    /// Pays the prize of the finished race, closes the race and returns the prize. There must be an ActualRace().
    FeatureRewardPackConfig PayPrize();
    /// Called when the player has closed the window with their prize.
    virtual void OnPrizeTaken() {}

    void Open(Engine::Completion<Shown> done = {});
    void ShowStartWindow() { Open(); }

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override { SetEndTime_ByCheats(game.now()); }
    void SetEndTime_ByCheats(Base::DateTime end);
    void EndRaceAtPlace_ByCheats(int place);
    /// Forgets all events and starts a new one.
    virtual void ClearAndResetEvent_ByCheats();
    /// Forgets all events, as if there had never been one.
    void Clear_ByCheats();
    std::vector<DeveloperCommand> DeveloperCommands() override;

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void EnterMeta(GameState from) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool HasEndLevelAnimation() const override;
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;
    void RegisterPushNotifications() override;

protected:
    /// Differences between the events.
    struct Kind {
        std::string reminderPrefix; // of the keys of push notifications
        /// For analytics: the event's name in ids, and prefixes of the names of its reports and of their fields.
        std::string id, eventPrefix, fieldPrefix;
        std::string logName; // word in a log message

        double refreshTime = 0.5;   // seconds between two updates
        bool endsQuietly = false;   // whether the event ends without a window if the time runs out between two races
        bool canBeHeldOpen = false; // whether developers can keep the event open after its end
        /// Whether the player sees the locked button for a moment after the level that unlocks it.
        bool unlocksAfterLevel = false;
        bool showsEndOffline = false; // whether the result of a race can be seen without a network

        bool remindsOfNextWeek = false; // whether players are also reminded of an event that starts only next week
        /// Whether players who leave without their prize are reminded at once; else at the end of the race.
        bool remindsOfPrizeAtOnce = false;
    };
    RaceController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                   const EventControllerConfig& config, StorageItem& save, const RaceEventRules& rules, Kind kind);

    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    void ButtonPressed() override { Open(); }

    // --- the save

    virtual void ClearSaves_ByCheats() = 0;
    /// Returns whether players whose level is too low see the event announced.
    virtual bool CanBeAnnounced() const = 0;
    virtual RaceEventRecord& AddEvent() = 0;
    virtual void CloseEvent() = 0;
    /// The last race of the event that is not closed yet, or null.
    virtual RaceRecord* CurrentRecord() const = 0;
    virtual RaceRecord& AddRecord() = 0;
    /// Average number of levels that the player wins in a race, for analytics.
    virtual int SpeedLevel() const = 0;
    /// Called when the player claims the prize for this place.
    virtual void OnPrizeClaimed(int /*place*/) {}
    /// Adds the ids of a race to an analytics report. `isReward`: the report is about the prize.
    virtual void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const = 0;
    std::string RaceAnalyticsId(const RaceRecord& race) const;

    std::unique_ptr<RaceScreens> screens; // must be set by the constructors of derived classes

private:
    EventWindow CurrentWindow() const;
    /// Returns true if a new event can begin at this time, whatever the player's level is.
    bool IsNewEventDue() const;
    /// Returns true if no race runs and there is no time for another one.
    bool HasRunOut() const;
    void RefreshEvent();
    void RefreshWidget() override;
    void ClaimRewards(Race& race, bool notify);
    void SendAnalytics(const std::string& name, const Race* race = nullptr) const;

    LeaderboardsManager& leaderboards;
    const RaceEventRules& rules;
    const Kind kind;
    Base::Connection refreshes;
    Pace updates{kind.refreshTime};
    /// True until the player comes home: events start and end only where the player notices.
    bool awaitsReEnteringMeta = true;
};

} // namespace Dodi
