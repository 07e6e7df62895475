#pragma once

#include <array>
#include <functional>
#include <string>

namespace Puzzle {
class LevelRepository;
}

namespace Dodi {

class Match3Progress;

/// Finds the level for each number, in the campaign and in the endless rounds that may follow it. Levels are stored in
/// chains. A branch has a level number of its own (see Match3Progress); its levels come from the chain with its name,
/// or else from those of the campaign.
class Campaign {
public:
    Campaign(const Match3Progress& progress, const Puzzle::LevelRepository& levels)
        : progress(progress), levels(levels) {}

    /// Returns the uid of a level of the active branch; empty after the last one.
    std::string LevelUid(int number) const;
    /// Returns the uid of the level that is played now or next.
    std::string CurrentLevelUid() const;
    /// Returns the number of the last level of the campaign, without rounds.
    int LastLevel() const;

    /// Level that is played in place of the one that the branch has at this number. Empty `uid` = none.
    struct {
        int number = 0;
        std::string uid;
    } ChosenLevel;
    /// Branch for the endless rounds of a contest, which sets all this. `chooseLevel` takes the levels from `chain` in
    /// an order of its own.
    struct {
        std::string branch, chain;
        std::function<int(int round, int levelsCount)> chooseLevel; // position in the chain; both count from 1
        bool givesStars = true;
    } Rounds;

private:
    std::string UidAt(const std::string& chain, int position) const;

    const Match3Progress& progress;
    const Puzzle::LevelRepository& levels;
};

/// Returns the chains of the campaign: the player's own, and the default one, which continues where the first one ends.
std::array<std::string, 2> CampaignChains();

/// Returns "Level 7" in the player's language, or "Round 7" for the contest after the last level.
std::string LevelName(int number, bool isRound = false);

} // namespace Dodi
