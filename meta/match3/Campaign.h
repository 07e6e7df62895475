#pragma once

#include <array>
#include <string>

namespace Puzzle {
class LevelRepository;
}

namespace Dodi {

/// Where the levels of the campaign come from: the player's own chain and, where that is too short, everybody's.
std::array<std::string, 2> CampaignChains();

/// "Level 7"; in the contest after the last one "Round 7".
std::string LevelName(int number, bool isRound = false);

/// The number of the last level that he can get to.
int LastLevelOfCampaign(const Puzzle::LevelRepository& levels);

} // namespace Dodi
