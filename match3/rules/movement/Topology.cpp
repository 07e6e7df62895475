/*
 * Builds the graph of cells and edges, and takes edges out of it again. The edges live in one
 * deque shared by the nodes, and each is listed twice, as outgoing at its start and as incoming at
 * its end. Connecting and destroying must change both lists together.
 */
#include "match3/rules/movement/Topology.h"

#include <algorithm>

namespace Puzzle::Match3 {

IEdge& INode::ConnectTo(INode& to, Direction directionIn, Direction directionOut,
                        const IEdgeTrajectoryFactory* trajectoryFactory) {
    // A deque keeps references to its elements valid when it grows at the end, so nodes can store
    // plain pointers.
    IEdge& edge = storage.emplace_back(*this, to, directionIn, directionOut, trajectoryFactory);
    (edge.IsDiagonal() ? diagonalOut : directOut).push_back(&edge);
    (edge.IsDiagonal() ? to.diagonalIn : to.directIn).push_back(&edge);
    return edge;
}

void IEdge::Destroy() {
    const auto findLastEdgeBack = [this](const INode::Edges& edges) {
        const auto found = std::find_if(edges.rbegin(), edges.rend(), [&](IEdge* edge) { return &edge->To == &From; });
        return found == edges.rend() ? nullptr : *found;
    };
    const auto remove = [](const IEdge& edge) {
        return std::erase(edge.IsDiagonal() ? edge.From.diagonalOut : edge.From.directOut, &edge) +
               std::erase(edge.IsDiagonal() ? edge.To.diagonalIn : edge.To.directIn, &edge);
    };

    // Zero means that the edge is unlinked already. Going on would remove some other edge back.
    if (!remove(*this)) return;
    // If several edges lead back, the one created last goes; those of the same kind are tried
    // first.
    const IEdge* edgeBack = findLastEdgeBack(IsDiagonal() ? To.diagonalOut : To.directOut);
    if (!edgeBack) edgeBack = findLastEdgeBack(IsDiagonal() ? To.directOut : To.diagonalOut);
    if (edgeBack) remove(*edgeBack);
}

INode* ITopologyBoardComponent::GetNode(CellPosition position) {
    const Cell* cell = Owner()->GetCell(position);
    return cell ? &nodes[static_cast<std::size_t>(cell - Owner()->AllCells().data())] : nullptr;
}

void ITopologyBoardComponent::OnPreInit() {
    BoardComponent::OnPreInit();
    nodes.reserve(Owner()->AllCells().size());
    for (Cell& cell : Owner()->AllCells()) nodes.emplace_back(cell, edges);

    // Gravity tries neighbours in this order.
    constexpr Direction order[] = {Direction::Bottom,  Direction::Left,       Direction::Up,
                                   Direction::Right,   Direction::LeftBottom, Direction::LeftUp,
                                   Direction::RightUp, Direction::RightBottom};
    // Runs after all nodes exist, as edges keep references to them and a growing vector could move
    // them.
    for (INode& node : nodes)
        for (const Direction direction : order)
            if (INode* neighbour = GetNode(GetAdjacent(node.Cell.Position(), direction)))
                node.ConnectTo(*neighbour, direction, direction);
}

} // namespace Puzzle::Match3
