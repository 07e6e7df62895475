#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "meta/home/HomeDisplay.h"
#include "meta/home/MetaEntry.h"
#include "meta/home/QuestFlow.h"
#include "meta/home/RoomNavigation.h"
#include "meta/home/ShownRoom.h"
#include "meta/home/TutorialsDriver.h"
#include "meta/screens/MetaScreen.h"

namespace Dodi {

class LoadingTask;
class MainManager;
enum class GameState;

/// Home screen of one visit: the room with the UI over it, its quests, and everything that greets the player. Created
/// anew each time the player comes home.
class Home final {
public:
    explicit Home(MainManager& game);
    Home(const Home&) = delete;
    ~Home();

    /// Loads the room and the home screen while the cover is still shown.
    Engine::Routine Prepare(LoadingTask& loading);
    /// Completes the quest whose craft the player has just finished, and waits until its object begins to appear.
    Engine::Routine CompleteCraftedQuest();
    /// Called when the home screen has become visible. Pays out what the player won in the last level.
    void Enter(GameState from);
    /// True while windows and animations greet the player, until they may look around.
    bool IsRewardsChainShowing() const { return entry.IsShowing(); }
    /// The chain of windows and animations that greets the player.
    MetaEntry& Entry() { return entry; }
    /// True while an object is unpacked or appears in the room, while the finished room is celebrated, or while the
    /// player is leaving for another room.
    bool IsBusy() const { return quests.IsBusy() || navigation.IsLeaving(); }

    /// Null until Prepare() has loaded it.
    MetaScreen* Screen() const { return screen.Get(); }
    /// Counters and labels of the home screen.
    HomeDisplay& Display() { return display; }
    MetaScreenTutorialsDriver& Tutorials() { return tutorials; }

    void ShowQuestsWindow(TasksOpening opening = {}) { quests.ShowWindow(std::move(opening)); }
    /// For developers: moves to another room, whatever is left to do in this one.
    void ForceLoadRoom(RoomType type);
    /// Hides the UI, so that only the room is visible, and shows it again.
    void HideScreen();
    void ShowScreen();

private:
    /// Subscribes to the buttons of the home screen.
    void Listen();
    void AskWhetherToQuit() const;
    void ShowComingSoon();
    /// Reads pictures that the player may soon need.
    Engine::Routine ReadPicturesAhead() const;

    MainManager& game;
    ShownRoom room;
    Engine::Ref<MetaScreen> screen;
    QuestFlow quests;
    MetaEntry entry;
    MetaScreenTutorialsDriver tutorials;
    HomeDisplay display;
    RoomNavigation navigation;
    Base::Connections events;
    Base::Connection hudEvents;
    bool isNewRoom = false; // the player sees this room for the first time
    Engine::OwnRoutine reading;
};

/// Returns the screen over the player's room. Null if the player isn't at home, or the screen isn't loaded yet.
MetaScreen* HomeScreen(const MainManager& game);

/// True if the player is at home and has been greeted. Buttons may change then, and purchases be delivered.
bool IsSettledAtHome(const MainManager& game);
/// Like IsSettledAtHome(), but also nothing covers the room or appears in it: a window may open.
bool IsFreeAtHome(const MainManager& game);
/// True if the tab with the player's room is selected, even if windows cover the room. False while the player has left
/// the endless rounds of a contest to work in the room.
bool IsRoomTabSelected(const MainManager& game);
/// True until the player has reached level 2 and completed two quests of the first room. Until then, windows that the
/// player hasn't asked for must wait. At home, GameStateManager::IsNothingHappensInCurrentState() includes this check.
bool IsNewcomer(const MainManager& game);

} // namespace Dodi
