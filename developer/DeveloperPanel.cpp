/*
 * Shows a menu of test commands and a log view inside the running game, and forwards the commands
 * to the game's managers. A page is a function that fills the cleared menu; Open stores it and
 * runs it, so that a command can redraw the current page by opening it again. Buttons either lead
 * to another page, act while the menu stays open, or close the menu first. Commands that need the
 * home screen go through one shared routine, which returns there before it acts. The environment
 * settings decide which parts are available.
 */
#include "developer/DeveloperPanel.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/configs/Environment.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/log/LogTransmitter.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeChecker.h"
#include "base/Text.h"
#include "developer/FeatureCommands.h"
#include "developer/ScriptCommands.h"
#include "developer/TestLevels.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/SupportedFormats.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "features/merge/MergeFeatureController.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/Home.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/quests/MetagameManager.h"
#include "minigames/bouquet/MinigameController.h"
#include "minigames/framework/QuonEnvironment.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"
#include "minigames/painting/PaintingController.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "rooms/config/RoomDownloaderData.h"
#include "rooms/config/RoomsData.h"
#include "rooms/weather/Weather.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/analytics/OutsideServices.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomGUI.h"
#include "sdk/log/ScreenshotMaker.h"
#include "sdk/notifications/NotificationManager.h"
#include "sdk/services/Services.h"
#include "sdk/signin/SocialNetwork.h"
#include "sdk/store/PurchaseReports.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

using Dodi::TimeCheckerCheatShift;

// Either setting is enough for the panel to exist. The constructor and FillMenu check them
// separately, so a panel made for the console alone offers no cheats.
bool DeveloperPanel::IsWanted() {
    const auto& settings = Dodi::Environment::Settings();
    return settings.isCheatPanelEnabled || settings.isDebuggerConsoleEnabled;
}

DeveloperPanel::DeveloperPanel(Dodi::MainManager& game)
    : game(game), levelTools(Engine::App().settings.dataFolder + "/replays"), menu("Developer", {0, -95}, {1060, 1650}),
      log("Log", {0, 0}, {1100, 2000}), page([this] { FillMenu(); }) {
    Engine::App().The<Dodi::LogTransmitter>(); // creates the log that the panel shows
    // The game gets a pointer to a member of the panel. PlayLevel relies on it, because it waits
    // for the Shown event of these tools.
    if (Dodi::Environment::Settings().isCheatPanelEnabled) game.levels.Tools = &levelTools;
    auto& screenshots = Engine::App().scenes.Add("Screenshots");
    screenshots.Add<Dodi::ScreenshotMaker>();
    Engine::App().scenes.MakeSurvive(screenshots);
    // Works as a toggle for the menu and the log together. Their state has to be read before both
    // are hidden, otherwise the panel would always open again. It returns to the page that was
    // open last.
    const auto open = [this] {
        const bool isOpen = menu.IsShown() || log.IsShown();
        log.Show(false);
        menu.Show(false);
        if (!isOpen) Open(page);
    };
    Puzzle::Match3::AddToolButton("Dev", {470, 900}, open);
    // The value of the event is ignored: each switch in either direction toggles the panel.
    if (Modules::General::CustomGUI::Instance())
        events += Modules::General::CustomGUI::OnSwitched().Subscribe([open](bool) { open(); });
    for (auto* layer : {&game.ui.Windows, &game.ui.Popups}) // closes the panel when a command has opened a window
        events += (*layer)->OnFrameShowed.Subscribe([this](const std::string&) { menu.Show(false); });
    // Everything below serves the download indicator. Without the console the indicator stays
    // unset, and the routine that uses it must not start.
    if (!Dodi::Environment::Settings().isDebuggerConsoleEnabled) return;
    const auto indicatorConfig = Engine::App().content.Load<Dodi::RoomDownloaderData>("rooms/RoomDownloaderData");
    downloadIndicator = &Dodi::RoomAddressableDebugDownloadIndicator::Init(indicatorConfig.get()).Object();
    watchingDownloads.Start([this] { return WatchDownloads(); });
}

// Checks at once and then after each pause of a second, as the wait stands in the loop's
// increment. The loop has no end of its own.
Engine::Routine DeveloperPanel::WatchDownloads() {
    for (;; co_await Engine::RealSeconds(1)) downloadIndicator->SetActive(game.assets.HasActiveDownloads());
}

