#pragma once

#include "base/Signal.h"

namespace Puzzle::Match3 {
class IFeedback;
}

namespace MergeGame {

class MergeController;

/// Plays sounds and vibrations for a running merge game, as long as the returned connections exist. The sounds of all
/// moments are configured in the table of MainConfig::Sounds.
Base::Connections PlaySounds(const MergeController& game, Puzzle::Match3::IFeedback& feedback);

} // namespace MergeGame
