#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/geometry/Offsets2D.h"

#include <utility>

namespace Puzzle {

/// Finds the cells that a pattern covers around a given cell, row by row from the lowest.
class CellNeighbours {
public:
    explicit CellNeighbours(Offsets2D pattern) : pattern(std::move(pattern)) {}

    /// Returns a range for loops: `for (Cell& near : neighbours.Enumerate(cell, true))`. With `onlyActive`, inactive
    /// cells are left out. This object must outlive the loop.
    auto Enumerate(Cell& cell, bool onlyActive) const { return Range<Cell>{pattern, cell, onlyActive}; }
    auto Enumerate(const Cell& cell, bool onlyActive) const { return Range<const Cell>{pattern, cell, onlyActive}; }

private:
    template <class TCell>
    struct Range {
        struct Iterator {
            const Range& range;
            int index = 0;
            TCell* current = nullptr;

            TCell& operator*() const { return *current; }
            Iterator& operator++() {
                ++index;
                return SkipMissingCells();
            }
            bool operator==(std::nullptr_t) const { return !current; }

            /// Moves on to the first cell from `index` on that exists and is wanted.
            Iterator& SkipMissingCells() {
                for (current = nullptr; index < range.pattern.Length(); ++index) {
                    const CellPosition position = range.cell.Position() + range.pattern.OffsetAt(index);
                    current = range.cell.Owner().GetCell(position);
                    if (current && (current->IsActive() || !range.onlyActive)) return *this;
                }
                current = nullptr;
                return *this;
            }
        };

        const Offsets2D& pattern;
        TCell& cell;
        bool onlyActive;

        Iterator begin() const { return Iterator{*this}.SkipMissingCells(); }
        std::nullptr_t end() const { return nullptr; }
    };

    Offsets2D pattern;
};

} // namespace Puzzle
