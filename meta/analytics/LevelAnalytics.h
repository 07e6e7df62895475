#pragma once

#include "match3/session/Match3Events.h"

namespace Puzzle::Match3 {
class LevelPlayer;
}

namespace Dodi {

class Analytics;
class Currencies;
class Match3Progress;

/// Sends analytics events about each attempt at a level.
class LevelAnalytics final {
public:
    LevelAnalytics(const Analytics& analytics, const Match3Progress& progress, const Currencies& currencies,
                   const Puzzle::Match3::LevelPlayer& levels)
        : analytics(analytics), progress(progress), currencies(currencies), levels(levels) {}

    /// Must be called after the features know of the level. `boosters` are those that the player has chosen.
    void LevelStarted(const Puzzle::Match3::StartLevelValues& values,
                      const std::map<Puzzle::Match3::StartBoosterType, int>& boosters);
    void BoosterUsed(Puzzle::Match3::InGameBoosterType type) { ++boostersUsed[type]; }
    void GoalsProgressed(const Puzzle::Match3::GoalProgressValues& goals) const;

    /// Results that the level itself doesn't know.
    struct Gain {
        int coins = 0, eventPoints = 0, factor = 1;
        int bonusesOffered = 0, bonusesBought = 0; // offers and purchases with bonus moves
    };
    void LevelFinished(const Puzzle::Match3::FinishLevelValues& values, const Gain& gain);

private:
    const Analytics& analytics;
    const Match3Progress& progress;
    const Currencies& currencies;
    const Puzzle::Match3::LevelPlayer& levels;

    // Values at the start of the level. A victory changes them before LevelFinished() is called.
    int levelNumber = 0, mainLevel = 0, attempt = 0, stars = 0;
    std::string levelsVersion;
    std::map<Puzzle::Match3::InGameBoosterType, int> boostersUsed;
};

} // namespace Dodi
