#pragma once

#include "base/EnumNames.h"

#include <array>
#include <cstdint>
#include <optional>

namespace Puzzle::Match3 {

/// A quarter of a cell.
enum class TileInCellPosition : std::uint8_t { LeftDown, LeftUp, RightUp, RightDown };
ENUM_NAMES(TileInCellPosition, LeftDown, LeftUp, RightUp, RightDown);

/// A place in a sheet of 8 x 8 quarters, from the lower left corner.
struct SheetPosition {
    int x = 0, y = 0;
    friend bool operator==(SheetPosition, SheetPosition) = default;
};

/// The parts of a sheet. It shows a ring of 3 x 3 cells around a hole, with half a cell of margin: what lies inside the
/// cells, the edges and corners around the ring, and the corners of the hole.
enum class SheetPart : std::uint8_t { Inside, Outer, Corner, Inner };
SheetPart PartOf(SheetPosition position);

/// What the picture of a quarter depends on: whether there is something in its own cell, and in the three others that
/// meet at its corner, clockwise.
struct TileNeighbors {
    bool host = false, neighbor0 = false, diagonal = false, neighbor2 = false;

    bool IsEmpty() const { return !host && !neighbor0 && !diagonal && !neighbor2; }
};

/// Knows which quarter of the sheet goes where.
class TilePatternCollection {
public:
    /// The bridge joins cells that touch at a corner only. Strong quads are quarters with cells all around; hidden,
    /// they take the lower left corner of the sheet.
    TilePatternCollection(bool useDiagonalBridge, bool hideStrongQuads);

    /// None where no picture fits.
    std::optional<SheetPosition> Find(TileInCellPosition quarter, TileNeighbors neighbors) const;

private:
    std::array<std::array<std::optional<SheetPosition>, 16>, 4> found; // by quarter and neighbours
};

} // namespace Puzzle::Match3
