#pragma once

namespace Puzzle::Match3 {
class LevelPlayer;
}

namespace Dodi {

class FeaturesManager;

/// Starts to download newer levels from the server, but only of the chains that this player can reach.
void LookForNewerLevels(Puzzle::Match3::LevelPlayer& levels, const FeaturesManager& features);

} // namespace Dodi
