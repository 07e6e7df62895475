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
class MainManager;
class RaceScreens;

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
/// same time. RaceScreens shows it.
class RaceController : public EventFeature<EventControllerConfig, StorageItem>,
                       public IUpdatable,
                       public IMatch3LevelCompleteHandler,
                       public IEnterMetaHandler,
                       public IEnterMetaShowChainHandler,
                       public IBottomContentHandler {
public:
    ~RaceController() override;

    /// Whatever the level of the player.
    bool IsInProgressState() const { return IsEnabled() && Event(); }
    bool IsEventCanBeStarted() const { return IsWindowOpen(config.StartEventTriggerData); }
    /// The player sees from which level on there will be one.
    bool IsAnnounced() const;
    /// Null between two events.
    virtual RaceEventRecord* Event() const = 0;
    void DisposeEvent();
    /// Its time is over, and he is not told.
    bool HasEndedQuietly() const;
    /// A race that goes on can be looked at without a network.
    bool IsWithinReach() const;

    // --- races

    /// The one that runs, or whose end the player has not seen yet. None when its table is lost.
    std::optional<Race> ActualRace() const;
    /// Of this one, or without one of the next.
    virtual RaceRules RulesOf(const RaceRecord* race) const = 0;
    /// So many of them. Before there is a race, others stand in for them.
    std::vector<LeaderboardPlayerResultInfo> Opponents(std::size_t count) const;
    bool HasTimeForRace() const;
    bool StartNewRace();
    void CloseRace();
    /// What he has won in the one that is over, which is closed with that.
    FeatureRewardPackConfig PayPrize();
    /// He has seen all of it.
    virtual void PrizeTaken() {}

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
    bool HasEndLevelAnimation() const override;
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;
    void RegisterPushNotifications() override;

protected:
    /// What differs from race to race.
    struct Kind {
        std::string notifications;
        std::string id, event, values; // in the statistics
        std::string logName;           // in the log

        double refreshTime = 0.5;       // seconds
        bool endsQuietly = false;       // when it runs out between two races; else he is told
        bool canBeHeldOpen = false;     // by developers, when it has run out
        bool unlocksAfterLevel = false; // he sees its button open before all else at home
        bool showsEndOffline = false;   // without a network he may see how a race has ended

        bool remindsOfNextWeek = false;    // when it begins only then
        bool remindsOfPrizeAtOnce = false; // else when the race ends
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
    /// Who can't take part yet is told of it.
    virtual bool CanBeAnnounced() const = 0;
    virtual RaceEventRecord& AddEvent() = 0;
    virtual void CloseEvent() = 0;
    /// The last one of the event that is not closed, or null.
    virtual RaceRecord* OpenRecord() const = 0;
    virtual RaceRecord& AddRecord() = 0;
    /// How many levels he wins in a race.
    virtual int SpeedLevel() const = 0;
    /// He claims the prize of this place.
    virtual void Won(int /*place*/) {}
    virtual void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const = 0;
    std::string RaceAnalyticsId(const RaceRecord& race) const;

    std::unique_ptr<RaceScreens> screens; // whoever derives from this brings them

private:
    EventWindow CurrentWindow() const;
    bool IsWindowOpen(const TriggerData& trigger) const;
    /// Between two races. Developers may hold it open.
    bool HasRunOut() const;
    void RefreshEvent();
    void RefreshWidget() override;
    void ClaimRewards(Race& race, bool notify);
    void Tell(const std::string& event, const Race* race = nullptr) const;

    LeaderboardsManager& leaderboards;
    const RaceEventRules& rules;
    const Kind kind;
    Base::Connection refreshes;
    Pace updates{kind.refreshTime};
    bool awaitsReEnteringMeta = true; // nothing begins or ends behind his back
};

} // namespace Dodi
