#pragma once

namespace Puzzle::Match3 {

struct Match3Host;

/// Changes which level of its chain is the player's current one.
class CurrentLevelSetter {
public:
    explicit CurrentLevelSetter(const Match3Host& host);

    /// Does nothing if the chain has no level of that number.
    void Apply(int levelNumber) const;
    /// Goes back to the first level.
    void Reset() const;

    /// Returns the number of the current level.
    int CurrentNumber() const;

private:
    const Match3Host& host;
};

} // namespace Puzzle::Match3
