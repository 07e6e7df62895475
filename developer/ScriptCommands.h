#pragma once

#include "engine/time/Routine.h"

namespace Engine {
class Hand;
}

namespace Dodi {

class MainManager;

/// Adds commands for the whole game to the scripts that the hand can follow: "level 20" sets the player's level, "coins
/// 900" and "stars 3" add currency, "play" plays the current level to its end, "follow" does what the hand of a
/// tutorial shows, "tab SettingsScreen" and "window LivesWindow" open them, "furnish 5" completes quests, whose results
/// are visible after "home", "days 2" moves the clock, "home" returns home, "language Russian" switches the language or
/// reloads its texts, and "notch" gives the screen a notch.
void AddScriptCommands(Engine::Hand& hand, MainManager& game);

/// Leaves a level, a craft or the merge board as the player would. If the player is at home, the home screen is created
/// anew. While the game is loading, waits for its end.
Engine::Routine GoHome(MainManager& game);

} // namespace Dodi
