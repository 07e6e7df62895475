#pragma once

namespace Dodi {

class MainManager;

/// Pays something in a level that the player sees at home.
class IPayerInLevels {
public:
    /// So many of his coins, until he has seen them.
    virtual int CoinsToCome() const = 0;

protected:
    ~IPayerInLevels() = default;
};

/// What the last level has brought, and what features have paid there. The player has these coins already, and counters
/// leave them out until they come before his eyes, or until nothing more is shown and he looks around at home.
int CoinsToCome(const MainManager& game);

} // namespace Dodi
