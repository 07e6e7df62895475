#pragma once

#include "puzzle/tools/ObjectControls.h"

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

/// The object itself, or the one that it is a part of.
inline const ICellObject& WholeOf(const ICellObject& part) { return part.Master() ? *part.Master() : part; }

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
