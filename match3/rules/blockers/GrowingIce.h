#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/Parameters.h"

namespace Puzzle::Match3 {

class GrowingIceCellObjectData : public CellObjectData<GrowingIceCellObjectData> {
public:
    static constexpr std::string_view Name = "GrowingIce", Guid = "57B69486-31E2-4923-8DC7-A091344EAE59";

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class GrowingIceCellObjectFeature;

/// Growing ice: fills its cell. After each turn in which no growing ice was hit, it spreads to one more cell.
class IGrowingIceCellObject : public Element<GrowingIceCellObjectData> {
public:
    IGrowingIceCellObject(const Origin& origin, const GrowingIceCellObjectFeature& feature);
};

class GrowingIceCellObjectFeature : public CellObjectFeature<GrowingIceCellObjectFeature, IGrowingIceCellObject> {
public:
    static constexpr std::string_view Guid = "F93C028B-2518-4FFF-AB68-3D2ECA7CE977";
    ValueRef<DeltaTime> ReleaseTime; // nothing falls into its cell for this time after it broke
    std::int32_t MaxHealthForIceCell = 1;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class GrowingIceBoardComponentData : public BoardComponentData<GrowingIceBoardComponentData> {
public:
    static constexpr std::string_view Name = "GrowingIceArray", Guid = "F8709FB0-90A2-4FC7-A420-338EADA61803";
};

class GrowingIceBoardComponentFeature;

/// Keeps the positions of all growing ice, and lets it spread to neighbouring cells that are empty or have a chip or
/// tile on top.
class IGrowingIceBoardComponent : public BoardComponent<GrowingIceBoardComponentData> {
public:
    mutable Base::Signal<CellPosition> OnIceAdded, OnIceRemoved;

    IGrowingIceBoardComponent(const Origin& origin, const GrowingIceBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature), random(game.RandomSeed()) {}

    const std::vector<CellPosition>& IcePositions() const { return positions; }

    /// Adds ice to one cell, unless any growing ice was hit in the turn that ended before `turnEnd`.
    void TryGrowIce(Time turnEnd = Time::Infinity);

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnPreInit() override;
    void OnInit() override;

private:
    void ReplaceWithIce(Cell& cell);
    std::vector<Cell*> FindCellsForIce();

    const GrowingIceBoardComponentFeature& feature;
    std::vector<CellPosition> positions;
    EntropySource random;           // own random numbers, so that the ice doesn't change which chips fall
    Time firstHit = Time::Infinity; // of growing ice in the current turn; infinity: none
    Time lastHit = Time::Infinity;  // of growing ice in the whole level; infinity: none
    ActionScheduler actions;
};

class GrowingIceBoardComponentFeature
    : public BoardComponentFeature<GrowingIceBoardComponentFeature, IGrowingIceBoardComponent> {
public:
    static constexpr std::string_view Guid = "DA4DB965-4AB1-4EF8-9911-BEBEA92BB600";
    Puzzle::EntityTypeId CellFeatureTypeId = GrowingIceCellObjectData().EntityTypeId();
    std::shared_ptr<ICellObjectData> IceCellObjectData = std::make_shared<GrowingIceCellObjectData>(); // new ice
    ValueRef<DeltaTime> FrozenObjectDeadDuration; // time after which a chip that was frozen disappears

    bool WorkInEditor() const override { return true; }

protected:
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

/// Marks elements that grow. Stored rule sets may contain it, but nothing reads it.
class GrowableFeatureParameter : public Parameter<GrowableFeatureParameter> {
public:
    static constexpr std::string_view Guid = "C5403137-8782-49CE-84DB-ACF80D8E1CCA";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

} // namespace Puzzle::Match3
