#pragma once

#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// The rectangle between two cells.
struct Area {
    CellPosition From, To;

    Area(const Cell& a, const Cell& b);

    bool Contains(CellPosition p) const { return p.X >= From.X && p.X <= To.X && p.Y >= From.Y && p.Y <= To.Y; }
    std::vector<Cell*> Cells(Board& board) const;
};

/// What an element of that size covers besides its own cell, the lower left one. Sizes from files may be anything.
std::vector<CellOffset> OtherCellsOf(int width, int height);

/// Splits positions, or offsets, into groups that touch side by side. Each begins with the first that is left.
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

/// The editor's tool for elements of any size. A drag from corner to corner places one, unless it cuts through another
/// object.
class AreaTool : public OnOffMasterCellObjectFeatureControl {
public:
    using Make = std::function<std::shared_ptr<ICellObjectData>(int width, int height)>; // null: not of that size

    AreaTool(EntityTypeId kind, std::string hint, Make make);

    bool Increment(Cell&) override { return false; }
    bool Connect(Cell& inCell, Cell& outCell) override;

private:
    const Make make;
};

} // namespace Puzzle::Match3
