#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/movement/Direction.h"
#include "match3/rules/objectives/Tokens.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ConveyorCellObjectData : public CellObjectData<ConveyorCellObjectData> {
public:
    static constexpr std::string_view Name = "Conveyor", Guid = "B0BCCB53-F9CB-4551-AAF1-22A285861075";
    static constexpr int NewGrade = 2; // hits that a new parcel needs
    std::vector<Direction> Belt;       // direction of each cell, from the first one
    std::vector<std::int32_t> Parcels; // hits that each parcel needs

    explicit ConveyorCellObjectData(std::vector<Direction> belt = {})
        : Belt(std::move(belt)), Parcels(Belt.size(), NewGrade) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Belt, Parcels); }
};

class ConveyorParcelObjectiveCellObjectData : public CellObjectData<ConveyorParcelObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "ConveyorParcel", Guid = "F3D475C4-E0A5-47FD-B434-6DECCCB7AB5A";
};

class ConveyorParcelCellObjectFeature
    : public AutoObjectiveCellObjectFeature<ConveyorParcelCellObjectFeature, ConveyorParcelObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "272FE645-6DB0-4986-A76C-EC563F2EFD70";
};

class ConveyorCellObjectFeature;

/// Conveyor belt with a parcel in each cell. After each turn of the player, it moves all parcels one cell on, and the
/// last one to its first cell. Hits open the parcels. When all are open, the belt dies.
class IConveyorCellObject : public Element<ConveyorCellObjectData> {
public:
    struct Segment {
        Match3::Direction Direction;
        CellOffset Offset; // from the first segment

        /// Offset of the cell to which the segment leads.
        CellOffset Next() const { return Offset + ToOffset(Direction); }
    };
    struct Parcel {
        int Id;
        int Grade; // hits that it still needs; 0: open
    };

    mutable Base::Signal<> OnStartMove, OnStopMove;
    mutable Base::Signal<CellPosition, int /*segment*/> OnDamaged;
    mutable Base::Signal<int /*segment*/> ParcelGradeChanged; // only raised in the editor

    IConveyorCellObject(const Origin& origin, const ConveyorCellObjectFeature& feature);

    const std::vector<Segment>& Segments() const { return segments; }
    /// Parcels in the order of the segments on which they lie.
    const std::vector<Parcel>& Parcels() const { return parcels; }

    /// Whether the last segment leads to another cell of the belt.
    bool IsLooped() const;
    /// Returns -1 if the belt does not cover the cell.
    int FindSegmentIndexAtPosition(CellPosition position) const;

    bool IsMoving() const { return isMoving; }
    /// How far the parcels have got on their way to the next cell, from 0 to 1.
    Fixed MoveProgress() const;

    /// Seekers aim at single parcels, not at the middle of the belt.
    FixedVector2 AimPoint(const Cell& chosen) const override { return CenterOf(chosen); }

    /// Sets the hits that a parcel needs. For the editor. Returns false if the belt does not cover the cell.
    bool SetParcelGrade(CellPosition position, int grade);

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    int FindSegment(CellOffset offset) const;
    void StartMove();
    void ShiftParcels();
    void WatchPart(ICellObject& part);
    void UpdateSeekerLayer(ICellObject& part);
    void OnDamageApplied(const IHealthCellObjectComponent& health);

    const ConveyorCellObjectFeature& feature;
    std::vector<Segment> segments;
    std::vector<Parcel> parcels;
    int pendingMoves = 0;
    bool isMoving = false, isShifted = false;
    DeltaTime moveElapsed;
};

class ConveyorCellObjectFeature : public CellObjectFeature<ConveyorCellObjectFeature, IConveyorCellObject> {
public:
    static constexpr std::string_view Guid = "222CD8B8-8CE5-43B6-AA5F-EB681EAB57B9";
    ValueRef<DeltaTime> MoveTime = DeltaTime(600);
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(600); // how long its cells stay closed after its death
    std::shared_ptr<CellObjectGroupData> GoalCellObjectData;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
