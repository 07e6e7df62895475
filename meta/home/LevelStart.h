#pragma once

#include "app/features/Hooks.h"

namespace Dodi {

class MainManager;
class MetaScreen;

/// Opens the window before the next level, or whatever must be shown instead of it. `done` gets Shown::Something when
/// the player has closed the window, and Shown::EndsTheChain when a level begins or the game is leaving home already.
/// Features pass the callback that ends their turn, if they are showing their windows one after the other.
void StartLevel(MainManager& game, Engine::Completion<Shown> done = {});

/// Starts the next level without the window before it.
void PlayNextLevel(MainManager& game);

/// Closes all windows and calls StartLevel(), for a feature from whose window the player wants to play. `done` is as in
/// StartLevel(), and empty afterwards.
void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& done);

/// Closes all windows and tells the player that there is no internet connection.
void ShowNoInternetText(MainManager& game);

/// Updates the labels of the next level, such as doubled points, on the level button and in the window before the
/// level.
void ShowLevelLabels(MainManager& game, const MetaScreen& screen);

} // namespace Dodi
