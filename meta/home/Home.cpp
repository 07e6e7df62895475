/*
 * Brings the player home and connects what can be pressed there. Prepare() loads the room, creates
 * the tabs on the first visit and finds `screen`, on which the listeners and the display depend.
 * Enter() then begins the tutorials and the entry, and uses `isNewRoom` from Prepare(). A finished
 * craft leaves its quest in QuonStorage, where CompleteCraftedQuest() picks it up. The functions
 * at the end tell other code whether the player may be interrupted; they reach this object through
 * `game.CurrentHome`.
 */
#include "meta/home/Home.h"

#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/network/InternetManager.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "meta/GameSounds.h"
#include "meta/MainManager.h"
#include "meta/account/AccountSwitch.h"
#include "meta/crafts/QuonManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/LevelStart.h"
#include "meta/home/LivesSale.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/NoticeWindow.h"
#include "meta/screens/SettingsScreen.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/room/RoomManager.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "ui/states/LoadingTask.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;

// Members are initialized in the order of their declaration. As room.Manager() is called for
// `quests`, `room` has to be declared before it.
Home::Home(MainManager& game)
    : game(game), room(game), quests(game, *this, room.Manager()), entry(game, *this),
      tutorials(game, *this, quests, entry), display(game, quests, tutorials), navigation(game) {
    // Set only after the members are constructed, so their constructors can't find this Home
    // through the game yet.
    game.CurrentHome = this;
    events += game.ui.OnBackButtonPressed.Subscribe([this] { AskWhetherToQuit(); });
    events += game.bank.Chest.OnTasksWanted.Subscribe([this] {
        const auto* tab = this->game.ui.Tabs->Served(); // quests are done in the room, so it has to be visible
        if (tab && tab != screen.Get()) this->game.ui.Tabs->ShowTab("MetaScreen", true);
        if (screen) screen->OnTasksPressed.Raise(); // a contest that covers the room closes its screen at this signal
    });
}

// Runs before the members are destroyed, so their destructors already find null here.
Home::~Home() { game.CurrentHome = nullptr; }

// --- coming home

/// Creates the tabs, from left to right. They are kept for later visits.
static Engine::Routine AddTabs(MainManager& game, LoadingTask& loading) {
    for (const char* tab : {"BankScreen", "LocationsScreen", "MetaScreen", "RatingScreen", "SettingsScreen"}) {
        // only features fill it
        if (std::string_view(tab) == "RatingScreen" && game.features.Features().empty()) continue;
        // Waits for each tab before adding the next, which keeps the order. Each adds 0.1 to the
        // progress: 0.5 for five tabs, 0.4 if the ratings are left out.
        co_await Engine::Ask<BaseFrame*>([&](auto done) { game.ui.Tabs->AddTab(tab, done); });
        loading.SetProgress(loading.Progress() + 0.1f);
    }
    if (auto* settings = game.ui.Tabs->Find<SettingsScreen>("SettingsScreen"))
        Engine::Guarded("the setup of the settings screen",
                        [&] { // an error in its template must not stop the other tabs
                            settings->Bind(game.settings);
                            game.account.Bind(*settings);
                        });
    if (const auto* rating = game.ui.Tabs->Find("RatingScreen"))
        if (auto* buttons = rating->Object().GetBelow<RatingButtons>(Engine::Inactive::Too))
            Engine::Guarded("the setup of the rating screen", [&] { game.account.Bind(*buttons); });
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
        locations->CreateControls(game.meta.Rooms()[BranchType::Main]);
}

Engine::Routine Home::Prepare(LoadingTask& loading) {
    // No answer from the room counts as not shown. Then no crafted object is expected either, and
    // the UI doesn't stay hidden for it.
    const bool isShown = (co_await room.Show(game.meta.CurrentRoomType(), loading)).value_or(false);
    const bool hasCraftedObject = isShown && !game.storage.GetOrCreateItem<QuonStorage>().FinishedQuest.empty();
    // the craft stays visible until the room is loaded
    if (game.crafts.DestroyLastMinigame()) co_await Engine::NextFrame();
    // Kept in a member because Enter() needs the answer later for the voice-over.
    isNewRoom = game.meta.MarkRoomShown();
    if (isNewRoom)
        game.analytics.SendMetaEvent(
            "room_start", game.analytics.WithCommonValues({{"room_id", Base::NameOf(game.meta.CurrentRoomType())},
                                                           {"sound_enabled", !App().device.mediaMuted}}));
    // The tabs stay for later visits, so finding this one means that they have been created.
    if (!game.ui.Tabs->Find("MetaScreen")) co_await AddTabs(game, loading);
    game.settings.BroadcastSettingsEvents();
    if (auto* bank = game.ui.Tabs->Find<BankScreen>("BankScreen")) game.bank.Initialize(*bank);
    screen = game.ui.Tabs->Find<MetaScreen>("MetaScreen");
    // Without the screen there is nothing to listen to or to show, so the rest is skipped.
    if (!screen) co_return;
    Listen();
    game.ui.Tabs->ShowTab("MetaScreen", true);
    // the UI stays hidden while the crafted object appears
    if (hasCraftedObject)
        game.ui.ForceDisableUI();
    else
        game.ui.EnableUi();
    display.Begin(*screen);
    ShowScreen();
}