// The page is taken by value, because callers pass the member itself to redraw it. It is stored
// before it runs, so that buttons created by it can already refer to it as the current page.
void DeveloperPanel::Open(Page newPage) {
    page = std::move(newPage);
    menu.Clear();
    menu.Show(true);
    page();
}

// Wraps the member function in a page, so that Open remembers it and later redraws lead back to
// it.
auto DeveloperPanel::PageButton(const std::string& name, void (DeveloperPanel::*fill)()) -> Button {
    return {name, [this, fill] { Open([this, fill] { (this->*fill)(); }); }};
}

// Hides the menu before the action runs, so that the action may show something itself, even the
// menu, without having it hidden afterwards.
auto DeveloperPanel::ActionButton(const std::string& name, std::function<void()> action) -> Button {
    return {name, [this, action = std::move(action)] {
                menu.Show(false);
                action();
            }};
}

// Fills the first page. The environment, the time and the config commands are there for everyone
// who has the panel; the cheats and the log depend on their own settings.
void DeveloperPanel::FillMenu() {
    const auto& settings = Dodi::Environment::Settings();
    menu.AddLine("Environment: " + Base::NameOf(settings.environmentType));
    menu.AddLine(Base::Format("Game time: {0:yyyy-MM-dd HH:mm} (UTC)", game.now()));
    if (settings.isCheatPanelEnabled) {
        // Both are in minutes, the unit that the buttons pass on: a day is 24 * 60 = 1440, and "A
        // day earlier" adds -1440.
        constexpr int hour = 60, day = 24 * hour;
        const auto clockButton = [this](const char* name, int minutes) {
            return Button{name, [this, minutes] {
                              TimeCheckerCheatShift::AddShift(minutes);
                              // Draws the page again, so that the line with the game time shows
                              // the new shift.
                              Open(page);
                          }};
        };
        menu.AddRow({clockButton("An hour later", hour), clockButton("An hour earlier", -hour)});
        menu.AddRow({clockButton("A day later", day), clockButton("A day earlier", -day)});
        menu.AddRow({{"Real time", [this] {
                          TimeCheckerCheatShift::ClearShift();
                          Open(page);
                      }}});
        if (const Engine::Ref weather(Engine::App().scenes.Find<Dodi::WeatherController>()); weather)
            menu.AddRow({ActionButton("Clear sky", [weather] { weather->ShowClearWeather(); }),
                         ActionButton("Clouds", [weather] { weather->ShowCloudyWeather(); }),
                         ActionButton("Many clouds", [weather] { weather->ShowVeryCloudyWeather(); })});
        menu.AddRow({{"Endless boosters: -10 min",
                      [this] { game.boosters.CheatUpdateInfinityModeEndsTime(Base::TimeSpan::FromMinutes(10)); }},
                     {"End endless lives", [this] { game.lives.ForcedStopInfinityLivesMode(); }}});
        menu.AddRow({PageButton("Features…", &DeveloperPanel::FillFeatures),
                     PageButton("Levels…", &DeveloperPanel::FillLevels)});
        menu.AddRow({PageButton("Rooms…", &DeveloperPanel::FillRooms),
                     PageButton("Crafts and repairs…", &DeveloperPanel::FillCrafts),
                     PageButton("Merge boards…", &DeveloperPanel::FillBoards)});
        menu.AddRow(
            {PageButton("Services…", &DeveloperPanel::FillServices),
             ActionButton("Delete the progress and quit", [this] { game.states.ResetPlayerProgressAndRestartApp(); })});
    }
    const auto copyConfigs = [this](bool withDisabled) {
        // The flag is inverted: copying all configs means not to skip the disabled ones. It has to
        // be set before the copy is made, and it keeps this value afterwards.
        game.configs.SkipSerializeIfDisabled = !withDisabled;
        game.online.RemoteConfigs().CopyClientConfigToClipboardAsJson();
    };
    menu.AddRow({{"Copy active configs", [copyConfigs] { copyConfigs(false); }},
                 {"Copy all configs", [copyConfigs] { copyConfigs(true); }}});
    menu.AddRow(
        {{"Copy config variables", [] { Dodi::PlayerConfigs::CopyClientVariablesToClipboardAsJson(); }},
         {"Check for new configs", [this] { game.online.RemoteConfigs().CheckRemoteConfigChangesAvailability(); }}});
    if (settings.isDebuggerConsoleEnabled) menu.AddRow({{"Log…", [this] { ShowLog(); }}});
}

