#pragma once

#include "match3/rules/movement/Direction.h"
#include "puzzle/game/Features.h"

#include <deque>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class INode;

/// Where a piece is drawn on its way over an edge: straight pieces between points 0 and 1, 2 and 3 and so on, relative
/// to the centre of the cell it goes to. The factor divides the time that it takes.
class IEdgeTrajectoryFactory {
public:
    virtual std::pair<std::vector<FixedVector2>, Fixed> GetTrajectory(const Cell& from, const Cell& to) const = 0;

protected:
    ~IEdgeTrajectoryFactory() = default;
};

/// A way from one cell to another. A diagonal one leads past two corners and is locked when both are.
class IEdge {
public:
    INode& From;
    INode& To;
    const Direction DirectionIn, DirectionOut; // out of the first cell, into the second
    const IEdgeTrajectoryFactory* const TrajectoryFactory;

    IEdge(INode& from, INode& to, Direction directionIn, Direction directionOut, const IEdgeTrajectoryFactory* factory)
        : From(from), To(to), DirectionIn(directionIn), DirectionOut(directionOut), TrajectoryFactory(factory) {}

    bool IsDiagonal() const { return Match3::IsDiagonal(DirectionIn); }
    bool IsLocked() const { return left.IsLocked() && (!IsDiagonal() || right.IsLocked()); }

    /// Locks stay until they are released.
    void AddLock(std::shared_ptr<const ILock> lock) { AddLockLeft(std::move(lock)); }
    void AddLockLeft(std::shared_ptr<const ILock> lock) { left.AddLock(std::move(lock)); }
    void AddLockRight(std::shared_ptr<const ILock> lock) { right.AddLock(std::move(lock)); }

    /// Closes the way, and the way back if there is one.
    void Destroy();

private:
    LockStack left, right;
};

/// A cell with the ways that lead out of it and into it, in the order in which they were made.
class INode {
public:
    using Edges = std::vector<IEdge*>;

    Puzzle::Cell& Cell;

    INode(Puzzle::Cell& cell, std::deque<IEdge>& storage) : Cell(cell), storage(storage) {}

    const Edges& DirectConnections() const { return directOut; }
    const Edges& DiagonalConnections() const { return diagonalOut; }
    const Edges& IncomingDirectConnections() const { return directIn; }
    const Edges& IncomingDiagonalConnections() const { return diagonalIn; }

    /// Makes a diagonal way when `directionIn` is diagonal. The factory may be null and must outlive the game.
    IEdge& ConnectTo(INode& to, Direction directionIn, Direction directionOut,
                     const IEdgeTrajectoryFactory* trajectoryFactory = nullptr);

private:
    friend IEdge;

    std::deque<IEdge>& storage; // keeps destroyed ones too
    Edges directOut, diagonalOut, directIn, diagonalIn;
};

class TopologyBoardComponentData : public BoardComponentData<TopologyBoardComponentData> {
public:
    static constexpr std::string_view Name = "Topology", Guid = "57196CE4-D201-453A-AC8D-99103334E8E2";
};

/// The graph along which pieces move: every cell leads to its eight neighbours. Walls lock ways, portals add some.
class ITopologyBoardComponent : public BoardComponent<TopologyBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// Null off the board.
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