void Home::Listen() {
    events += screen->OnLevelPressed.Subscribe([this] {
        const bool isLocked = tutorials.IsLevelLocked();
        if (isLocked) screen->LevelButton().Chain().PlayTap();
        // The tap ends here only if LockPlayButton() returns true. Otherwise it goes on to
        // StartLevel(), even though the level is locked.
        if (isLocked && tutorials.LockPlayButton()) return; // no window explains the lock yet
        tutorials.OnHintFollowed();
        StartLevel(game);
    });
    // The inner callback captures the game instead of `this`, so it doesn't depend on this Home
    // when the window answers.
    events +=
        screen->OnLivesPressed.Subscribe([this] { game.livesSale.ShowWindow([&game = game] { StartLevel(game); }); });
    events += screen->OnCoinsPressed.Subscribe([this] { game.bank.ShowBankTab(); });
    events += screen->OnTasksPressed.Subscribe([this] {
        if (!tutorials.IsTasksButtonLocked()) quests.ShowWindow({.isTutorial = tutorials.IsTasksTutorialDue()});
    });
    events += screen->OnGemsPressed.Subscribe([this] { quests.ShowEarnStars(true); });
    events += screen->OnNewPressed.Subscribe([this] { navigation.OpenNext(); });
    events += screen->ComingSoonPressed.Subscribe([this] { ShowComingSoon(); });
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen")) {
        events += locations->PreviewRoomClicked.Subscribe([this](RoomType type) { navigation.Preview(type); });
        locations->ScrollTo(game.meta.CurrentRoomType(), true);
    }
}

void Home::Enter(GameState from) {
    tutorials.Begin();
    game.account.ShowTechInfo();
    game.account.RefreshAuthorizationButtons(); // features that need friends may have appeared or ended
    // Spoken only if the player was at home before and has come to a new room. The event
    // "room_start" in Prepare() doesn't have the first condition.
    if (from == GameState::Design && isNewRoom) game.sounds.PlayVoiceOver(&VoiceOverConfig::roomStart);
    entry.Begin(from);
    // Comes after entry.Begin(), so that the tutorials are refreshed with the entry already under
    // way.
    tutorials.Refresh();
    reading.Start([this] { return ReadPicturesAhead(); });
}

Engine::Routine Home::ReadPicturesAhead() const {
    // Reading waits for a quiet moment, when no window, reward or change of state needs the time.
    co_await Engine::Until([this] { return IsFreeAtHome(game); });
    game.ui.Tabs->ReadPicturesAhead();
    auto* const device = App().drawing.Device();
    if (!device) co_return;
    // One sprite of each texture that the window before a level needs: goals, boosters and the picture at the top.
    for (const char* address : {"match3/Bee", "match3/ColorBall", "features/places/Day"})
        if (const auto sprite = App().content.Load<Engine::Sprite>(address); sprite && sprite->texture)
            device->ReadAhead(*sprite->texture);
}

Engine::Routine Home::CompleteCraftedQuest() {
    auto& crafts = game.storage.GetOrCreateItem<QuonStorage>();
    if (crafts.FinishedQuest.empty()) co_return;
    // Empties the record before the quest is completed, so a second call returns at once and the
    // quest can't be completed twice. This is saved even if the quest is no longer found.
    const Quest* quest = game.meta.Quests().Find(std::exchange(crafts.FinishedQuest, {}));
    game.storage.MarkForSaving<QuonStorage>();
    if (!quest) co_return;
    Room* const currentRoom = room.Manager().CurrentRoom();
    if (!currentRoom) co_return quests.Complete(*quest); // without a room there is no animation to wait for
    // Declared outside the question below, so that the subscription lasts as long as the wait.
    Base::Connection started;
    // gives up after 3 seconds if no object begins to appear
    co_await Engine::Ask<>(
        [&](auto done) {
            // Subscribes before Complete(), since the object may begin to appear during that call.
            started = currentRoom->AppearSequenceStarted.Subscribe([done](auto&&...) { done(); });
            quests.Complete(*quest);
            // If nothing is going on after the call, there is nothing to wait for, and the routine
            // needn't use up the 3 seconds.
            if (!quests.IsBusy()) done();
        },
        3);
}

