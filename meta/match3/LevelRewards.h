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
    std::vector<std::int32_t> difficultyFactor; // for what events collect
    std::int32_t firstLevelWithCoins = 6;       // is next when coins are paid: the level before it brings some already

    void Describe(Base::Fields& f) override;
};

/// What levels bring when they are won, by their difficulty.
class LevelRewards final {
public:
    LevelRewards(const Match3MetaConfig& config, const Match3Progress& progress, const Campaign& campaign,
                 const MultiplierManager& multiplier)
        : config(config), progress(progress), campaign(campaign), multiplier(multiplier) {}

    /// As far as the player is now: a victory counts before it is paid.
    Puzzle::Match3::LevelCompletionReward Of(int difficulty, Puzzle::Match3::LevelType type) const;
    /// What is told of it before. Only hard levels have that, and all while it is doubled.
    LabelX2Control::Values Special(int difficulty, Puzzle::Match3::LevelType type) const;
    /// So many times does count what events get from such a level now.
    int PointsFactor(int difficulty) const;

private:
    const Match3MetaConfig& config;
    const Match3Progress& progress;
    const Campaign& campaign;
    const MultiplierManager& multiplier;
};

} // namespace Dodi
