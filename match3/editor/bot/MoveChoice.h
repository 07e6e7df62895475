#pragma once

#include "puzzle/geometry/Offsets2D.h"

#include <random>
#include <span>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

struct MatchHint;

/// What special pieces hit, alone and two of them together.
enum class BoosterDamagePatternType { None, RocketV, RocketH, Bomb, Seeker, RocketCross, BombDouble, BombCross };

const Offsets2D& GetPattern(BoosterDamagePatternType type);
BoosterDamagePatternType GetSuperPattern(BoosterDamagePatternType a, BoosterDamagePatternType b);

/// How good a move is: by the special pieces that it uses or makes, and by how much of the goals those would hit.
int WeightOf(const Board& board, const MatchHint& move);

/// One of the best moves, or null when there is none.
const MatchHint* ChooseMove(const Board& board, std::span<const MatchHint> moves, std::mt19937& random);

/// How well somebody plays. A beginner makes any move that he sees, a casual player every second one as the bot does.
enum class BotHand { Beginner, Casual, Bot };

/// Chooses one move after the other as such a hand does.
class MoveChooser final {
public:
    explicit MoveChooser(BotHand hand = BotHand::Bot) : hand(hand) {}
    /// Null when there is none.
    const MatchHint* Choose(const Board& board, std::span<const MatchHint> moves, std::mt19937& random);

private:
    BotHand hand;
    bool wasCareless = false;
};

} // namespace Puzzle::Match3
