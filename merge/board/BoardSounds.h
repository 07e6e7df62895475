#pragma once

#include "base/Signal.h"

namespace Puzzle::Match3 {
class IFeedback;
}

namespace MergeGame {

class MergeController;

/// Lets the player hear and feel what happens in a merge game that has been started, for as long as the answer lasts.
/// The table of the designer says what goes with each moment.
Base::Connections PlaySounds(const MergeController& game, Puzzle::Match3::IFeedback& feedback);

} // namespace MergeGame
