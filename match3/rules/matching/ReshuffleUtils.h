#pragma once

#include "base/OrderedMap.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/data/EntityTypeId.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/Time.h"

#include <optional>
#include <span>
#include <vector>

namespace Puzzle {
class Board;
class Game;
class ICellObject;
class StateDigest;
} // namespace Puzzle

namespace Puzzle::Match3 {

struct BitPattern;
class MatchBoardComponent;
struct MatchHintInfo;

/// A piece that is to move, and may get another colour on the way.
struct ShuffleObjectData {
    CellPosition From, To;
    ICellObject* CellObjectFrom;
    ICellObject* CellObjectTo; // comes in its place; null: what lies there by then does
    Color ColorTo;
};

/// What reshuffles are made of.
namespace ReshuffleUtils {

using Positions = std::vector<CellPosition>;
using Pieces = Base::OrderedMap<CellPosition, ICellObject*>;

/// The pieces that may be moved, row by row: those with a colour and special ones, but no chips of ignored colours.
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

/// What becomes of a piece that makes room for another one.
enum class Replaced {
    Exchanged, // takes the place of that
    Left,      // stays among the pieces, for somebody else to move on
};

/// Plans how all cells of a placed pattern get its colour, and takes the pieces that this needs out of the map.
void CompletePattern(const PlacedPattern& pattern, Pieces& pieces, std::vector<ShuffleObjectData>& plan,
                     Replaced replaced = Replaced::Exchanged);

/// Plans to exchange the pieces of random cells. With an odd number one stays.
void ExchangeInPairs(Game& game, const Pieces& pieces, std::vector<ShuffleObjectData>& plan);

} // namespace ReshuffleUtils

/// Pieces that change places. The plan is known from the start, so that views can let them slide; they take their new
/// colours half-way, and their new places in the end.
class PieceShuffle {
public:
    using Plan = std::vector<ShuffleObjectData>;

    void Begin(Plan newPlan, Time now, DeltaTime newDuration);
    bool IsRunning() const { return startedAt.has_value(); }

    /// True when they have just changed places: now there may be matches.
    bool Tick(Time now);

    void AddState(StateDigest& digest) const;

private:
    Plan plan;
    std::optional<Time> startedAt;
    DeltaTime duration;
    bool isRecolored = false;
};

} // namespace Puzzle::Match3