// --- features

/// Running features are marked.
void DeveloperPanel::FillFeatures() {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});
    std::vector<Button> buttons;
    // The buttons capture a reference to the controller itself and not to the loop variable, which
    // is gone when they are pressed.
    for (auto& feature : game.features.Features())
        buttons.push_back(
            {.text = ShortNameOf(*feature) + "\n" + StateOf(*feature),
             .onPressed = [this, &feature = *feature] { Open([this, &feature] { FillFeature(feature); }); },
             .isMarked = feature->Activated()});
    // The text starts with the short name, so this sorts by name. Each button carries its own mark
    // and action, so the order can change freely.
    std::ranges::sort(buttons, {}, &Button::text);
    menu.AddGrid(buttons, 2, 100);
}

// Lists the state of one feature and the commands that CommandsOf offers for it. The commands are
// requested anew with each drawing, so the list can follow the state.
void DeveloperPanel::FillFeature(Dodi::FeatureController& feature) {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillFeatures)});
    menu.AddLine(ShortNameOf(feature));
    menu.AddLine(StateOf(feature));
    std::vector<Button> buttons;
    for (auto& command : CommandsOf(game, feature))
        buttons.push_back({command.Text, [this, action = std::move(command.Do)] {
                               action();
                               // If the command has opened a window, the subscription in the
                               // constructor has already hidden the menu, and drawing the page
                               // would bring it back over that window.
                               if (menu.IsShown()) Open(page); // shows the new state
                           }});
    menu.AddGrid(buttons, 2);
}

// --- levels, rooms, crafts and merge boards

/// Returns the preference that keeps the last choice from a list.
static std::string KeyOf(const std::string& list) { return "DropdwnHelper_" + list; }

// Writes the preferences immediately, so that the choice is still known after a restart, even if
// the command that follows ends the game.
static void SaveChoice(const std::string& list, const std::string& name) {
    Engine::App().preferences.SetText(KeyOf(list), name);
    Engine::App().preferences.Save();
}

// Adds a grid of choices, each of which closes the menu, is remembered under the name of the list,
// and is played on the home screen. The mark goes to the remembered choice, or to the default if
// nothing is remembered. If that name isn't in the list, the first choice is marked instead. The
// mark is only a hint and plays nothing.
void DeveloperPanel::AddChoices(const std::string& list, std::vector<Choice> choices, const std::string& defaultChoice,
                                bool needNoneVariant) {
    // This choice does nothing of its own, but it is remembered like the others and also leads
    // home.
    if (needNoneVariant) choices.push_back({"<None>", [] {}});
    std::string chosen = Engine::App().preferences.GetText(KeyOf(list));
    if (chosen.empty()) chosen = defaultChoice;
    // Happens, for example, when a search has filtered out the remembered level. An empty list has
    // no first element, hence the second check.
    if (std::ranges::find(choices, chosen, &Choice::name) == choices.end() && !choices.empty())
        chosen = choices.front().name;
    std::vector<Button> buttons;
    for (auto& [name, play] : choices) {
        // Name and action are copied into the button, since the list of choices ends with this
        // method while the buttons live on in the menu.
        buttons.push_back(ActionButton(name, [this, list, name, play] {
            SaveChoice(list, name);
            returningHome.Start([this, play]() -> Engine::Routine {
                // Outside of the home state the routine waits here until the return is done, so
                // the action can count on the home screen.
                if (game.states.State() != Dodi::GameState::Design) co_await Dodi::GoHome(game);
                play();
            });
        }));
        buttons.back().isMarked = name == chosen;
    }
    menu.AddGrid(buttons, 2, 80);
    menu.ShowMarked();
}

