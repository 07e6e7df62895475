#pragma once

#include "match3/session/Match3Events.h"

namespace Puzzle::Match3 {
class LevelPlayer;
}

namespace Dodi {

class Analytics;
class Currencies;
class Match3Progress;

/// Tells analysts how each try at a level begins, goes and ends.
class LevelAnalytics final {
public:
    LevelAnalytics(const Analytics& analytics, const Match3Progress& progress, const Currencies& currencies,
                   const Puzzle::Match3::LevelPlayer& levels)
        : analytics(analytics), progress(progress), currencies(currencies), levels(levels) {}

    /// Once the features know of it. The boosters are those that the player has taken along.
    void LevelStarted(const Puzzle::Match3::StartLevelValues& values,
                      const std::map<Puzzle::Match3::StartBoosterType, int>& boosters);
    void BoosterUsed(Puzzle::Match3::InGameBoosterType type) { ++boostersUsed[type]; }
    void GoalsProgressed(const Puzzle::Match3::GoalProgressValues& goals) const;

    /// That levels know nothing of.
    struct Gain {
        int coins = 0, eventPoints = 0, factor = 1;
        int bonusesOffered = 0, bonusesBought = 0; // moves with more on top
    };
    void LevelFinished(const Puzzle::Match3::FinishLevelValues& values, const Gain& gain);

private:
    const Analytics& analytics;
    const Match3Progress& progress;
    const Currencies& currencies;
    const Puzzle::Match3::LevelPlayer& levels;

    // When it began: a victory changes them before the end is told.
    int levelNumber = 0, mainLevel = 0, attempt = 0, stars = 0;
    std::string levelsVersion;
    std::map<Puzzle::Match3::InGameBoosterType, int> boostersUsed;
};

} // namespace Dodi
