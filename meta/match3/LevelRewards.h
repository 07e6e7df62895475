#pragma once

#include "engine/content/Config.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/objectives/LevelType.h"
#include "meta/screens/LabelX2Control.h"

#include <vector>

namespace Dodi {

class Campaign;
class Match3Progress;
class MultiplierManager;

class Match3MetaConfig final : public Engine::Config {
public:
    std::vector<std::int32_t> coinRewards;      // by difficulty
    std::vector<std::int32_t> difficultyFactor; // by difficulty; multiplies the points for events
    std::int32_t firstLevelWithCoins = 6;

    void Describe(Base::Fields& f) override;
};

/// Rewards for winning a level, by its difficulty.
class LevelRewards final {
public:
    LevelRewards(const Match3MetaConfig& config, const Match3Progress& progress, const Campaign& campaign,
                 const MultiplierManager& multiplier)
        : config(config), progress(progress), campaign(campaign), multiplier(multiplier) {}

    /// Returns the reward for a victory. Whether there are coins depends on the player's current level number, which a
    /// victory raises before its reward is calculated.
    Puzzle::Match3::LevelCompletionReward Of(int difficulty, Puzzle::Match3::LevelType type) const;
    /// Returns the values for the label that announces a special reward. They are empty unless the level is hard or
    /// points are doubled.
    LabelX2Control::Values LabelValues(int difficulty, Puzzle::Match3::LevelType type) const;
    /// Returns by how much events multiply their points for such a level at the moment.
    int PointsFactor(int difficulty) const;

private:
    const Match3MetaConfig& config;
    const Match3Progress& progress;
    const Campaign& campaign;
    const MultiplierManager& multiplier;
};

} // namespace Dodi
