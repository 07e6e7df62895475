#pragma once

#include "base/OrderedMap.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/data/EntityTypeId.h"
#include "puzzle/geometry/CellPosition.h"

#include <span>
#include <vector>

namespace Puzzle {
class Board;
class ICellObject;
} // namespace Puzzle

namespace Puzzle::Match3 {

struct BitPattern;
class MatchBoardComponent;
struct MatchHintInfo;

/// Two pieces that are to change places; the first may get another colour on the way.
struct ShuffleObjectData {
    CellPosition From, To;
    ICellObject *CellObjectFrom, *CellObjectTo; // null: only the first piece moves
    Color ColorTo;
};

/// What reshuffles are made of.
namespace ReshuffleUtils {

using Positions = std::vector<CellPosition>;
using Pieces = Base::OrderedMap<CellPosition, ICellObject*>;

/// The pieces that may be moved, row by row: those with a colour and special ones.
Pieces GetSuitableObjects(Board& board, std::span<const EntityTypeId> bonusTypes);

struct ColoredCells {
    std::vector<Color> Colors; // as they first appear
    Positions Cells;
};
ColoredCells FindColorCells(const Pieces& pieces);

struct PlacedPattern {
    Positions Cells; // empty: there is no place
    Match3::Color Color;
};

/// Finds a random place among the cells, and a colour, for the first of the shapes that fits anywhere. With the colour
/// in its cells the player has a move, and no match comes about by itself unless that does not matter.
PlacedPattern InsertPattern(const Positions& cells, std::vector<Color> colors,
                            std::span<const MatchHintInfo* const> patterns, Board& board,
                            const MatchBoardComponent& match, bool withoutSafeColorsCheck);

/// The same for any shape. Its corner must lie on a piece that can be swapped.
Positions InsertPattern(const Positions& allAvailableCells, const BitPattern& pattern, Board& board);

struct ShuffleSource {
    CellPosition Cell = CellPosition::Invalid;
    bool ColorChange = false; // it has to get the colour first
};

/// Where to take a piece of that colour from, to complete a pattern.
ShuffleSource GetObjectToShuffleFrom(const Positions& patternCells, const Pieces& pieces, Color targetColor);

} // namespace ReshuffleUtils

} // namespace Puzzle::Match3