// Adds a grid in which one variant is selected rather than played. A press only saves the name and
// redraws the page; the redraw then calls onSelect for the marked variant. So onSelect also runs
// when the page is first opened and with every later redraw. It must cope with repeated calls and
// must not open a page itself, which would start another drawing inside this one.
void DeveloperPanel::AddVariants(const std::string& list, const std::vector<std::string>& variants,
                                 const std::function<void(const std::string&)>& onSelect) {
    std::string chosen = Engine::App().preferences.GetText(KeyOf(list));
    // The first variant is only a substitute for a missing choice. If a remembered name is no
    // longer among the variants, nothing is marked and onSelect isn't called.
    if (chosen.empty() && !variants.empty()) chosen = variants.front();
    std::vector<Button> buttons;
    for (const std::string& name : variants) {
        buttons.push_back({name, [this, list, name] {
                               SaveChoice(list, name);
                               Open(page); // marks the choice
                           }});
        buttons.back().isMarked = name == chosen;
        if (buttons.back().isMarked) onSelect(name);
    }
    menu.AddGrid(buttons, 2, 80);
    menu.ShowMarked();
}

void DeveloperPanel::FillLevels() {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});
    // Collects the levels whose identifier contains the typed text, with matching case. An empty
    // text is contained in every identifier, so it lists the first levels up to the limit of 200,
    // which keeps the grid small.
    menu.AddSearch("Find", [this](const std::string& typed) {
        constexpr std::size_t maxCount = 200;
        std::vector<Choice> found;
        for (auto& chain : game.levels.Levels().Chains())
            for (const auto& level : chain->Levels())
                if (found.size() < maxCount && level.Uid().find(typed) != std::string::npos)
                    found.push_back({level.Uid(), [this, uid = level.Uid()] { PlayLevel(uid); }});
        AddChoices("Levels", found, game.match3.CurrentLevelData().LevelUid);
    });
}

/// If the level isn't one of the player's, the next level is started, and then replaced by it.
void DeveloperPanel::PlayLevel(const std::string& uid) {
    game.match3.SetCurrentLevel(uid);
    // The identifier is compared after the attempt to set it: a difference means that the player's
    // levels don't include it. The subscription is made before the switch of state below, so that
    // it can't miss the level being shown.
    if (game.match3.CurrentLevelData().LevelUid != uid)
        levelReplacement = levelTools.Shown.Subscribe([this, uid](const Puzzle::Match3::PlayedLevel& shown) {
            // One replacement is enough. If the subscription stayed, the session launched below
            // would trigger it again when its level is shown.
            levelReplacement.Disconnect();
            // The launch is deferred, so that the session isn't replaced in the middle of its own
            // notification.
            Engine::CallAfter(0, shown.session, [&sessions = shown.sessions, uid] {
                sessions.LaunchEditorCheatSession(Puzzle::Match3::ConstructSessionData(uid, true));
            });
        });
    game.states.SwitchToState(Dodi::GameState::Match3);
}

/// Lists the rooms, in which all completed quests stay completed, with commands to repeat something in the current one.
void DeveloperPanel::FillRooms() {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});
    menu.AddRow({ActionButton("Reopen the last task",
                              [this] {
                                  // The list is read when the button is pressed, not when the page
                                  // is drawn. With no completed quest there is nothing to reopen,
                                  // and the player isn't sent home either.
                                  const auto done = game.meta.Quests().Completed();
                                  if (done.empty()) return;
                                  game.meta.UncompleteQuest(*done.back());
                                  returningHome.Start([this] { return Dodi::GoHome(game); });
                              }),
                 ActionButton("Restore the room's coins", [this] { game.meta.UncompleteEarnedCoins(); })});
    std::vector<Choice> choices;
    for (const Dodi::RoomType room : game.meta.Rooms()[Dodi::BranchType::Main].roomsSequence)
        choices.push_back({std::string(Base::NameOf(room)), [this, room] {
                               // AddChoices has returned to the home screen before this runs, but
                               // the home is still checked, as the pointer can be null.
                               if (game.CurrentHome) game.CurrentHome->ForceLoadRoom(room);
                           }});
    AddChoices("Rooms", choices, std::string(Base::NameOf(game.meta.CurrentRoomType())));
}

// The result can be null for a kind without a config. FillCrafts checks this and offers no button
// for such a kind.
static std::shared_ptr<QuonMinigames::MinigameConfig> MinigameOf(Dodi::QuonEnumGames kind) {
    return Engine::App().content.Load<QuonMinigames::MinigameConfig>("minigames/" +
                                                                     Dodi::QuonManager::MinigameName(kind));
}

