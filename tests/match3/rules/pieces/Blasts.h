#pragma once

#include "match3/rules/blockers/Sculpture.h"
#include "match3/rules/elements/Health.h"
#include "tests/match3/rules/playing/Play.h"

#include <string>

namespace Play {

/// Player on a board full of blockers that show how often explosions have hit them, with special pieces among them.
class BlastPlayer : public Player {
public:
    explicit BlastPlayer(const std::string& rows, const std::shared_ptr<GameRules>& rules = MakeRules())
        : Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\n. = sculpture 3\nr = rocket across\n"
                               "R = rocket upright\nb = bomb\ns = seeker\nl = lightning\nf = firework\nboard\n" +
                               rows),
                 rules) {}

    /// Returns how often each cell has been hit, in rows from the top; ' ' for cells without a blocker.
    std::string Hits() {
        std::string hitCounts;
        for (int y = board.Height() - 1; y >= 0; --y) {
            for (int x = 0; x < board.Width(); ++x) {
                const auto* sculpture = At(x, y).GetFirstObject<ISculptureCellObject>();
                hitCounts +=
                    sculpture ? static_cast<char>('3' - sculpture->GetComponent<IHealthCellObjectComponent>()->Health())
                              : ' ';
            }
            hitCounts += '\n';
        }
        return hitCounts;
    }
    int CountHits() {
        int count = 0;
        for (const char hit : Hits()) count += hit > '0' ? hit - '0' : 0;
        return count;
    }

    /// Swipes, or taps if both cells are the same, and waits until the board is at rest.
    void Play(CellPosition from, CellPosition to) {
        from == to ? Tap(from) : Swipe(from, to);
        Settle();
    }
};

} // namespace Play
