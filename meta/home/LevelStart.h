#pragma once

#include "app/features/Hooks.h"

namespace Dodi {

class MainManager;
class MetaScreen;

/// Opens the window before the next level, or whatever must be shown instead of it. `turn` is the callback with which a
/// feature ends its turn, if features are showing their windows one after the other. It gets Shown::Something when the
/// player has closed the window, and Shown::EndsTheChain when a level begins or the game is leaving home already.
void StartLevel(MainManager& game, Engine::Completion<Shown> turn = {});

/// Starts the next level without the window before it.
void PlayNextLevel(MainManager& game);

/// Closes all windows and calls StartLevel(), for a feature from whose window the player wants to play. `turn` is as in
/// StartLevel(), and empty afterwards.
void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn);

/// Closes all windows and tells the player that there is no internet connection.
void ShowNoInternetText(MainManager& game);

/// Updates the labels of the next level, such as doubled points, on the level button and in the window before the
/// level.
void ShowLevelLabels(MainManager& game, const MetaScreen& screen);

} // namespace Dodi
