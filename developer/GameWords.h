#pragma once

#include "engine/time/Routine.h"

namespace Engine {
class Hand;
}

namespace Dodi {

class MainManager;

/// What the hand can do in the whole game besides: "level 20" lets the player be there, "coins 900" and "stars 3" give
/// him these, "play" wins or loses the level on the screen, "follow" does what the hand of a tutorial shows,
/// "tab SettingsScreen" and "window LivesWindow" show them, "furnish 5" does so many tasks, "days 2" passes them,
/// "home" leads there, where all that was done stands then, "language Russian" reads its texts, also again, "notch"
/// lets the screen have one.
void AddGameWords(Engine::Hand& hand, MainManager& game);

/// From a level, a craft or the merge board, as a player who leaves it. At home he comes home once more.
Engine::Routine GoHome(MainManager& game);

} // namespace Dodi
