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

/// Screens of a RaceController: its button on the home screen, the windows behind it, and the panel below the windows
/// of a level.
class RaceScreens {
public:
    RaceScreens(const RaceScreens&) = delete;
    virtual ~RaceScreens() = default;

    // --- the button
    void OnEnterHome();
    void RefreshWidget();
    /// Marks the button until the player has looked at the race.
    void MarkButton() { hasNotifications = true; }
    /// Called after a level with the steps that it has brought. The button keeps its old state until PlaySteps() has
    /// shown them.
    void SetStepsToShow(int steps) { scoreChanges = steps; }
    bool HasStepsToShow() const;
    void PlaySteps(Engine::Completion<> done);

    // --- windows
    /// Opens the current race, or an invitation to the next one, and all windows that follow.
    void Open(Engine::Completion<Shown> done);
    void ShowPanel(LevelWindow window, Engine::SceneObject& place);
    std::vector<std::string> Windows() const {
        return {kind.startWindow, kind.raceScreen, kind.endWindow, kind.rewardsWindow, kind.infoWindow};
    }
    /// Stops the sequence of windows and the updates of the panel. Windows that are open stay open.
    void Stop() {
        playing.Stop();
        panelEvents.Clear();
    }

    // --- look
    /// Index of the variant that the button, the windows and the panel show.
    virtual int Variant() const { return 0; }
    /// Addresses of the event's icon, and of the icon for a step.
    virtual std::string IconAddress() const { return kind.icon; }
    virtual std::string StepIconAddress() const { return kind.stepIcon; }

protected:
    /// Differences between the events.
    struct Kind {
        std::string startWindow, raceScreen, endWindow, infoWindow;
        std::string icon, stepIcon; // see IconAddress() and StepIconAddress()
        std::string rewardsWindow, texts;
        std::string logPrefix;                // prefix of log messages
        std::string emptyIdMessage;           // log message for a racer without an id
        const char* missingPanelMessage = ""; // log message if the panel's template is missing; "" = none
        const char* panel = "features/races/Panel";
        const char* completed = "common.completed";

        /// True: a race starts when the player accepts the invitation. False: after they have chosen an avatar.
        bool startsBeforeAvatar = false;
        /// Whether an announced event sends the player to the next level even without a network.
        bool invitesOffline = false;
        bool showsTimeOverToWinners = false; // whether winners, too, read that the time is over

        // Marks on the button.
        /// True: the button is marked when a race is over. False: also when the player's place has changed.
        bool marksOnlyResult = false;
        bool asksToClaim = true; // whether the button asks the player to take a prize while the event lasts
        /// Whether the button keeps the player's place and its mark after the end of the event.
        bool keepsPlaceAfterEnd = false;
        /// True: the button shows the new place after the whole animation of a step. False: when the step lands.
        bool showsPlaceAfterFlight = false;

        bool showsLastFirst = false; // whether the panel below the windows of a level begins with the last place
    };
    RaceScreens(MainManager& game, RaceController& races, EventButton& button, const BottomContentConfig& panelConfig,
                Kind kind);

    // --- texts
    /// Text of the invitation. `previousPlace` is the player's place in the race before; 0 = none.
    virtual std::string StartText(int previousPlace) const = 0;
    /// Returns the title of a race; null stands for the next one.
    virtual std::string RaceTitle(const RaceRecord* /*race*/) const { return ""; }
    virtual std::string PlaceText(int place) const = 0;
    /// Last part of the text's key for a running race.
    virtual std::string RunningTerm() const { return "running"; }
    /// Lowest level of a player who takes part.
    virtual int LowestLevel() const { return 0; }
    /// Explains the races. Calls `done` when the window has closed; only needed if TakeFirstInfo() is overridden.
    virtual void ShowInfoWindow(std::function<void()> done) = 0;
    /// Returns true, once, if the player has to read the info window before their first race.
    virtual bool TakeFirstInfo() { return false; }

    std::function<std::string()> TimeText() const;
    void ShowRacers(BaseFrame& frame) const;

    MainManager& game;

private:
    std::function<std::string()> EventTimeText() const;
    /// Returns true if the button asks the player to take the prize of this race.
    bool IsCalling(const Race& race) const;
    Engine::Routine ReceiveSteps();
    void ShowLevelsLeft() const;

    Engine::Routine ShowEventWindows(Engine::Completion<Shown> done);
    Engine::Ask<> Invite(int previousPlace);
    Engine::Ask<bool> ShowEndWindow();
    /// Shows the race until the player leaves it. Returns the chest that they have touched; null if they have closed
    /// the window; an empty optional if something else has closed it.
    Engine::Ask<Engine::Ref<Engine::SceneObject>> ShowRace();
    std::string StateTerm(const Race& race) const;
    void FillRaceScreen(RaceScreen& screen);
    void MarkRaceSeen(const std::vector<LeaderboardPlayerResultInfo>& rating);
    PaidRewards TakePrize(Engine::Ref<Engine::SceneObject> chest);
    void FillPanel(LevelWindow window, StandingsPanel::Content& content) const;

    RaceController& races;
    EventButton& button;
    const BottomContentConfig& panelConfig;
    const Kind kind;
    Engine::OwnRoutine playing;
    Base::Connections panelEvents;
    bool isResultShown = false;    // whether the race was over when its window was filled
    int scoreChanges = 0;          // steps of the last level that the button has not shown yet
    bool hasNotifications = false; // something is new since the player has last looked
    Base::Lifetime lifetime;
};

} // namespace Dodi
