#pragma once

#include "app/features/Hooks.h"

namespace Dodi {

class MainManager;
class MetaScreen;

/// On to the next level, from home or from the merge board: the window before it, or what keeps the player from it.
/// `turn` learns whether he has closed that, and what was to follow may come, or a level begins. Does nothing for who
/// is on his way already.
void StartLevel(MainManager& game, Engine::Completion<Shown> turn = {});

/// At once: he has seen all that comes before it.
void PlayNextLevel(MainManager& game);

/// The player wants to play, from a window of a feature: that goes, and the way to the level is a part of its turn.
void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn);

/// Something can't be done without a network: the windows go, and home says so.
void ShowNoInternetText(MainManager& game);

/// Whether events count double in the next level, and what else it has: on the button that leads there, and in the
/// window before it.
void ShowLevelLabels(MainManager& game, const MetaScreen& screen);

} // namespace Dodi
