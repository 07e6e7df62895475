#pragma once

#include "puzzle/data/EntityTypeId.h"
#include "puzzle/geometry/CellPosition.h"

#include <cstdint>
#include <span>

namespace Puzzle {
class Cell;
}

namespace Puzzle::Match3 {

/// Move that the player can make now: a swap of two neighbours, or a tap. Must not outlive the rules.
struct MatchHint {
    CellPosition From, To;                 // equal for a tap
    CellPosition PatternPosition;          // lower left corner of the match; `From` if the move makes none
    std::span<const CellOffset> Pattern{}; // cells of the match, relative to its corner; empty if the move makes none
    std::int32_t Priority = 0;             // the lowest number is the best move
    const EntityTypeId* Bonus = nullptr;   // type of the special piece that the match makes, or null
    bool IsSimpleSwap = false;             // the piece reacts to the swipe itself, without match or fusion
    const Cell* FromCell = nullptr;        // only set by GetMoveHints(), for fusions and simple swaps
};

/// When GetMoveHints() stops searching for further moves.
enum class MatchHintHalt : std::int32_t {
    None = 0,
    Any = 1,      // after the first move
    Priority = 2, // after all matches, if one of them makes a special piece
};

} // namespace Puzzle::Match3
