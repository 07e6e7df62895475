#pragma once

#include "match3/rules/generators/Bank.h"
#include "puzzle/board/Board.h"

#include <algorithm>

namespace Puzzle::Match3 {

/// The coins that a victory brings besides what the level itself is worth: those of its banks, and of the celebration.
class VictoryPay {
public:
    /// At the beginning: they may be robbed.
    void CountBanks(const Board& board) {
        for (const Cell& cell : board.AllCells())
            if (const auto* bank = cell.GetFirstObject<IBankCellObject>()) banks += bank->RewardCoin();
    }
    int OfBanks() const { return banks; }
    /// The player is paid them before the board celebrates.
    int Expected(int bonus) {
        expectedBonus = bonus;
        return banks + bonus;
    }
    /// Who cuts the celebration short keeps what he has been paid.
    int Final(int bonus, bool hasCelebrated) const {
        return banks + (hasCelebrated ? bonus : std::max(bonus, expectedBonus));
    }

private:
    int banks = 0, expectedBonus = 0;
};

} // namespace Puzzle::Match3
