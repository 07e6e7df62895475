#pragma once

#include "match3/rules/movement/Direction.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Puzzle::Match3 {

class BoardState;
class GravityBoardComponentFeature;
class ICellTypeCellComponent;
class IEdge;
class IGravityFlowCellComponent;
class IMassCellObjectComponent;
class INode;
class ISpawnerCellObject;
class IStabilityBoardComponent;
class ITopologyBoardComponent;

class GravityBoardComponentData : public BoardComponentData<GravityBoardComponentData> {
public:
    static constexpr std::string_view Name = "Gravity", Guid = "4434F197-3728-4E71-BBF3-5993C4185698";
};

/// Gravity. Fills empty cells while the board is unstable: from the spawner in the cell, else with a piece that can
/// fall straight into it, else with one that can slide in diagonally. It scans the whole board for empty cells, from
/// the bottom row up, fills these over some ticks, and scans again. Each scan begins at the other side of the rows.
class IGravityBoardComponent : public BoardComponent<GravityBoardComponentData> {
public:
    IGravityBoardComponent(const Origin& origin, const GravityBoardComponentFeature& feature);

    /// Whether the cells below are filled with pieces at rest, down to the edge of the board or something else that
    /// never moves.
    bool HasStableFloor(const Cell& cell) const;

    /// Whether no piece can fall straight into an empty cell: there is no piece and no spawner above it, up to the next
    /// hole or pinned cell.
    bool HasStableCeiling(const Cell& cell) const;

    /// Whether gravity may move the piece in `from` to `to` now.
    bool CanTransit(const Cell& from, const Cell& to) const;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    /// A cell with its components, which are looked up only once.
    struct CellEntry {
        Puzzle::Cell* Cell;
        INode* Node;
        IGravityFlowCellComponent* Flow;
        const ICellTypeCellComponent* Type;
        ISpawnerCellObject* InitialSpawner; // may have been released since; use Spawner()

        IMoveCellObjectComponent* LastDeparted = nullptr; // last piece that left the cell
        Time SpawnTime;
        bool IsSpawnQueued = false;
        mutable std::uint32_t LastSearch = 0;

        ISpawnerCellObject* Spawner() const;
    };

    enum class Probe { Stable, Unstable, LookFurther };
    using Edges = std::vector<IEdge*>;

    const CellEntry& At(const Cell& cell) const;
    CellEntry& At(const Cell& cell) { return const_cast<CellEntry&>(std::as_const(*this).At(cell)); }

    void Scan();
    void RunActions(int count);
    void FillFromSpawner(CellEntry& entry);
    void FillFromNeighbour(CellEntry& entry);
    void Settle();

    CellEntry* FindDonor(const CellEntry& to);
    bool LeadsStraight(const IEdge& edge) const;
    bool LeadsDiagonally(const IEdge& edge) const;
    bool CanMoveWithSlaves(Direction direction, const ICellObject& master) const;
    template <class Classify, class AddNeighbours>
    bool HasStable(const Cell& start, Classify&& classify, AddNeighbours&& addNeighbours) const;

    void Drop(CellEntry& from, const CellEntry& to);
    void StartLeg(IMoveCellObjectComponent& move, Fixed timeFactor, std::span<const FixedVector2> points);

    const GravityBoardComponentFeature& feature;
    BoardState* state = nullptr;
    IStabilityBoardComponent* stability = nullptr;
    ILockToken* waitingLock = nullptr;

    std::vector<CellEntry> entries;  // in the order of the board's cells
    std::vector<CellEntry*> actions; // cells to fill; a null at the end calls Settle()
    std::size_t nextAction = 0;
    int scanIndex = 0;

    std::vector<IMoveCellObjectComponent*> waiting, falling, landed;

    mutable std::vector<const CellEntry*> searched;
    mutable std::uint32_t searches = 0; // calls of HasStable(); CellEntry::LastSearch marks the visited cells
};

class GravityBoardComponentFeature
    : public BoardComponentFeature<GravityBoardComponentFeature, IGravityBoardComponent> {
public:
    static constexpr std::string_view Guid = "38855206-4390-428F-B52B-931A0C8330BC";

    /// Cause of all moves that gravity starts.
    static constexpr Match3::MoveCause MoveCause{"gravity"};

    /// Distance, in cells, after which a falling piece gets no faster.
    ValueRef<Fixed> SpeedMax = Fixed(2);

    /// In cells per second squared.
    ValueRef<Fixed> SpeedAccel = Fixed(50);

    /// How long a piece at rest waits before it falls, and a spawner before it fills its cell.
    ValueRef<DeltaTime> StickDelay = DeltaTime(40);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(SpeedMax, SpeedAccel, StickDelay);
    }
};

} // namespace Puzzle::Match3
