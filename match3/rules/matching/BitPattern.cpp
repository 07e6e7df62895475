#include "match3/rules/matching/BitPattern.h"

#include "base/Find.h"
#include "puzzle/geometry/Offsets2D.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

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
    return x >= 0 && x < 64 && y >= 0 && y + shape.Height <= cells.Height() &&
           (FindCorners(shape, cells, y) >> x & 1) != 0;
}

IntPattern::IntPattern(int width, int height)
    : width(width), height(height), values(static_cast<std::size_t>(width * height)) {}

IntPattern::IntPattern(const std::vector<std::vector<int>>& columns)
    : IntPattern(static_cast<int>(columns.size()), columns.empty() ? 0 : static_cast<int>(columns[0].size())) {
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            SetValue(x, y, columns[static_cast<std::size_t>(x)].at(static_cast<std::size_t>(y)));
}

std::vector<int> IntPattern::GetValues() const {
    std::vector<int> found;
    for (const int value : values)
        if (!Base::Contains(found, value)) found.push_back(value);
    return found;
}

BitPattern IntPattern::GetBitPatternWithIndex(int value) const {
    BitPattern shape(width, height);
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            if (GetValue(x, y) == value) shape.Set(x, y);
    return shape;
}

} // namespace Puzzle::Match3