void DeveloperPanel::FillCrafts() {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});
    // Read once for the page, so that the label and the action of the button agree: it sets the
    // opposite of what was visible when the page was drawn.
    const bool isVisible = QuonMinigames::Minigame::UIVisible();
    menu.AddRow({ActionButton(isVisible ? "Hide their buttons" : "Show their buttons",
                              [isVisible] { QuonMinigames::Minigame::SetUIVisible(!isVisible); })});
    menu.AddRow({ActionButton("Delete all preferences", [] { Engine::App().preferences.DeleteAll(); }),
                 ActionButton("Save preferences", [] { Engine::App().preferences.Save(); })});
    menu.AddRow({ActionButton("Log supported texture formats", &Engine::SupportedFormats::LogSupportedFormats)});
    if (const Engine::Ref craft = Engine::App().scenes.Find<QuonMinigames::Minigame>())
        menu.AddRow({ActionButton("Restart the craft", [this] { game.crafts.DebugRestart(); }),
                     ActionButton("Render its pictures", [craft] {
                         // Time passes between the drawing of the page and the press, and the
                         // craft may have been closed meanwhile.
                         if (!craft) return;
                         QuonMinigames::MinigameResult result;
                         // The pictures are made from the work as it is now, so the craft needn't
                         // be finished. The rendered result is then moved into the preview, as
                         // nothing else needs it.
                         result.RestorableData = craft->Controller().CurrentWork();
                         QuonMinigames::QuonEnvironment::MakeFakeRenderingResult(craft->Config(), craft->Environment(),
                                                                                 result);
                         QuonMinigames::FinalRenderingResultUIOutput::Preview(std::move(result.FinalRenderedResult));
                     })});
    if (const Engine::Ref bouquet = Engine::App().scenes.Find<QuonMinigames::Florist::MinigameController>())
        menu.AddRow({ActionButton("Finish the bouquet", [bouquet] { bouquet->TeleportToTimeLapse(); })});
    if (const Engine::Ref painting = Engine::App().scenes.Find<QuonMinigames::PaintingMinigames::MinigameController>())
        menu.AddRow({ActionButton("Compress and restore the paintings", [painting] {
            for (auto& canvas : painting->Data.CanvasAsset->Canvases()) canvas->Surface().RepackTexture();
        })});
    std::vector<Button> buttons;
    for (const auto kind : Dodi::QuonManager::Kinds())
        if (const auto config = MinigameOf(kind))
            buttons.push_back({config->displayName, [this, kind] { Open([this, kind] { FillCraft(kind); }); }});
    menu.AddGrid(buttons, 2);
}

// Selecting an environment preloads it, and "Start" then plays what is preloaded. As AddVariants
// reports the marked environment while the page is drawn, opening the page is enough to prepare a
// start.
void DeveloperPanel::FillCraft(Dodi::QuonEnumGames kind) {
    // Used without a check, because only kinds with a config get a button that leads here.
    const auto config = MinigameOf(kind);
    menu.AddLine(config->displayName);
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillCrafts), ActionButton("Start", [this, kind] {
                     // nothing is selected in this craft
                     if (craft.EnvironmentId.empty() || craft.MinigameType != kind) return;
                     // Starts with the member craft, which Preload has filled. It outlives the
                     // page, so it may belong to another kind: after a visit to one craft, the
                     // page of a second craft without environments leaves the first one in place,
                     // and the check above stops the start.
                     returningHome.Start([this]() -> Engine::Routine {
                         if (game.states.State() != Dodi::GameState::Design) co_await Dodi::GoHome(game);
                         game.states.SwitchToState(Dodi::GameState::Quon,
                                                   std::make_shared<Dodi::QuonStateSwitchPayload>(craft, [](bool) {}));
                     });
                 })});
    std::vector<std::string> environments;
    for (auto& [id, environment] : config->environments) environments.push_back(id);
    AddVariants(Dodi::QuonManager::MinigameName(kind), environments, [this, kind](const std::string& id) {
        Dodi::QuestActionData chosen;
        chosen.ActionType = Dodi::QuestActionData::ActionTypes::Quon;
        chosen.MinigameType = kind;
        chosen.EnvironmentId = id;
        Preload(chosen);
    });
}

// Keeps at most one environment preloaded by the panel. The same choice returns early, since each
// redraw of the page reports it again. Otherwise the old one is unloaded before the member is
// overwritten, because the member is the only record of what to unload.
void DeveloperPanel::Preload(const Dodi::QuestActionData& action) {
    if (craft.MinigameType == action.MinigameType && craft.EnvironmentId == action.EnvironmentId) return;
    if (!craft.EnvironmentId.empty()) game.crafts.UnloadPreloaded(craft);
    craft = action;
    game.crafts.Preload(craft);
}

