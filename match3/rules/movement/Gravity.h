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

/// Fills empty cells while the board is unstable: from the spawner that stands there, else with a piece that can fall
/// straight into it, else with one that can slide in from the side. It looks over the whole board, from the bottom row
/// up, whenever it has done with what it found there, and changes sides each time.
class IGravityBoardComponent : public BoardComponent<GravityBoardComponentData> {
public:
    IGravityBoardComponent(const Origin& origin, const GravityBoardComponentFeature& feature);

    /// Whether the pieces under a cell are at rest, down to something that never gives way.
    bool HasStableFloor(const Cell& cell) const;

    /// Whether nothing can ever fall straight into an empty cell.
    bool HasStableCeiling(const Cell& cell) const;

    /// Whether gravity may move the piece in `from` into `to`.
    bool CanTransit(const Cell& from, const Cell& to) const;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    /// What gravity needs to know of a cell, found once.
    struct Place {
        Puzzle::Cell* Cell;
        INode* Node;
        IGravityFlowCellComponent* Flow;
        const ICellTypeCellComponent* Type;
        ISpawnerCellObject* OwnSpawner; // may have been released since

        IMoveCellObjectComponent* LastLeft = nullptr; // the last piece that fell out of the cell
        Time SpawnTime;
        bool IsSpawnQueued = false;
        mutable std::uint32_t LastSearch = 0;

        ISpawnerCellObject* Spawner() const;
    };

    enum class Probe { Stable, Unstable, LookFurther };
    using Edges = std::vector<IEdge*>;

    const Place& At(const Cell& cell) const;
    Place& At(const Cell& cell) { return const_cast<Place&>(std::as_const(*this).At(cell)); }

    void Scan();
    void Run(int count);
    void FillFromSpawner(Place& place);
    void FillFromNeighbour(Place& place);
    void Settle();

    Place* FindDonor(const Place& to);
    bool LeadsStraight(const IEdge& edge) const;
    bool LeadsAside(const IEdge& edge) const;
    bool CanMoveWithSlaves(Direction direction, const ICellObject& master) const;
    template <class Ask, class Next>
    bool HasStable(const Cell& start, Ask&& ask, Next&& next) const;

    void Drop(Place& from, const Place& to);
    void StartLeg(IMoveCellObjectComponent& move, Fixed timeFactor, std::span<const FixedVector2> points);

    const GravityBoardComponentFeature& feature;
    BoardState* state = nullptr;
    IStabilityBoardComponent* stability = nullptr;
    ILockToken* waitingLock = nullptr;

    std::vector<Place> places;   // in the order of the board's cells
    std::vector<Place*> actions; // places to fill, then null to settle
    std::size_t nextAction = 0;
    int tickIndex = 0;

    std::vector<IMoveCellObjectComponent*> waiting, falling, landed;

    mutable std::vector<const Place*> searched;
    mutable std::uint32_t searches = 0;
};

class GravityBoardComponentFeature
    : public BoardComponentFeature<GravityBoardComponentFeature, IGravityBoardComponent> {
public:
    static constexpr std::string_view Guid = "38855206-4390-428F-B52B-931A0C8330BC";

    /// Of every move that gravity starts.
    static constexpr Match3::MoveCause MoveCause{"gravity"};

    /// After so many cells a falling piece gets no faster.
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
