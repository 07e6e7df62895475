/*
 * Turns shapes into rows of bits, so that a whole row of the board can be tested with shifts and
 * ANDs. BitPattern holds one shape; IntPattern holds several in one grid and extracts each as a
 * BitPattern.
 */
#include "match3/rules/matching/BitPattern.h"

#include "puzzle/geometry/Offsets2D.h"

#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

namespace {

// Measures from the origin, not from `min`: cells in columns 2 to 3 give a width of 4, with two
// empty columns on the left. Column 63 is the last that fits into a 64-bit word.
int Length(int min, int max) {
    if (min < 0 || max >= 64) throw std::out_of_range("A shape has cells from 0 to 63 only");
    return max + 1;
}

} // namespace

BitPattern::BitPattern(int width, int height) : Mask(static_cast<std::size_t>(height)), Width(width), Height(height) {}

BitPattern::BitPattern(const Offsets2D& shape)
    : BitPattern(Length(shape.MinX(), shape.MaxX()), Length(shape.MinY(), shape.MaxY())) {
    for (const CellOffset cell : shape) Set(cell.X, cell.Y);
}

bool Fits(const BitPattern& shape, const CellSet& cells, CellPosition corner) {
    const auto [x, y] = corner;
    // The range of `x` is tested first, because shifting a 64-bit word by a negative number or by
    // 64 and more is undefined.
    return x >= 0 && x < 64 && y >= 0 && y + shape.Height <= cells.Height() &&
           (FindCorners(shape, cells, y) >> x & 1) != 0;
}

IntPattern::IntPattern(int width, int height)
    : width(width), height(height), values(static_cast<std::size_t>(width * height)), counts{{0, width * height}} {}

IntPattern::IntPattern(const std::vector<std::vector<int>>& columns)
    : width(static_cast<int>(columns.size())), height(columns.empty() ? 0 : static_cast<int>(columns[0].size())) {
    for (const std::vector<int>& column : columns)
        for (int y = 0; y < height; ++y) {
            // Values are stored column by column, as IndexOf() expects: with height 3, cell (2, 1)
            // has index 7. A column that is too short makes at() throw.
            values.push_back(column.at(static_cast<std::size_t>(y)));
            ++counts[values.back()];
        }
}

void IntPattern::SetValue(int x, int y, int value) {
    const int old = std::exchange(values.at(IndexOf(x, y)), value);
    // Counting up before counting down keeps the entry, and its place in the order, if the value
    // stays the same: 1 becomes 2, then 1 again.
    ++counts[value];
    if (--counts[old] == 0) counts.erase(old);
}

std::vector<int> IntPattern::GetValues() const {
    std::vector<int> found;
    for (const auto& [value, count] : counts) found.push_back(value);
    return found;
}

BitPattern IntPattern::GetBitPatternWithIndex(int value) const {
    // The shape keeps the size of the grid, so all shapes of one grid share the same corner.
    BitPattern shape(width, height);
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            if (GetValue(x, y) == value) shape.Set(x, y);
    return shape;
}

} // namespace Puzzle::Match3