void DeveloperPanel::FillBoards() {
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});
    // This controller exists in the scene only while a board is open, whereas the one below
    // belongs to the feature. The two have the same name but different scopes.
    if (auto* merge = Engine::App().scenes.Find<MergeGame::MergeController>())
        menu.AddRow({ActionButton("Cheats…", [this, merge = Engine::Ref(merge)] { mergeCheats.Show(merge.Get()); })});
    auto* const merge = game.features.FindFeature<Dodi::MergeFeatureController>();
    // The boards are played within the current event, and its config names the first choice, so
    // there is nothing to list without one.
    if (!merge || !merge->CurrentEvent()) return void(menu.AddLine("Start the merge event first"));
    std::vector<Choice> choices;
    // The board is read only when its button is pressed, so drawing the page doesn't load every
    // board. A board without width is reported in the log and not played.
    const auto add = [&](const std::string& name, std::function<MergeGame::BoardData()> readBoard,
                         std::string config = "") {
        choices.push_back({name, [merge, name, config, readBoard = std::move(readBoard)] {
                               MergeGame::BoardData board = readBoard();
                               if (board.Width() > 0)
                                   merge->PlayBoard_ByCheats(std::move(board), config);
                               else // an event with an empty board couldn't be opened any more
                                   Engine::Log::Warning("The event can't be played with an empty or damaged board: " +
                                                        name);
                           }});
    };
    const std::string& eventBoard = merge->CurrentEvent()->Config.Board;
    add(eventBoard, [eventBoard] {
        // A start board that can't be read comes back as null and is turned into a default board,
        // which is left to the width check above.
        const auto start = MergeGame::BoardSerializer::ReadStartBoard(eventBoard);
        return start ? *start->Board : MergeGame::BoardData();
    });
    for (const TestLevel& level : TestLevels()) add(level.name, level.BoardData, "merge/TestConfig");
    // The board of the event is the default choice. This list also gets the variant that plays
    // nothing.
    AddChoices("Boards", choices, eventBoard, true);
}

// --- services

