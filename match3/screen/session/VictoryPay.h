#pragma once

#include "match3/rules/generators/Bank.h"
#include "puzzle/board/Board.h"

#include <algorithm>

namespace Puzzle::Match3 {

/// Coins that a victory brings on top of the level's own reward: from banks on the board, and from the celebration.
class VictoryPay {
public:
    /// Must be called before the level is played: banks can be robbed later.
    void CountBanks(const Board& board) {
        for (const Cell& cell : board.AllCells())
            if (const auto* bank = cell.GetFirstObject<IBankCellObject>()) bankCoins += bank->RewardCoin();
    }
    int BankCoins() const { return bankCoins; }
    /// Returns the coins that are paid before the celebration, and remembers the expected bonus.
    int PredictCoins(int bonus) {
        expectedBonus = bonus;
        return bankCoins + bonus;
    }
    /// Returns the coins to be paid in the end. A player who leaves the level during the celebration keeps at least the
    /// expected bonus.
    int FinalCoins(int bonus, bool hasCelebrated) const {
        return bankCoins + (hasCelebrated ? bonus : std::max(bonus, expectedBonus));
    }

private:
    int bankCoins = 0, expectedBonus = 0;
};

} // namespace Puzzle::Match3
