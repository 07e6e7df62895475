#pragma once

#include "base/EnumNames.h"

#include <array>
#include <cstdint>
#include <optional>

namespace Puzzle::Match3 {

/// A quarter of a cell.
enum class TileInCellPosition : std::uint8_t { LeftDown, LeftUp, RightUp, RightDown };
ENUM_NAMES(TileInCellPosition, LeftDown, LeftUp, RightUp, RightDown);

/// Position in a sprite sheet of 8 x 8 quarters of a cell, counted from the lower left corner.
struct SheetPosition {
    int x = 0, y = 0;
    friend bool operator==(SheetPosition, SheetPosition) = default;
};

/// Parts of a sprite sheet. The sheet shows a ring of 3 x 3 cells around a hole, with half a cell of margin. Inside:
/// the cells themselves; Outer and Corner: edges and corners around the ring; Inner: the corners of the hole.
enum class SheetPart : std::uint8_t { Inside, Outer, Corner, Inner };
SheetPart PartOf(SheetPosition position);

/// What the sprite of a quarter depends on: whether its own cell is on, and the three other cells that meet at its
/// corner, clockwise.
struct TileNeighbors {
    bool host = false, neighbor0 = false, diagonal = false, neighbor2 = false;

    bool IsEmpty() const { return !host && !neighbor0 && !diagonal && !neighbor2; }
};

/// Chooses the sprite of each quarter of a cell from the sheet.
class TilePatternCollection {
public:
    /// `useDiagonalBridge` joins cells that touch only at a corner. `hideStrongQuads` gives quarters that are
    /// surrounded by cells the sprite in the lower left corner of the sheet.
    TilePatternCollection(bool useDiagonalBridge, bool hideStrongQuads);

    /// Returns nothing if no sprite fits.
    std::optional<SheetPosition> Find(TileInCellPosition quarter, TileNeighbors neighbors) const;

private:
    std::array<std::array<std::optional<SheetPosition>, 16>, 4> sprites; // by quarter, then by neighbours as bits
};

} // namespace Puzzle::Match3
