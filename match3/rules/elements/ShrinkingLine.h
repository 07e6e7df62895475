#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/movement/Direction.h"

#include <memory>
#include <string>

// Shrinking lines: besides its own cell, such an element covers as many cells as it has health. Each hit makes the
// line shorter.
namespace Puzzle::Match3 {

template <class Self>
class ShrinkingLineData : public HealthData<Self> {
public:
    Match3::Direction Direction;

    explicit ShrinkingLineData(std::int32_t health = 1, Match3::Direction direction = Match3::Direction::Bottom)
        : HealthData<Self>(health), Direction(direction) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        HealthData<Self>::Serialize(s);
        s.AddAny(Direction);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

struct ShrinkingLineTimes {
    // Time for which nothing falls into a cell that the line has left: ReleaseTime for its own cell at the end,
    // SlaveReleaseTime for the others. If a hit frees several cells, they open one after the other: the second one
    // takes twice this time, the third one three times.
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(500), SlaveReleaseTime = DeltaTime(300);
};

class IShrinkingLine : public IElement {
public:
    mutable Base::Signal<> Damaged; // after each hit, when the line is shorter already
    mutable Base::Signal<> CoveredChanged;

    virtual Match3::Direction Direction() const = 0;

    /// Whether another object lies on the line's own cell.
    bool Covered() const { return isCovered; }

    /// Returns the last cell of the line.
    CellPosition GetLastSlaveObjectPosition() const;

    /// Seekers always fly to the line's own cell.
    FixedVector2 AimPoint(const Cell& chosen) const override { return CenterOf(Owner() ? *Owner() : chosen); }

    void AddState(StateDigest& digest) const override;

protected:
    IShrinkingLine(const Origin& origin, const ShrinkingLineTimes& times) : IElement(origin), times(times) {}
    void SetUp(std::int32_t health, Match3::Direction direction, DamageType vulnerability);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    void OnDamageApplied(int health);
    void CloseCell(Cell* cell, DeltaTime duration);
    void UpdateCovered();

    const ShrinkingLineTimes& times;
    Time lastRelease; // time at which the last closed cell opens
    bool isCovered = false;
    Base::Connections cellEvents;
};

template <class TData>
class ShrinkingLine : public EntityOf<IShrinkingLine, TData> {
public:
    ShrinkingLine(const Origin& origin, const auto& feature) : EntityOf<IShrinkingLine, TData>(origin, feature) {
        this->SetUp(this->Data().Health, this->Data().Direction, feature.Vulnerability);
    }
    Match3::Direction Direction() const override { return this->Data().Direction; }
};

/// Tool of the level editor: a drag along a row or column places a line, which begins at the first cell of the drag.
class ShrinkingLineTool : public OnOffMasterCellObjectFeatureControl {
public:
    using Make = std::function<std::shared_ptr<ICellObjectData>(int health, Direction direction)>;

    ShrinkingLineTool(EntityTypeId kind, std::string hint, Make make);

    bool Increment(Cell&) override { return false; }
    bool Connect(Cell& inCell, Cell& outCell) override;

private:
    const Make make;
};

/// Base for the features of these elements. The derived class says which hits damage the element:
///
///     class ShredderCellObjectFeature
///         : public ShrinkingLineFeature<ShredderCellObjectFeature, ShredderCellObjectData> {
///     public:
///         static constexpr std::string_view Guid = "…", EditorHint = "…";
///         static constexpr DamageType Vulnerability = DamageType::Explosion | DamageType::MatchSibling;
///     };
template <class Self, class TData>
class ShrinkingLineFeature : public CellObjectFeature<Self, ShrinkingLine<TData>>, public ShrinkingLineTimes {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, ShrinkingLine<TData>>::Serialize(s);
        s.AddAny(ReleaseTime, SlaveReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {std::make_shared<ShrinkingLineTool>(
            this->EntityType(), std::string(Self::EditorHint),
            [](int health, Direction direction) { return std::make_shared<TData>(health, direction); })};
    }
};

} // namespace Puzzle::Match3
