#pragma once

namespace Dodi {

class MainManager;

/// Feature that pays coins during a level, but shows them only at home.
class ILevelCoinsPayer {
public:
    /// Returns how many of the player's coins haven't been shown yet.
    virtual int UnseenCoins() const = 0;

protected:
    ~ILevelCoinsPayer() = default;
};

/// Returns how many coins the player has but hasn't seen arrive yet: the reward of the last level, what features have
/// paid there, and the prize for which the roulette in the bank still spins. Counters leave these coins out. Once the
/// player may look around at home, the coins of features count as seen.
int UnseenCoins(const MainManager& game);

} // namespace Dodi
