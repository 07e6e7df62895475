#pragma once

#include "puzzle/geometry/CellPosition.h"

#include <bit>
#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

/// Set of cells of a board. Each row is a 64-bit word, from the bottom up; bit 0 is the leftmost column.
class CellSet {
public:
    CellSet() = default;
    explicit CellSet(int height) : rows(static_cast<std::size_t>(height)) {}

    int Height() const { return static_cast<int>(rows.size()); }
    std::uint64_t Row(int y) const { return rows[static_cast<std::size_t>(y)]; }

    bool Has(CellPosition cell) const { return Row(cell.Y) >> cell.X & 1; }
    void Set(CellPosition cell, bool isIn) {
        std::uint64_t& row = rows[static_cast<std::size_t>(cell.Y)];
        const std::uint64_t bit = std::uint64_t{1} << cell.X;
        row = isIn ? row | bit : row & ~bit;
    }

    /// Adds cells of one row, given as bits.
    void Add(int y, std::uint64_t cells) { rows[static_cast<std::size_t>(y)] |= cells; }

    /// Calls `visit` for each cell, row by row, and empties the set.
    template <class Visit>
    void VisitAndClear(Visit&& visit) {
        for (int y = 0; y < Height(); ++y)
            for (std::uint64_t& row = rows[static_cast<std::size_t>(y)]; row; row &= row - 1)
                visit(CellPosition{std::countr_zero(row), y});
    }

    bool IsEmpty() const {
        for (const std::uint64_t row : rows)
            if (row) return false;
        return true;
    }
    int Count() const {
        int count = 0;
        for (const std::uint64_t row : rows) count += std::popcount(row);
        return count;
    }

    friend bool operator==(const CellSet&, const CellSet&) = default;

private:
    std::vector<std::uint64_t> rows;
};

} // namespace Puzzle::Match3
