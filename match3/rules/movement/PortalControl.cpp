/*
 * Checks and places pairs of portals for the editor. Both the availability check and the real
 * connection go through MakePortals(), which tests the cells, builds the two ends and hands back
 * two objects or two nulls. The caller then has to deal with the pair: Connect() attaches it,
 * IsAvailableConnect() releases it again.
 */
#include "match3/rules/movement/PortalControl.h"

#include "match3/rules/movement/GravityFlow.h"

namespace Puzzle::Match3 {

namespace {

/// Whether the next cell in the direction of gravity (for an entrance) or the previous one (for an exit) is a hole or
/// outside the board.
bool IsBorderCell(const Cell& cell, PortalType type) {
    const Direction flow = GetFlowDirection(cell);
    CellOffset step = ToOffset(flow);
    // With gravity towards the bottom, an entrance looks at the cell below it and an exit at the
    // one above.
    if (type == PortalType::Exit) step = step * -1;
    if (IsDiagonal(flow)) step = CellOffset::Zero; // then `next` is the cell itself, which is no hole
    const Cell* next = cell.Owner().GetCell(cell.Position() + step);
    return !next || !next->IsActive();
}

bool HasPortal(const Cell& cell, PortalType type) {
    for (const ICellObject* object : cell.Objects())
        if (auto* portal = dynamic_cast<const IPortalCellObject*>(object); portal && portal->PortalType() == type)
            return true;
    return false;
}

} // namespace

PortalCellObjectFeatureControl::IntIdHelper::IntIdHelper(const Game& game) {
    for (const Cell& cell : game.Board().AllCells())
        for (const ICellObject* object : cell.Objects())
            if (auto* portal = dynamic_cast<const IPortalCellObject*>(object)) usedIds.insert(portal->PortalId());
}

// With 0 and 1 in use, the first two calls return 2 and 3. New ids are not added to `usedIds`; the
// increment alone keeps them apart.
std::int32_t PortalCellObjectFeatureControl::IntIdHelper::GenId() {
    while (usedIds.contains(nextId)) ++nextId;
    return nextId++;
}

PortalCellObjectFeatureControl::PortalCellObjectFeatureControl(const Game& game, std::string hint)
    : hint(std::move(hint)), ids(game) {}

std::pair<ICellObject*, ICellObject*> PortalCellObjectFeatureControl::MakePortals(Cell& inCell, Cell& outCell) const {
    if (!IsBorderCell(inCell, PortalType::Entrance) || !IsBorderCell(outCell, PortalType::Exit) ||
        &inCell == &outCell || HasPortal(inCell, PortalType::Entrance) || HasPortal(outCell, PortalType::Exit))
        return {};
    // Mere checks draw ids as well, so gaps between the ids of placed portals are normal.
    const std::int32_t id = ids.GenId(), otherId = ids.GenId();
    EntityFactory& factory = inCell.Game().Factory();
    ICellObject* entrance = factory.Build(PortalCellObjectData(PortalType::Entrance, id, otherId));
    ICellObject* exit = factory.Build(PortalCellObjectData(PortalType::Exit, otherId, id));
    // Both cells are asked before either portal is attached, so a refusal by one doesn't leave a
    // single end on the board.
    if (entrance && exit && inCell.CanAttach(*entrance) && outCell.CanAttach(*exit)) return {entrance, exit};
    for (ICellObject* object : {entrance, exit})
        if (object) object->Release();
    return {};
}

bool PortalCellObjectFeatureControl::Connect(Cell& inCell, Cell& outCell) {
    const auto [entrance, exit] = MakePortals(inCell, outCell);
    if (!entrance) return false;
    inCell.Attach(*entrance);
    outCell.Attach(*exit);
    return true;
}

bool PortalCellObjectFeatureControl::IsAvailableConnect(const Cell& inCell, const Cell& outCell) const {
    const auto [entrance, exit] = MakePortals(const_cast<Cell&>(inCell), const_cast<Cell&>(outCell));
    if (!entrance) return false;
    entrance->Release();
    exit->Release();
    return true;
}

bool PortalCellObjectFeatureControl::Decrement(Cell& cell) {
    // Takes just the first portal if the cell holds both an entrance and an exit.
    auto* portal = cell.GetFirstObject<IPortalCellObject>();
    if (portal) portal->Release();
    return portal != nullptr;
}

} // namespace Puzzle::Match3
