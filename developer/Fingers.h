#pragma once

#include "engine/time/RoutineOf.h"
#include "match3/editor/bot/MoveChoice.h"

namespace Base {
class Random;
}

namespace Dodi {

class MainManager;

/// Returns true if a tutorial shows a hand.
bool IsHandShown();
/// Watches the hand of a tutorial and repeats what it does. Returns false if there is none.
Engine::RoutineOf<bool> FollowTutorialHand();

/// Plays the current level by touches until it ends. With `averageMoves` above 0, stops earlier: after about that many
/// moves, at random, or after one step of a tutorial.
Engine::Routine PlayLevel(MainManager& game, Base::Random& random, int averageMoves = 0,
                          Puzzle::Match3::BotHand hand = Puzzle::Match3::BotHand::Bot);

} // namespace Dodi
