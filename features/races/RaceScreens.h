#pragma once

#include "app/features/Hooks.h"
#include "base/Lifetime.h"
#include "engine/scene/Ref.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/leaderboards/StandingsPanel.h"

namespace Dodi {

class BaseFrame;
class EventButton;
class MainManager;
class Race;
class RaceController;
class RaceScreen;
struct BottomContentConfig;
struct PaidRewards;
struct RaceRecord;

/// Shows the races of an event: its button beside the room, the way through its windows, and who is where below those
/// of a level.
class RaceScreens {
public:
    RaceScreens(const RaceScreens&) = delete;
    virtual ~RaceScreens() = default;

    // --- the button
    void ComeHome();
    void RefreshWidget();
    /// Something is new: the button has a mark until the player has looked.
    void CallPlayer() { hasNotifications = true; }
    /// What the last level has brought. The button says nothing new until he has seen it arrive there.
    void AwaitSteps(int steps) { scoreChanges = steps; }
    bool HasStepsToShow() const;
    void PlaySteps(Engine::Completion<> done);

    // --- windows
    /// The race that runs, or an invitation to the next, and all that follows from it.
    void Open(Engine::Completion<Shown> done);
    void ShowPanel(LevelWindow window, Engine::SceneObject& place);
    std::vector<std::string> Windows() const {
        return {kind.startWindow, kind.raceScreen, kind.endWindow, kind.rewardsWindow, kind.infoWindow};
    }
    /// Nothing follows from what he sees.
    void Stop() {
        playing.Stop();
        panelEvents.Clear();
    }

    // --- how it looks
    virtual int Look() const { return 0; }
    /// Of the event, and of a step.
    virtual std::string Picture() const { return kind.picture; }
    virtual std::string StepPicture() const { return kind.step; }

protected:
    /// What differs from race to race.
    struct Kind {
        std::string startWindow, raceScreen, endWindow, infoWindow;
        std::string picture, step; // the last one is what a level brings
        std::string rewardsWindow, texts;
        std::string logMessage;        // in the log, before a message
        std::string emptyId;           // there, too: of a racer without an id
        const char* missingPanel = ""; // and of a panel that is not there
        const char* panel = "features/races/Panel";
        const char* completed = "common.completed";

        bool beginsAtOnce = false;    // as he accepts the invitation; else when he has said who he is
        bool invitesOffline = false;  // without a network he may go on to the level from which it runs
        bool isTooLateForAll = false; // when the time is over, who has won reads that, too

        // The button has a mark when something is new.
        bool callsOnlyAtEnd = false;   // else also when he has another place
        bool callsToPrize = true;      // it says that one waits, for as long as the event lasts
        bool keepsPlace = false;       // and the mark, when the time is over
        bool showsPlaceAtRest = false; // the new one, when it has come to rest; else as the step lands

        bool showsLastFirst = false; // below the windows of a level
    };
    RaceScreens(MainManager& game, RaceController& races, EventButton& button, const BottomContentConfig& panelConfig,
                Kind kind);

    // --- what windows say
    virtual std::string StartText(int previousPlace) const = 0;
    /// Of this one, or without one of the next.
    virtual std::string RaceTitle(const RaceRecord* /*race*/) const { return ""; }
    virtual std::string PlaceText(int place) const = 0;
    /// What the player is to do in a race that runs.
    virtual std::string RunningTerm() const { return "running"; }
    /// Nobody who takes part is below it.
    virtual int LowestLevel() const { return 0; }
    /// What races are about. Answers when the player has read it.
    virtual void ShowInfoWindow(std::function<void()> done) = 0;
    /// He has to, before he sees his first race.
    virtual bool TakeFirstInfo() { return false; }

    std::function<std::string()> TimeText() const;
    void ShowRacers(BaseFrame& frame) const;

    MainManager& game;

private:
    std::function<std::string()> EventTimeText() const;
    /// A prize waits, and the button says so.
    bool IsCalling(const Race& race) const;
    Engine::Routine ReceiveSteps();
    void ShowLevelsLeft() const;

    Engine::Routine PlayOn(Engine::Completion<Shown> done);
    Engine::Ask<bool> Invite(int previousPlace);
    Engine::Ask<bool> SayGoodbye();
    /// Where he left it: at its prize, or by the way out.
    Engine::Ask<Engine::Ref<Engine::SceneObject>> ShowRace();
    std::string ResultOf(const Race& race) const;
    void FillRaceScreen(RaceScreen& screen);
    void RaceSeen(const std::vector<LeaderboardPlayerResultInfo>& rating);
    PaidRewards TakePrize(Engine::Ref<Engine::SceneObject> chest);
    void FillPanel(LevelWindow window, StandingsPanel::Content& content) const;

    RaceController& races;
    EventButton& button;
    const BottomContentConfig& panelConfig;
    const Kind kind;
    Engine::OwnRoutine playing;
    Base::Connections panelEvents;
    int scoreChanges = 0;          // of the last level, until the player has seen them arrive
    bool hasNotifications = false; // since he has last looked
    Base::Lifetime lifetime;
};

} // namespace Dodi
