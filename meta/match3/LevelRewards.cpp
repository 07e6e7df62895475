/*
 * Calculates what a won level pays and what its label announces, from lists in the config, the
 * player's progress, the campaign and the multiplier. LabelValues() builds on the other two
 * methods, so the label shows the same coins and factor as they return. Nothing is stored: the
 * results follow the level number and the multiplier at the time of the call.
 */
#include "meta/match3/LevelRewards.h"

#include "app/economy/MultiplierManager.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {

using Puzzle::Match3::DifficultyType;
using Puzzle::Match3::LevelType;

static int ValueOr(const std::vector<std::int32_t>& values, int index, int fallback) {
    // The cast turns a negative index into a huge one, so a single comparison covers both ends.
    // For {10, 20}, index 1 gives 20, while 2 and -1 give the fallback.
    const auto position = static_cast<std::size_t>(index);
    return position < values.size() ? values[position] : fallback;
}

void Match3MetaConfig::Describe(Base::Fields& f) { FIELDS(f, coinRewards, difficultyFactor, firstLevelWithCoins); }

/// In bonus and bank levels the player collects the coins on the board, so these pay none.
Puzzle::Match3::LevelCompletionReward LevelRewards::Of(int difficulty, LevelType type) const {
    const bool hasCoins = type != LevelType::Bonus && type != LevelType::Bank &&
                          progress.GetMainBranchLevelNumber() >= config.firstLevelWithCoins;
    return {hasCoins ? ValueOr(config.coinRewards, difficulty, 0) : 0, campaign.Rounds.givesStars ? 1 : 0};
}

LabelX2Control::Values LevelRewards::LabelValues(int difficulty, LevelType type) const {
    const bool isDouble = multiplier.IsMultiplierActive();
    const auto difficultyType = static_cast<DifficultyType>(difficulty);
    if (!isDouble && difficultyType != DifficultyType::Hard && difficultyType != DifficultyType::SuperHard) return {};
    const std::string timeLeft = GetTimeString(multiplier.TimeLeft());
    return {.difficulty = difficulty,
            .coins = Of(difficulty, type).Money,
            .factor = PointsFactor(difficulty),
            .timeLeft = timeLeft,
            .isForLevel = isDouble && multiplier.TimeLeft() <= Base::TimeSpan(),
            .collected = multiplier.GetTooltipContext().icons};
}

int LevelRewards::PointsFactor(int difficulty) const {
    // A difficulty without an entry counts as 1, which leaves the multiplier unchanged. An entry
    // of 3 and a multiplier of 2 give 6.
    return ValueOr(config.difficultyFactor, difficulty, 1) * multiplier.MultiplierFactor();
}

} // namespace Dodi
