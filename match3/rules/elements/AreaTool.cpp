/*
 * Lets a drag between two cells place one element that fills the rectangle between them. Connect
 * sorts the corners into an Area, checks the objects in it, then has `make` build data of that
 * size for the lower left cell.
 */
#include "match3/rules/elements/AreaTool.h"

#include "match3/rules/elements/Slave.h"

#include <algorithm>

namespace Puzzle::Match3 {

Area::Area(const Cell& a, const Cell& b)
    : From{std::min(a.Position().X, b.Position().X), std::min(a.Position().Y, b.Position().Y)},
      To{std::max(a.Position().X, b.Position().X), std::max(a.Position().Y, b.Position().Y)} {}

std::vector<Cell*> Area::Cells(Board& board) const {
    std::vector<Cell*> cells;
    for (int x = From.X; x <= To.X; ++x)
        for (int y = From.Y; y <= To.Y; ++y)
            if (Cell* cell = board.GetCell({x, y})) cells.push_back(cell);
    return cells;
}

// A size of 2 by 2 gives (0, 1), (1, 0) and (1, 1); 1 by 1 gives an empty list.
std::vector<CellOffset> OtherCellsOf(int width, int height) {
    constexpr int MaxElementSide = 32;
    std::vector<CellOffset> offsets;
    for (int x = 0; x < std::clamp(width, 1, MaxElementSide); ++x)
        for (int y = 0; y < std::clamp(height, 1, MaxElementSide); ++y)
            if (x || y) offsets.push_back({x, y});
    return offsets;
}

// The base class is initialised before the member, so make(1, 1) runs while the argument still
// holds its function.
AreaTool::AreaTool(EntityTypeId kind, std::string hint, Make make)
    : OnOffMasterCellObjectFeatureControl(std::move(kind), SlaveCellObjectData().EntityTypeId(), make(1, 1),
                                          std::move(hint)),
      make(std::move(make)) {}

bool AreaTool::Connect(Cell& inCell, Cell& outCell) {
    const Area area(inCell, outCell);
    const auto isInside = [&](const ICellObject* part) { return area.Contains(part->Owner()->Position()); };
    // An object may reach beyond its cell, so its main part and all its slaves must lie inside.
    for (const Cell* cell : area.Cells(inCell.Owner()))
        for (const ICellObject* object : cell->Objects())
            if (!isInside(&object->Whole()) || !std::ranges::all_of(object->Whole().Slaves(), isInside)) return false;
    const CellOffset size = area.To - area.From;
    // Both corners count: from (2, 3) to (4, 3) the difference is (2, 0), the size 3 by 1.
    return PutNewObject(*inCell.Owner().GetCell(area.From), make(size.X + 1, size.Y + 1));
}

} // namespace Puzzle::Match3
