#pragma once

namespace Puzzle::Match3 {

struct Match3Host;

/// Changes which level of its chain the player has reached.
class CurrentLevelSetter {
public:
    explicit CurrentLevelSetter(const Match3Host& host);

    /// Nothing changes where there is no such level.
    void Apply(int levelNumber) const;
    /// Back to the first one.
    void Reset() const;

    int Present() const;

private:
    const Match3Host& host;
};

} // namespace Puzzle::Match3
