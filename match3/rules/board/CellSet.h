#pragma once

#include "puzzle/geometry/CellPosition.h"

#include <bit>
#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

/// Some of the cells of a board: a word for each row from the bottom, with a bit for each column from the left.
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

    void Add(int y, std::uint64_t cells) { rows[static_cast<std::size_t>(y)] |= cells; }

    /// Takes the cells out one by one, row by row.
    template <class Visit>
    void Take(Visit&& visit) {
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
