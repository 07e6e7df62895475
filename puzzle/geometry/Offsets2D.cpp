/*
 * Builds and transforms patterns of cell offsets. The constructors end in Normalize(), which sorts
 * the offsets, drops duplicates and finds the bounds; turning and loading go through a constructor
 * for that reason. Equality compares the lists in order, so it depends on this sorting.
 */
#include "puzzle/geometry/Offsets2D.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <tuple>

namespace Puzzle {

Offsets2D::Offsets2D(std::vector<CellOffset> list) : offsets(std::move(list)) { Normalize(); }

Offsets2D::Offsets2D(std::initializer_list<const char*> lines) {
    // Rows count down from the top: three lines become rows 2, 1 and 0.
    int y = static_cast<int>(lines.size());
    const std::size_t width = lines.size() ? std::string_view(*lines.begin()).size() : 0;
    for (const std::string_view line : lines) {
        --y;
        if (line.size() != width) throw std::logic_error("The lines of a pattern differ in length");
        for (std::size_t x = 0; x < width; ++x)
            if (line[x] == '*') offsets.push_back({static_cast<int>(x), y});
    }
    Normalize();
}

Offsets2D Offsets2D::FromSquare(int radius) {
    std::vector<CellOffset> list;
    for (int y = -radius; y <= radius; ++y)
        for (int x = -radius; x <= radius; ++x) list.push_back({x, y});
    return Offsets2D(std::move(list));
}

Offsets2D Offsets2D::FromRadiusSquare(int radiusSquare) {
    std::vector<CellOffset> list;
    // Rounding up keeps the box large enough: for 2 the root 1.41 gives 2, and 9 of the 25 offsets
    // pass the test. With -1 the loops don't run at all.
    const int radius = radiusSquare < 0 ? -1 : static_cast<int>(std::ceil(std::sqrt(radiusSquare)));
    for (int y = -radius; y <= radius; ++y)
        for (int x = -radius; x <= radius; ++x)
            if (x * x + y * y <= radiusSquare) list.push_back({x, y});
    return Offsets2D(std::move(list));
}

void Offsets2D::OffsetPivot(int dx, int dy) {
    // An equal shift for all offsets keeps their order, so the bounds just move along and no
    // sorting is needed.
    const CellOffset shift{-dx, -dy};
    for (auto& offset : offsets) offset = offset + shift;
    min = min + shift;
    max = max + shift;
}

Offsets2D Offsets2D::RotateRight() const {
    auto turned = offsets;
    // The tuple copies both old values before either is overwritten. (1, 2) becomes (2, -1).
    for (auto& [x, y] : turned) std::tie(x, y) = std::tuple(y, -x);
    return Offsets2D(std::move(turned));
}

void Offsets2D::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto list = offsets;
    s.AddAny(list); // may throw; the pattern is still unchanged then
    if (!s.IsWriter()) *this = Offsets2D(std::move(list));
}

void Offsets2D::Normalize() {
    std::ranges::sort(offsets, {}, [](CellOffset o) { return std::tuple(o.Y, o.X); });
    offsets.erase(std::ranges::unique(offsets).begin(), offsets.end());
    // An empty pattern keeps its bounds at 0; minmax, front and back need at least one offset.
    if (offsets.empty()) return;
    const auto [left, right] = std::ranges::minmax(offsets, {}, &CellOffset::X);
    min = {left.X, offsets.front().Y};
    max = {right.X, offsets.back().Y};
}

} // namespace Puzzle
