#pragma once

#include "engine/scene/Ref.h"
#include "meta/home/HomeDisplay.h"
#include "meta/home/MetaEntry.h"
#include "meta/home/QuestFlow.h"
#include "meta/home/ShownRoom.h"
#include "meta/home/TutorialsDriver.h"
#include "meta/home/WaysToRooms.h"
#include "meta/screens/MetaScreen.h"

namespace Dodi {

class LoadingTask;
class MainManager;
enum class GameState;

/// One stay at home: the player sees his room, spends his stars there and goes on to the next level.
class Home final {
public:
    explicit Home(MainManager& game);
    Home(const Home&) = delete;
    ~Home();

    /// Shows the room and the screen over it.
    Engine::Routine Prepare(LoadingTask& loading);
    /// The thing for which the player was in a craft, until it begins to appear.
    Engine::Routine BringWhatWasMade();
    /// The player sees it. What he has won in a level is handed over.
    void Enter(GameState from);
    /// Windows and animations follow each other until the player may look around.
    bool IsRewardsChainShowing() const { return entry.IsShowing(); }
    /// What is shown then.
    MetaEntry& Entry() { return entry; }
    /// Something comes into the room, or the player is on his way to another one.
    bool IsBusy() const { return quests.IsBusy() || ways.IsLeaving(); }

    /// Null until it is there.
    MetaScreen* Screen() const { return screen.Get(); }
    /// What stands on it.
    HomeDisplay& Display() { return display; }
    MetaScreenTutorialsDriver& Tutorials() { return tutorials; }

    void ShowQuestsWindow(TasksOpening opening = {}) { quests.ShowWindow(std::move(opening)); }
    /// For developers: on to this one, whatever there is still to do here.
    void ForceLoadRoom(RoomType other);
    /// The room alone is seen, until the screen comes back.
    void HideScreen();
    void ShowScreen();

private:
    /// What the player presses on the screen.
    void Listen();
    void AskWhetherToQuit() const;
    void ShowComingSoon();

    MainManager& game;
    ShownRoom room;
    Engine::Ref<MetaScreen> screen;
    QuestFlow quests;
    MetaEntry entry;
    MetaScreenTutorialsDriver tutorials;
    HomeDisplay display;
    WaysToRooms ways;
    Base::Connections events;
    Base::Connection hudEvents;
    bool isNewRoom = false;
};

/// What he sees there; null until it has come, and while he is somewhere else.
MetaScreen* HomeScreen(const MainManager& game);

/// May the player be spoken to? He has come home, and knows what is new.
bool IsSettledAtHome(const MainManager& game);
/// Besides, nothing lies over his room, and nothing comes into it: he looks around.
bool IsFreeAtHome(const MainManager& game);
/// He is in his room, away from the endless rounds, whatever may lie over it.
bool IsHomeServed(const MainManager& game);
/// He is still learning the game: what he has not asked for has to wait. `IsNothingHappensInCurrentState` of the states
/// asks for that, too, and holds anywhere.
bool IsNewcomer(const MainManager& game);

} // namespace Dodi
