#include "match3/rules/matching/BitPattern.h"

#include "puzzle/geometry/Offsets2D.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

BitPattern::BitPattern(int width, int height) : Mask(static_cast<std::size_t>(height)), Width(width), Height(height) {
    if (width > 64 || height > 64) throw std::out_of_range("A shape is at most 64 cells wide and high");
}

BitPattern::BitPattern(const Offsets2D& shape) : BitPattern(shape.MaxX() + 1, shape.MaxY() + 1) {
    if (shape.MinX() < 0 || shape.MinY() < 0) throw std::out_of_range("A shape reaches beyond its corner");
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
        if (std::ranges::find(found, value) == found.end()) found.push_back(value);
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
