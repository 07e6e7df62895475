#pragma once

#include <cstdint>

namespace Puzzle::Match3 {

/// What the player gets at the end of a level.
struct RewardData {
    std::int32_t LevelMoney = 0, BonusMoney = 0, LevelEnergy = 0;

    std::int32_t TotalMoney() const { return LevelMoney + BonusMoney; }
};

} // namespace Puzzle::Match3
