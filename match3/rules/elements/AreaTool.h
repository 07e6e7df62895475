#pragma once

#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// Rectangle with two cells as opposite corners.
struct Area {
    CellPosition From, To;

    Area(const Cell& a, const Cell& b);

    bool Contains(CellPosition p) const { return p.X >= From.X && p.X <= To.X && p.Y >= From.Y && p.Y <= To.Y; }
    std::vector<Cell*> Cells(Board& board) const;
};

/// Returns the cells that an element of that size covers, without its own cell, which is the lower left one. The size
/// may come from a damaged file: it is limited to 1–32.
std::vector<CellOffset> OtherCellsOf(int width, int height);

/// Splits cells (positions or offsets) into groups of neighbours; cells that only touch at a corner are no neighbours.
template <class T>
std::vector<std::vector<T>> ConnectedGroups(std::vector<T> cells) {
    std::vector<std::vector<T>> groups;
    while (!cells.empty()) {
        std::vector<T>& group = groups.emplace_back(1, cells.front());
        cells.erase(cells.begin());
        for (std::size_t i = 0; i < group.size(); ++i)
            for (const CellOffset step : {CellOffset{0, 1}, {0, -1}, {1, 0}, {-1, 0}})
                if (const auto found = std::ranges::find(cells, group[i] + step); found != cells.end()) {
                    group.push_back(*found);
                    cells.erase(found);
                }
    }
    return groups;
}

/// Tool of the level editor for elements of any size. A drag from corner to corner places one, unless the rectangle
/// would cut through another object.
class AreaTool : public OnOffMasterCellObjectFeatureControl {
public:
    using Make = std::function<std::shared_ptr<ICellObjectData>(int width, int height)>; // null = impossible size

    AreaTool(EntityTypeId kind, std::string hint, Make make);

    bool Increment(Cell&) override { return false; }
    bool Connect(Cell& inCell, Cell& outCell) override;

private:
    const Make make;
};

} // namespace Puzzle::Match3
