#pragma once

#include "base/OrderedMap.h"
#include "match3/rules/board/CellSet.h"

#include <bit>
#include <cstdint>
#include <vector>

namespace Puzzle {
class Offsets2D;
}

namespace Puzzle::Match3 {

/// Shape of cells that can be searched for in a `CellSet`. Both hold one word per row, from the bottom, with one bit
/// per column, from the left.
struct BitPattern {
    std::vector<std::uint64_t> Mask;
    int Width = 0, Height = 0;

    BitPattern() = default;
    BitPattern(int width, int height);

    /// Throws if a cell of the shape lies below or left of its origin.
    explicit BitPattern(const Offsets2D& shape);

    bool Has(int x, int y) const { return Mask[static_cast<std::size_t>(y)] >> x & 1; }
    void Set(int x, int y) { Mask[static_cast<std::size_t>(y)] |= std::uint64_t{1} << x; }

    friend bool operator==(const BitPattern&, const BitPattern&) = default;
};

/// Whether all cells of the shape are in the set if the lower left corner of the shape lies at `corner`.
bool Fits(const BitPattern& shape, const CellSet& cells, CellPosition corner);

/// Fits() for all corners in row `y` at once: returns one bit per column, which is set where the shape fits.
inline std::uint64_t FindCorners(const BitPattern& shape, const CellSet& cells, int y) {
    std::uint64_t corners = ~std::uint64_t{0};
    for (int row = 0; row < shape.Height && corners; ++row)
        for (std::uint64_t mask = shape.Mask[static_cast<std::size_t>(row)]; mask; mask &= mask - 1)
            corners &= cells.Row(y + row) >> std::countr_zero(mask);
    return corners;
}

/// Calls `visit` with the corner of each place where the shape fits, row by row, until `visit` returns true. Returns
/// whether it did. `visit` may change the set.
template <class Visit>
bool FindPlaces(const BitPattern& shape, const CellSet& cells, Visit&& visit) {
    for (int y = 0; y + shape.Height <= cells.Height(); ++y) {
        std::uint64_t remainingColumns = ~std::uint64_t{0};
        while (const std::uint64_t corners = FindCorners(shape, cells, y) & remainingColumns) {
            const int x = std::countr_zero(corners);
            remainingColumns = ~std::uint64_t{1} << x;
            if (visit(CellPosition{x, y})) return true;
        }
    }
    return false;
}

/// Grid of numbers that holds several shapes: the cells of each shape have the same number.
class IntPattern {
public:
    IntPattern(int width, int height);

    /// Takes the columns from left to right, each from the bottom up. All columns must have the same height.
    explicit IntPattern(const std::vector<std::vector<int>>& columns);

    int Width() const { return width; }
    int Height() const { return height; }
    int GetValue(int x, int y) const { return values.at(IndexOf(x, y)); }
    void SetValue(int x, int y, int value);

    /// Returns the numbers that occur in the grid, in the order in which they were added.
    std::vector<int> GetValues() const;
    BitPattern GetBitPatternWithIndex(int value) const;

private:
    std::size_t IndexOf(int x, int y) const { return static_cast<std::size_t>(x * height + y); }

    int width, height;
    std::vector<int> values;
    Base::OrderedMap<int, int> counts; // how often each number occurs
};

} // namespace Puzzle::Match3
