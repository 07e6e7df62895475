#pragma once

namespace Puzzle::Match3 {
class LevelPlayer;
}

namespace Dodi {

class FeaturesManager;

/// Lets newer levels come from the server, of the chains that this player can get to.
void LookForLevels(Puzzle::Match3::LevelPlayer& levels, const FeaturesManager& features);

} // namespace Dodi
