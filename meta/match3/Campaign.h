#pragma once

#include <array>
#include <functional>
#include <string>

namespace Puzzle {
class LevelRepository;
}

namespace Dodi {

class Match3Progress;

/// Which level has which number: in the campaign, and in the rounds that may follow it.
class Campaign {
public:
    Campaign(const Match3Progress& progress, const Puzzle::LevelRepository& levels)
        : progress(progress), levels(levels) {}

    /// Of the active branch; empty where the levels end.
    std::string LevelUid(int number) const;
    /// That he plays next, or now.
    std::string CurrentLevelUid() const;
    /// The number of the last one that he can get to, without rounds.
    int LastLevel() const;

    /// Is played when it is the turn of this number, whatever the branch has there.
    struct {
        int number = 0;
        std::string uid;
    } Chosen;
    /// A branch without an end: it takes its levels from a chain, in an order of its own.
    struct {
        std::string branch, chain;
        std::function<int(int round, int levelsCount)> chooseLevel; // from 1 on
        bool givesStars = true;
    } Rounds;

private:
    std::string LevelOf(const std::string& chain, int place) const;

    const Match3Progress& progress;
    const Puzzle::LevelRepository& levels;
};

/// Where its levels come from: the player's own chain and, where that is too short, everybody's.
std::array<std::string, 2> CampaignChains();

/// "Level 7"; in the contest after the last one "Round 7".
std::string LevelName(int number, bool isRound = false);

} // namespace Dodi
