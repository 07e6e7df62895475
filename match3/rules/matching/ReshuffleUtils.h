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

/// Planned move of one piece, which may get another colour on the way.
struct ShuffleObjectData {
    CellPosition From, To;
    ICellObject* CellObjectFrom;
    ICellObject* CellObjectTo = nullptr; // piece that moves to `From`; null: whatever lies at `To` by then
    Color ColorTo = {};                  // colourless: the piece keeps its colour
};

// Steps of a reshuffle, which the player's shuffle tool (JesterCap) uses, too.
namespace ReshuffleUtils {

using Positions = std::vector<CellPosition>;
using Pieces = Base::OrderedMap<CellPosition, ICellObject*>;

/// Returns the pieces that may be moved, row by row: coloured ones and those of `bonusTypes`. Leaves out cells that are
/// marked `NoReshuffle`, and chips of the colours in IShuffleIgnoreBoardComponent.
Pieces GetSuitableObjects(Board& board, std::span<const EntityTypeId> bonusTypes);

struct ColoredCells {
    std::vector<Color> Colors; // in the order in which they first appear
    Positions Cells;
};
ColoredCells FindColorCells(const Pieces& pieces);

struct PlacedPattern {
    Positions Cells; // empty if no place was found
    Match3::Color Color;
};

/// Takes the first of `patterns` that fits into `cells`, and chooses a random place for it and one of `colors`. Colours
/// that would complete a match at once are excluded, unless `withoutSafeColorsCheck` is set.
PlacedPattern InsertPattern(const Positions& cells, std::vector<Color> colors,
                            std::span<const MatchHintInfo* const> patterns, Board& board,
                            const MatchBoardComponent& match, bool withoutSafeColorsCheck);

/// Chooses a random place for one shape and returns its cells, or none if it doesn't fit. The corner of the shape must
/// lie on a piece that can be swapped.
Positions InsertPattern(const Positions& allAvailableCells, const BitPattern& pattern, Board& board);

struct ShuffleSource {
    CellPosition Cell = CellPosition::Invalid;
    bool ColorChange = false; // the piece has another colour and must be recoloured
};

/// Returns where to take a piece for a pattern from: a piece of `targetColor`, or else any coloured piece outside
/// `patternCells`. `Cell` is `Invalid` if there is none.
ShuffleSource GetObjectToShuffleFrom(const Positions& patternCells, const Pieces& pieces, Color targetColor);

/// What happens to a piece whose cell is taken by another one.
enum class Replaced {
    Exchanged, // moves to the cell of the other piece
    Left,      // stays in `pieces`; the caller has to plan its move
};

/// Adds moves to `plan` that give all cells of the pattern its colour, and removes the pieces involved from `pieces`.
void CompletePattern(const PlacedPattern& pattern, Pieces& pieces, std::vector<ShuffleObjectData>& plan,
                     Replaced replaced = Replaced::Exchanged);

/// Adds moves to `plan` that exchange all `pieces` in random pairs. If their number is odd, one stays in its cell.
void ExchangeInPairs(Game& game, const Pieces& pieces, std::vector<ShuffleObjectData>& plan);

} // namespace ReshuffleUtils

/// Carries out a plan over time: pieces get their new colours after half of the duration, and their new cells at the
/// end. Views animate the way between the cells.
class PieceShuffle {
public:
    using Plan = std::vector<ShuffleObjectData>;

    void Begin(Plan newPlan, Time now, DeltaTime newDuration);
    bool IsRunning() const { return startedAt.has_value(); }

    /// Returns true when the pieces have just changed cells. There may be matches then.
    bool Tick(Time now);

    void AddState(StateDigest& digest) const;

private:
    Plan plan;
    std::optional<Time> startedAt;
    DeltaTime duration;
    bool isRecolored = false;
};

} // namespace Puzzle::Match3
