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

/// A shape of cells to be found in a `CellSet`, which is built alike: a word for each row from the bottom, with a bit
/// for each column from the left.
struct BitPattern {
    std::vector<std::uint64_t> Mask;
    int Width = 0, Height = 0;

    BitPattern() = default;
    BitPattern(int width, int height);

    /// The shape must not reach below or left of its origin.
    explicit BitPattern(const Offsets2D& shape);

    bool Has(int x, int y) const { return Mask[static_cast<std::size_t>(y)] >> x & 1; }
    void Set(int x, int y) { Mask[static_cast<std::size_t>(y)] |= std::uint64_t{1} << x; }

    friend bool operator==(const BitPattern&, const BitPattern&) = default;
};

/// Whether all cells of the shape are in the set when its corner lies there.
bool Fits(const BitPattern& shape, const CellSet& cells, CellPosition corner);

/// The same for a whole row of corners: a bit for each column.
inline std::uint64_t FindCorners(const BitPattern& shape, const CellSet& cells, int y) {
    std::uint64_t corners = ~std::uint64_t{0};
    for (int row = 0; row < shape.Height && corners; ++row)
        for (std::uint64_t mask = shape.Mask[static_cast<std::size_t>(row)]; mask; mask &= mask - 1)
            corners &= cells.Row(y + row) >> std::countr_zero(mask);
    return corners;
}

/// Visits the places where the shape fits, row by row, until `visit` answers true. It may change the set on the way.
template <class Visit>
bool FindPlaces(const BitPattern& shape, const CellSet& cells, Visit&& visit) {
    for (int y = 0; y + shape.Height <= cells.Height(); ++y) {
        std::uint64_t ahead = ~std::uint64_t{0};
        while (const std::uint64_t corners = FindCorners(shape, cells, y) & ahead) {
            const int x = std::countr_zero(corners);
            ahead = ~std::uint64_t{1} << x;
            if (visit(CellPosition{x, y})) return true;
        }
    }
    return false;
}

/// Several shapes side by side: a grid in which each has a number of its own.
class IntPattern {
public:
    IntPattern(int width, int height);

    /// Column by column, from the left and from below. All are of one height.
    explicit IntPattern(const std::vector<std::vector<int>>& columns);

    int Width() const { return width; }
    int Height() const { return height; }
    int GetValue(int x, int y) const { return values.at(IndexOf(x, y)); }
    void SetValue(int x, int y, int value);

    /// The numbers that occur, in the order in which they came in.
    std::vector<int> GetValues() const;
    BitPattern GetBitPatternWithIndex(int value) const;

private:
    std::size_t IndexOf(int x, int y) const { return static_cast<std::size_t>(x * height + y); }

    int width, height;
    std::vector<int> values;
    Base::OrderedMap<int, int> counts; // how often each number occurs
};

} // namespace Puzzle::Match3
