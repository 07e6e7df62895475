#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/objectives/Tokens.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ConveyorCellObjectFeature;

class ConveyorCellObjectData : public CellObjectData<ConveyorCellObjectData> {
public:
    static constexpr std::string_view Name = "Conveyor", Guid = "B0BCCB53-F9CB-4551-AAF1-22A285861075";
    std::vector<Direction> Belt;       // where each segment leads, from the first one on
    std::vector<std::int32_t> Parcels; // how many hits the one on each segment takes

    ConveyorCellObjectData() = default;
    explicit ConveyorCellObjectData(std::vector<Direction> belt) : Belt(std::move(belt)), Parcels(Belt.size(), 2) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Belt, Parcels); }
};

/// A belt that carries parcels one cell on at the end of each turn. Hits open them, and without any it goes.
class IConveyorCellObject : public Element<ConveyorCellObjectData> {
public:
    struct Segment {
        Match3::Direction Direction;
        CellOffset Offset; // from its own cell
    };
    struct Parcel {
        int Id, Grade;
    };

    mutable Base::Signal<> StartMove, StopMove;
    mutable Base::Signal<int /*segment*/> Damaged;

    IConveyorCellObject(const Origin& origin, const ConveyorCellObjectFeature& feature);

    const std::vector<Segment>& Segments() const { return segments; }
    /// In the order of the segments that they lie on.
    const std::vector<Parcel>& Parcels() const { return parcels; }
    DeltaTime MoveTime() const;

    /// Whether the last segment leads to another one. Otherwise parcels that leave it come back at the first.
    bool IsLooped() const;
    int FindSegment(CellPosition position) const; // or -1

    void AddState(StateDigest& digest) const override;

protected:
    void OnPreInit() override;
    void OnInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    void Move();
    void ShiftParcels();
    void Hit(const ICellObject& part);
    void UpdateLayers();
    std::vector<ICellObject*> Parts();

    const ConveyorCellObjectFeature& feature;
    std::vector<Segment> segments;
    std::vector<Parcel> parcels;
    int movesToCome = 0;
    bool isMoving = false;
};

class ConveyorCellObjectFeature : public CellObjectFeature<ConveyorCellObjectFeature, IConveyorCellObject> {
public:
    static constexpr std::string_view Guid = "222CD8B8-8CE5-43B6-AA5F-EB681EAB57B9";
    ValueRef<DeltaTime> MoveTime = DeltaTime(600);
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(600); // for which nothing falls into its cells when it is gone
    std::shared_ptr<CellObjectGroupData> GoalCellObjectData;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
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

} // namespace Puzzle::Match3
