#pragma once

#include "puzzle/geometry/Offsets2D.h"

#include <random>
#include <span>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

struct MatchHint;

/// Areas that special pieces hit, alone or two of them together.
enum class BoosterDamagePatternType { None, RocketV, RocketH, Bomb, Seeker, RocketCross, BombDouble, BombCross };

const Offsets2D& GetPattern(BoosterDamagePatternType type);
BoosterDamagePatternType GetSuperPattern(BoosterDamagePatternType a, BoosterDamagePatternType b);

/// Rates a move: by the special pieces that it uses or makes, and by how much of the goals they would hit.
int WeightOf(const Board& board, const MatchHint& move);

/// Returns one of the best moves, or null if there are none.
const MatchHint* ChooseMove(const Board& board, std::span<const MatchHint> moves, std::mt19937& random);

/// How well a player chooses moves. Beginner: at random. Casual: every other move at random. Bot: always one of the
/// best.
enum class BotHand { Beginner, Casual, Bot };

/// Chooses one move after the other like a player of the given kind.
class MoveChooser final {
public:
    explicit MoveChooser(BotHand hand = BotHand::Bot) : hand(hand) {}
    /// Returns null if there are no moves.
    const MatchHint* Choose(const Board& board, std::span<const MatchHint> moves, std::mt19937& random);

private:
    BotHand hand;
    bool wasCareless = false;
};

} // namespace Puzzle::Match3
