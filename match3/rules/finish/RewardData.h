#pragma once

#include <cstdint>

namespace Puzzle::Match3 {

/// Reward for a won level: fixed amounts, and the bonus that special pieces, or a bonus level, have earned.
struct RewardData {
    std::int32_t LevelMoney = 0, BonusMoney = 0, LevelEnergy = 0;

    std::int32_t TotalMoney() const { return LevelMoney + BonusMoney; }
};

} // namespace Puzzle::Match3
