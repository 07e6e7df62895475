#pragma once

#include "engine/time/RoutineOf.h"
#include "match3/editor/bot/MoveChoice.h"

namespace Base {
class Random;
}

namespace Dodi {

class MainManager;

/// A hand shows the player what to do.
bool IsHandShown();
/// Watches it, and does that. False when there is none.
Engine::RoutineOf<bool> FollowTutorialHand();

/// Plays the level that is on the screen by touches, for as long as it goes on or, with patience, only a few moves.
Engine::Routine PlayLevel(MainManager& game, Base::Random& random, int patience = 0,
                          Puzzle::Match3::BotHand hand = Puzzle::Match3::BotHand::Bot);

} // namespace Dodi
