#pragma once

#include "match3/rules/movement/Direction.h"
#include "puzzle/game/Features.h"

#include <deque>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class INode;

/// Defines how a piece moves along an edge. GetTrajectory() returns lines, from point 0 to 1, 2 to 3 and so on,
/// relative to the centre of the target cell, and a factor by which the duration of the movement is divided.
class IEdgeTrajectoryFactory {
public:
    virtual std::pair<std::vector<FixedVector2>, Fixed> GetTrajectory(const Cell& from, const Cell& to) const = 0;

protected:
    ~IEdgeTrajectoryFactory() = default;
};

/// Connection from one cell to another, along which gravity can move pieces. A diagonal one has a lock on its left and
/// one on its right, and is closed only when both are locked.
class IEdge {
public:
    INode& From;
    INode& To;
    const Direction DirectionIn;  // in which pieces leave `From`, and so enter the edge
    const Direction DirectionOut; // in which pieces leave the edge, and so enter `To`
    const IEdgeTrajectoryFactory* const TrajectoryFactory;

    IEdge(INode& from, INode& to, Direction directionIn, Direction directionOut, const IEdgeTrajectoryFactory* factory)
        : From(from), To(to), DirectionIn(directionIn), DirectionOut(directionOut), TrajectoryFactory(factory) {}

    bool IsDiagonal() const { return Match3::IsDiagonal(DirectionIn); }
    bool IsLocked() const { return left.IsLocked() && (!IsDiagonal() || right.IsLocked()); }

    /// Locks the edge while `lock` is active. A diagonal edge needs both AddLockLeft() and AddLockRight().
    void AddLock(std::shared_ptr<const ILock> lock) { AddLockLeft(std::move(lock)); }
    void AddLockLeft(std::shared_ptr<const ILock> lock) { left.AddLock(std::move(lock)); }
    void AddLockRight(std::shared_ptr<const ILock> lock) { right.AddLock(std::move(lock)); }

    /// Removes the edge, and the one back if there is one.
    void Destroy();

private:
    LockStack left, right;
};

/// A cell with its outgoing and incoming edges, in the order in which they were created.
class INode {
public:
    using Edges = std::vector<IEdge*>;

    Puzzle::Cell& Cell;

    INode(Puzzle::Cell& cell, std::deque<IEdge>& storage) : Cell(cell), storage(storage) {}

    const Edges& DirectConnections() const { return directOut; }
    const Edges& DiagonalConnections() const { return diagonalOut; }
    const Edges& IncomingDirectConnections() const { return directIn; }
    const Edges& IncomingDiagonalConnections() const { return diagonalIn; }

    /// Creates an edge to another cell, which is diagonal if `directionIn` is. The factory may be null and must outlive
    /// the game.
    IEdge& ConnectTo(INode& to, Direction directionIn, Direction directionOut,
                     const IEdgeTrajectoryFactory* trajectoryFactory = nullptr);

private:
    friend IEdge;

    std::deque<IEdge>& storage; // also holds destroyed edges
    Edges directOut, diagonalOut, directIn, diagonalIn;
};

class TopologyBoardComponentData : public BoardComponentData<TopologyBoardComponentData> {
public:
    static constexpr std::string_view Name = "Topology", Guid = "57196CE4-D201-453A-AC8D-99103334E8E2";
};

/// Graph along which pieces move: each cell is connected with its eight neighbours. Walls lock edges, portals add some.
class ITopologyBoardComponent : public BoardComponent<TopologyBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// Returns null outside the board.
    INode* GetNode(CellPosition position);

protected:
    void OnPreInit() override;

private:
    std::vector<INode> nodes; // in the order of the board's cells
    std::deque<IEdge> edges;
};

class TopologyBoardComponentFeature
    : public BoardComponentFeature<TopologyBoardComponentFeature, ITopologyBoardComponent> {
public:
    static constexpr std::string_view Guid = "E15634D5-A8CA-4A60-A194-EFDB10A797D8";
};

} // namespace Puzzle::Match3
