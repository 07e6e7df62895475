#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/geometry/Offsets2D.h"

#include <utility>

namespace Puzzle {

/// Finds the cells that a pattern covers around a given cell, row by row from the lowest.
class CellNeighbours {
public:
    explicit CellNeighbours(Offsets2D pattern) : pattern(std::move(pattern)) {}

    /// Returns a range for loops: `for (Cell& near : neighbours.Enumerate(cell, true))`. With `active`, inactive cells
    /// are left out. This object must outlive the loop.
    auto Enumerate(Cell& cell, bool active) const { return Range<Cell>{pattern, cell, active}; }
    auto Enumerate(const Cell& cell, bool active) const { return Range<const Cell>{pattern, cell, active}; }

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
                return Find();
            }
            bool operator==(std::nullptr_t) const { return !current; }

            Iterator& Find() {
                for (current = nullptr; index < range.pattern.Length(); ++index) {
                    const CellPosition position = range.cell.Position() + range.pattern.OffsetAt(index);
                    current = range.cell.Owner().GetCell(position);
                    if (current && (current->IsActive() || !range.active)) return *this;
                }
                current = nullptr;
                return *this;
            }
        };

        const Offsets2D& pattern;
        TCell& cell;
        bool active;

        Iterator begin() const { return Iterator{*this}.Find(); }
        std::nullptr_t end() const { return nullptr; }
    };

    Offsets2D pattern;
};

} // namespace Puzzle