/// Asks whether to quit, if nothing else is going on and the player is no newcomer. From another tab it only returns to
/// the room.
void Home::AskWhetherToQuit() const {
    if (!game.states.IsNothingHappensInCurrentState(false)) return;
    // From another tab, the first press leads to the room, and only a second one asks.
    if (game.ui.Tabs->Served() != screen.Get()) return game.ui.Tabs->ShowTab("MetaScreen");
    NoticeWindow::Open(game.ui, "QuitGameWindow", {.answer = [](bool isAccepted) {
                           if (isAccepted) App().Quit();
                       }});
}

void Home::ShowComingSoon() {
    // Without a network, a contest can only go on: its results and the next one need the server.
    const auto contests = game.features.GetActiveFeatures<ILevelStartHandler>();
    // One contest that is out of time is enough to show the text about the network instead of the
    // window.
    if (!game.internet.IsInternetAvailable() && std::ranges::any_of(contests, &ILevelStartHandler::IsOutOfTime)) {
        return ShowNoInternetText(game);
    }
    const bool isContest = screen->EndContentState() != EndContentMetaScreenState::Inactive;
    // The last level itself still counts: if it is 500, a player at 500 has more levels, and one
    // at 501 gets "comingsoon.nolevels". The text for a contest takes precedence over both.
    const bool hasMoreLevels = game.progress.GetMainBranchLevelNumber() <= game.campaign.LastLevel();
    NoticeWindow::Open(game.ui, "ProjectComingSoonWindow",
                       {.text = Engine::Translate(isContest       ? "comingsoon.contest"
                                                  : hasMoreLevels ? "comingsoon.text"
                                                                  : "comingsoon.nolevels"),
                        .answer = [&game = game](bool isAccepted) {
                            if (isAccepted) StartLevel(game);
                        }});
}

void Home::ForceLoadRoom(RoomType type) { navigation.ForceLoad(type); }

void Home::HideScreen() {
    game.ui.Screens->Hide();
    display.Hide();
}

void Home::ShowScreen() {
    game.ui.Screens->Show<MetaHudScreen>("MetaHudScreen", [this](MetaHudScreen* hud) {
        if (!hud) return;
        // Assigned rather than added to `events`, so a new HUD replaces the subscription to the
        // previous one.
        hudEvents = hud->OnButtonPressed.Subscribe([this](const std::string& tab) {
            if (tab == "BankScreen") return game.bank.ShowBankTab();
            game.ui.Tabs->ShowTab(tab);
            auto* locations = game.ui.Tabs->Find<LocationsScreen>(tab);
            if (locations) locations->ScrollTo(game.meta.CurrentRoomType(), true);
        });
        display.RefreshLevel(); // sets the look of the new HUD's button
    });
    display.Show();
}

// Null without a Home, and also before Prepare() has found the screen, so callers have to check.
MetaScreen* HomeScreen(const MainManager& game) { return game.CurrentHome ? game.CurrentHome->Screen() : nullptr; }

// --- whether the player may be interrupted

bool IsSettledAtHome(const MainManager& game) {
    // Says nothing about windows or the selected tab; IsFreeAtHome() adds those conditions.
    const Home* home = game.CurrentHome;
    const bool isAtHome = game.states.State() == GameState::Design && !game.states.IsStateSwitching();
    return isAtHome && home && !home->IsRewardsChainShowing();
}

bool IsNewcomer(const MainManager& game) {
    // At level 1 the player is a newcomer in any case. At level 5 he still is one in the first
    // room with one completed quest, but not with two, nor in the second room.
    return game.progress.GetMainBranchLevelNumber() < 2 ||
           (game.meta.CurrentRoomIndex() < 1 && game.meta.Quests().Completed().size() < 2);
}

bool IsRoomTabSelected(const MainManager& game) {
    const MetaScreen* screen = HomeScreen(game);
    // The right tab alone isn't enough: while the screen is in InProgressRoomState, the room
    // doesn't count as selected.
    return game.states.State() == GameState::Design && screen && game.ui.Tabs->Served() == screen &&
           screen->EndContentState() != EndContentMetaScreenState::InProgressRoomState;
}

bool IsFreeAtHome(const MainManager& game) {
    const UiManager& ui = game.ui;
    // IsSettledAtHome() has to come before IsBusy(), because it makes sure that CurrentHome isn't
    // null.
    return IsRoomTabSelected(game) && IsSettledAtHome(game) && !game.CurrentHome->IsBusy() && ui.IsShown() &&
           ui.Screens->Served() && !ui.IsCovered();
}

} // namespace Dodi
