#pragma once

#include "puzzle/data/EntityTypeId.h"
#include "puzzle/geometry/CellPosition.h"

#include <cstdint>
#include <span>

namespace Puzzle {
class Cell;
}

namespace Puzzle::Match3 {

/// A move that the player could make now.
struct MatchHint {
    CellPosition From, To;                 // the same for a tap
    CellPosition PatternPosition;          // the corner of the match that it completes, or else `From`
    std::span<const CellOffset> Pattern{}; // the cells of that match; empty where the pieces themselves do something
    std::int32_t Priority = 0;             // the lowest is the best move
    const EntityTypeId* Bonus = nullptr;   // the special piece that the match makes
    bool IsSimpleSwap = false;             // the piece answers to the swipe alone
    const Cell* FromCell = nullptr;        // of a piece that fuses or answers to the swipe
};

enum class MatchHintHalt : std::int32_t {
    None = 0,
    Any = 1,      // the first will do
    Priority = 2, // no others when there is a match that makes a special piece
};

} // namespace Puzzle::Match3
