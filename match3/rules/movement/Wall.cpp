#include "match3/rules/movement/Wall.h"

#include "match3/rules/movement/Topology.h"

namespace Puzzle::Match3 {

namespace {

using Lock = std::shared_ptr<const ILock>;

void LockStraight(const INode& from, const INode& to, const Lock& lock) {
    for (IEdge* edge : from.DirectConnections())
        if (&edge->To == &to) edge->AddLock(lock);
}

/// Locks the left side of the diagonal edge from `a` to `b`, which is the right side of the edge back.
void LockCorner(const INode* a, const INode* b, const Lock& lock) {
    if (!a || !b) return;
    for (IEdge* edge : a->DiagonalConnections())
        if (&edge->To == b) edge->AddLockLeft(lock);
    for (IEdge* edge : a->IncomingDiagonalConnections())
        if (&edge->From == b) edge->AddLockRight(lock);
}

} // namespace

void IWallBorderObject::OnChangeOwner(Border* oldOwner, Border* newOwner) {
    BorderObject::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner || game.IsEditorMode()) return;

    const BorderPosition border = newOwner->Position();
    const bool isUpright = border.Align() == BorderAlign::Vertical;
    const auto a = Board::GetCellPosition(border, isUpright ? BorderDirection::Right : BorderDirection::Up);
    const auto b = Board::GetCellPosition(border, isUpright ? BorderDirection::Left : BorderDirection::Down);
    const CellOffset along = isUpright ? CellOffset{0, -1} : CellOffset{1, 0};

    auto& topology = *game.Board().GetComponent<ITopologyBoardComponent>();
    const auto node = [&](CellPosition cell, int step) { return topology.GetNode(cell + along * step); };
    if (!node(a, 0) || !node(b, 0)) return;
    LockStraight(*node(a, 0), *node(b, 0), lock);
    LockStraight(*node(b, 0), *node(a, 0), lock);
    // Diagonal moves past the two ends of the wall. Each of these has the wall on its left.
    LockCorner(node(a, -1), node(b, 0), lock);
    LockCorner(node(a, 0), node(b, -1), lock);
    LockCorner(node(b, 0), node(a, 1), lock);
    LockCorner(node(b, 1), node(a, 0), lock);
}

void IWallBorderObject::OnRelease() {
    BorderObject::OnRelease();
    lock->Release();
}

} // namespace Puzzle::Match3
