/*
 * Lets a script steer the running game through commands that it registers on a Hand. Simple
 * changes go through Add and AddWithNumber, which act at once; commands that must wait for the
 * game have coroutines of their own. A command answers with an empty string, or with a sentence
 * that says why it could not do its work. The commands keep a reference to the game manager, which
 * must outlive them.
 */
#include "developer/ScriptCommands.h"

#include "app/economy/Currencies.h"
#include "base/Random.h"
#include "base/Text.h"
#include "developer/Fingers.h"
#include "engine/app/Application.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/time/WaitUntil.h"
#include "engine/window/Screen.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "minigames/framework/Minigame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <cstdlib>

namespace Dodi {

using Engine::App;
using Engine::Hand;

/// Adds a command with one argument that acts at once.
template <class Action>
static void Add(Hand& hand, const char* command, Action action) {
    hand.Add(command, 1, [action](Hand::Arguments arguments) -> Engine::RoutineOf<std::string> {
        action(arguments[0]);
        // Gives the game a frame with the change before the command answers.
        co_await Engine::NextFrame();
        co_return "";
    });
}
template <class Action>
static void AddWithNumber(Hand& hand, const char* command, Action action) {
    // atoi() returns 0 for text that doesn't begin with a number, so "coins x" adds 0.
    Add(hand, command, [action](const std::string& number) { action(std::atoi(number.c_str())); });
}

/// True if the game has loaded and isn't between two states.
static bool CanSwitchState(const GameStateManager& states) {
    // Relies on the order of GameState: the states of a loaded game must come after Initializing.
    return states.State() > GameState::Initializing && !states.IsStateSwitching();
}

Engine::Routine GoHome(MainManager& game) {
    co_await Engine::Until([&game] { return CanSwitchState(game.states); });
    if (auto* level = game.levels.CurrentGame()) {
        level->Quit();
    } else if (auto* craft = App().scenes.Find<QuonMinigames::Minigame>()) {
        craft->Close();
    } else {
        game.states.SwitchToState(GameState::Design);
    }
    // A player who starts at home has the state Design already, so the end of the switch is
    // checked as well.
    const auto isHome = [&game] { return game.states.State() == GameState::Design && !game.states.IsStateSwitching(); };
    constexpr double Timeout = 10'000; // milliseconds
    // A wait that fails after 10 seconds leads to a call of Hide() and a new wait, without a limit
    // to the rounds: if home appears after 25 seconds, Hide() has been called twice.
    while (!co_await Engine::WaitUntil(isHome, 0, Timeout))
        game.ui.Windows->Hide(); // a window may wait for a touch, as after a won level
    // windows that were open before the home screen appeared
    for (auto* layer : {&game.ui.Windows, &game.ui.Popups, &game.ui.Tutorials}) (*layer)->Hide();
}

void AddScriptCommands(Hand& hand, MainManager& game) {
    AddWithNumber(hand, "level", [&game](int number) {
        game.progress.SetLevelNumber(number);
        if (game.CurrentHome) game.CurrentHome->Enter(GameState::Initializing); // shows the events of that level
    });
    AddWithNumber(hand, "coins", [&game](int count) { game.currencies.AddHardCurrency(count, {}, "developer"); });
    AddWithNumber(hand, "stars", [&game](int count) { game.currencies.AddSoftCurrency(count); });
    AddWithNumber(hand, "days", [](int count) {
        // Counts from the clock's present time, so "days 2" and then "days 3" move it by five days
        // in all.
        App().clock.SetUtcTicks((App().clock.UtcNow() + Base::TimeSpan::FromDays(count)).Ticks());
    });
    AddWithNumber(hand, "furnish", [&game](int tasks) {
        // Reads the current quests anew in each round, as completing one may change them, and
        // stops early when none is left.
        for (; tasks > 0 && !game.meta.Quests().Current().empty(); --tasks)
            game.meta.CompleteQuest(*game.meta.Quests().Current().front());
    });
    Add(hand, "tab", [&game](const std::string& name) { game.ui.Tabs->ShowTab(name); });
    Add(hand, "window", [&game](const std::string& name) { game.ui.Windows->Show(name); });
    Add(hand, "language", [](const std::string& name) { App().languages.Switch(name, true); });
    hand.Add("notch", 0, [](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        constexpr float Top = 132, Bottom = 102, Height = 2436; // in pixels, of a phone that has one
        const auto size = App().screen.Size();
        const float scale = size.y / Height;
        // On a screen 1218 pixels high the scale is 0.5, so the area starts at 51 and is 1218 -
        // 117 = 1101 high.
        App().screen.SetSafeArea({0, Bottom * scale, size.x, size.y - (Top + Bottom) * scale});
        co_return "";
    });
    hand.Add("home", 0, [&game](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        constexpr double Timeout = 60'000; // milliseconds
        const auto canSwitchState = [&game] { return CanSwitchState(game.states); };
        // GoHome() waits for the loading without a limit, so this wait comes first and lets the
        // script hear of a game that doesn't start within a minute.
        if (!co_await Engine::WaitUntil(canSwitchState, 0, Timeout)) co_return "The game has not started yet";
        co_await GoHome(game);
        co_return "";
    });
    hand.Add("follow", 0, [](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        const bool isShown = (co_await FollowTutorialHand()).value_or(false);
        co_return isShown ? "" : "No tutorial hand can be followed; where an arrow points at a button, press that";
    });
    hand.Add("play", 0, [&game](Hand::Arguments) -> Engine::RoutineOf<std::string> {
        if (!game.levels.CurrentGame()) co_return "There is no level to play";
        co_await PlayLevel(game, App().random);
        co_return "";
    });
}

} // namespace Dodi