/// Sends test data to notifications, ads, analytics and the social network.
void DeveloperPanel::FillServices() {
    using namespace Modules::General;
    using Base::TimeSpan;
    menu.AddRow({PageButton("Back", &DeveloperPanel::FillMenu)});

    menu.AddLine("Test notifications, after you leave");
    auto& notifications = Services::GetOrCreateService<NotificationManager>();
    // Each press adds a reminder, whose time counts from the press and not from the moment of
    // leaving. For example, "In a minute" pressed at 12:00 is due at 12:01.
    const auto reminderButton = [this, &notifications](const char* name, const char* id, TimeSpan delay, int days = 1) {
        return Button{name, [this, &notifications, id, delay, days] {
                          reminders.push_back({id, TargetSettings::Instance().applicationName, "Test notification text",
                                               Engine::App().clock.LocalNow() + delay, days, ""});
                          // after the game has registered its own ones
                          reminding = notifications.PlayerLeaves.Subscribe([this, &notifications] {
                              // One handler registers the whole list as it is at that moment. So
                              // "Cancel these" only needs to clear the list, and the handler then
                              // finds nothing to register.
                              for (auto& reminder : reminders) notifications.RegisterLocalNotification(reminder);
                          });
                      }};
    };
    menu.AddGrid({reminderButton("In a minute", "testId0", TimeSpan::FromMinutes(1)),
                  reminderButton("In an hour", "testId1", TimeSpan::FromHours(1)),
                  reminderButton("In a minute, for a week", "testId2", TimeSpan::FromMinutes(1), 7),
                  {"Cancel these", [this] { reminders.clear(); }}},
                 2);

    menu.AddRow({{"Ad mediation debugger", [] {
                      const auto* ads = Services::AdvertisingManager();
                      // Two things can be missing here, the ads service and the network inside it,
                      // and the button does nothing in either case.
                      if (auto* network = ads ? ads->GetService<IAdNetwork>() : nullptr)
                          network->ShowMediationDebugger();
                  }}});

    // The panel prints the identifier of the app, but only tells whether there is a key.
    const auto& appsFlyer = FeskAppsFlyerSettings::Instance();
    menu.AddLine(Base::Format("AppsFlyer: APP ID = {0}, {1}", appsFlyer.appID,
                              appsFlyer.devKey.empty() ? "without a key" : "with a key"));
    // Also finds services that haven't been started.
    const auto serviceButton = [](const char* button, const char* serviceName, void (*call)(IAnalyticsService&)) {
        return Button{button, [serviceName, call] {
                          // Goes through the list in the settings and not through the running
                          // services. Without settings the button does nothing, and every service
                          // with a matching name gets the call.
                          const auto* settings = Services::GetService<AnalyticsManagerSettings>();
                          if (!settings) return;
                          for (const auto& service : settings->Services)
                              if (service->Name() == serviceName) call(*service);
                      }};
    };
    const auto initialize = [](IAnalyticsService& service) { service.Initialize(); };
    menu.AddRow({serviceButton("Set user consent - True ", AnalyticsServices::AppsFlyer,
                               [](IAnalyticsService& service) { service.SetUserConsent(true); }),
                 serviceButton("Initialize ", AnalyticsServices::AppsFlyer, initialize)});
    // The values are moved into the button once and copied for each event, so the button can be
    // pressed repeatedly. The event names AppsFlyer as its service.
    const auto eventButton = [](const char* button, const char* event, AnalyticsParameters values) {
        return Button{button, [event, values = std::move(values)] {
                          if (auto* analytics = Services::AnalyticsManager())
                              analytics->Send(
                                  {.name = event, .parameters = values, .service = AnalyticsServices::AppsFlyer});
                      }};
    };
    menu.AddRow({eventButton("Send Event = TEST", "TEST", {{"af_param_1", "080"}}),
                 eventButton("Send Purchase = 0.66$", "af_purchase",
                             {{"af_content_id", "com.some.id"},
                              {"af_currency", "USD"},
                              {"af_revenue", "0.99"},
                              {"af_quantity", "1"}})});

    auto& network = SocialNetwork::Instance();
    menu.AddLine("KEY = " + FeskFacebookSettings::Instance().appID);
    // Describes the state at the time of drawing. Logging out redraws the page to update it, while
    // logging in closes the menu, so its result appears when the page is next opened.
    menu.AddLine(network.IsLogin() ? "Facebook Login !!!" : "Facebook Logout!!!");
    menu.AddLine(Base::Format("{0} {1} {2}", network.user.name, network.email, network.user.id));
    menu.AddRow({serviceButton("Initialize ", AnalyticsServices::Facebook, initialize)});
    menu.AddRow({ActionButton("Facebook Login", [&network] { network.LoginWithGetData({}, true, true, true); }),
                 {"Facebook Logout", [this, &network] {
                      network.Logout();
                      Open(page);
                  }}});
    menu.AddRow({{"Send Event = TEST",
                  [&network] {
                      network.LogEvent("TEST", 0, {{"Value", "545"}});
                  }},
                 {"Send Purchase = 0.66$", [&network] {
                      network.LogPurchase(0.66, "USD", {{"ID", "com.some.id"}});
                  }}});
}

// --- the log

/// Shows the end of the log, with the newest line first.
void DeveloperPanel::ShowLog() {
    constexpr std::size_t maxLines = 60;
    // Writes out pending lines first, otherwise the newest ones could be absent from the text
    // loaded below.
    Engine::App().The<Dodi::LogTransmitter>().Flush();
    log.Clear();
    log.AddRow({{"Close", [this] { log.Show(false); }}});
    const auto names = Dodi::LogTransmitter::GetAllLogNames();
    // Without any log the text stays empty, and front() isn't called on an empty list.
    const std::string text = names.empty() ? "" : Dodi::LogTransmitter::LoadLog(names.front());
    const auto lines = Base::Split(text, "\n");
    // Counts back from the last line: of 100 lines, the indices 99 down to 40 are shown. A log
    // with fewer than 60 lines is shown whole.
    for (std::size_t i = 0; i < std::min(maxLines, lines.size()); ++i)
        log.AddLine(std::string(lines[lines.size() - 1 - i]));
    // The log takes the place of the menu. The toggle in the constructor counts it as open too, so
    // the "Dev" button closes it as well.
    menu.Show(false);
    log.Show(true);
}
