/*
 * Defines boxes of two by two cells that differ in their record, their default health and the goal
 * piece they release. The template DonutsBox binds a record to a piece: its constructor passes the
 * health to SetUp, and later damage makes the base class call MakePiece. A damage rule shared by
 * these boxes keeps the opening hit from counting twice. Two of the features also offer an editor
 * tool that ties the box to its goal.
 */
#pragma once

#include "match3/rules/elements/HealthData.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/mechanisms/FilledBox.h"

namespace Puzzle::Match3 {

class DonutCellObjectData : public CellObjectData<DonutCellObjectData> {
public:
    static constexpr std::string_view Name = "Donut", Guid = "B0E29825-7783-4A12-9FAE-618990F3B6D7";
};

/// Donut from a donuts box. It dies as soon as it is on a board, even in the editor.
class IDonutCellObject : public EntityOf<IGoalToken, DonutCellObjectData> {
public:
    using EntityOf::EntityOf;

protected:
    // Replaces the default, which would keep the piece in the editor and would also spare one that
    // comes from another cell.
    bool IsUsedUp(const Cell*) const override { return true; }
};

class DonutCellObjectFeature : public CellObjectFeature<DonutCellObjectFeature, IDonutCellObject> {
public:
    static constexpr std::string_view Guid = "2E6BBF01-0FDF-4552-80A8-ED2E85862169";
};

class BoxTargetDartCellObjectData : public CellObjectData<BoxTargetDartCellObjectData> {
public:
    static constexpr std::string_view Name = "BoxTargetDart", Guid = "12881916-BD33-4FFC-85D7-8FB2D74E5584";
};
// Keeps the default of IGoalToken: the piece stays in the editor, and in a game it dies when it
// enters its first cell.
class BoxTargetDartCellObjectFeature
    : public CellObjectFeature<BoxTargetDartCellObjectFeature, EntityOf<IGoalToken, BoxTargetDartCellObjectData>> {
public:
    static constexpr std::string_view Guid = "E081D6FD-D8CF-40EE-B3B0-07BBD66A028A";
};

class DishWasherTargetDartCellObjectData : public CellObjectData<DishWasherTargetDartCellObjectData> {
public:
    static constexpr std::string_view Name = "DishWasherTargetDart", Guid = "07C76B7C-6120-4E9A-A000-4352C7F11F3E";
};
// Behaves like the piece above. Its own record type is what lets a goal tell the two apart.
class DishWasherTargetDartCellObjectFeature
    : public CellObjectFeature<DishWasherTargetDartCellObjectFeature,
                               EntityOf<IGoalToken, DishWasherTargetDartCellObjectData>> {
public:
    static constexpr std::string_view Guid = "1041F848-C97A-46CF-B759-20416912F23C";
};

/// Damage rule of donuts boxes: the hit that opens the box can't damage it again through its other cells.
class DonutDamageApplicator : public DamageApplicatorOf<DonutDamageApplicator> {
public:
    static constexpr std::string_view Guid = "ee215fcf-1f21-4491-b8fa-85d95c1d48de";

    DonutDamageApplicator() = default;
    DonutDamageApplicator(DamageType vulnerability, Match3::Fragility fragility, std::int32_t healthCapacity)
        : vulnerability(vulnerability), fragility(fragility), healthCapacity(healthCapacity) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        // The stored order differs from that of the members. It has to stay, or saved values would
        // be read into the wrong fields.
        s.AddAny(fragility.Fragile, fragility.StopFragileDamage, healthCapacity, vulnerability);
    }

private:
    DamageType vulnerability = DamageType::Invalid;
    Match3::Fragility fragility{false, false};
    // Apply looks for this value minus one to recognise the opening hit, so it must equal the
    // health with which the box starts.
    std::int32_t healthCapacity = 0;   // health of the closed box
    // Stays -1 until a hit leaves the health at one below the capacity.
    std::int32_t openingDamageId = -1; // id of the hit that has opened it
};

/// Box of two by two cells. The first point of damage opens it, and each further one releases a piece of the goal.
class IDonutsBoxCellObject : public IFilledBox {
protected:
    using IFilledBox::IFilledBox;
    // Left to the derived class, since only that one knows the record with the health. Call it
    // once: each call adds a health component and subscribes to its hits.
    void SetUp(std::int32_t health);
};

template <class TData, class TGoal>
class DonutsBox : public EntityOf<IDonutsBoxCellObject, TData> {
public:
    // Data() can be used in the body because the base class has already been built from the
    // origin.
    explicit DonutsBox(const Origin& origin) : EntityOf<IDonutsBoxCellObject, TData>(origin) {
        this->SetUp(this->Data().Health);
    }

protected:
    // Called anew for each piece, so no two pieces share a record.
    std::shared_ptr<ICellObjectData> MakePiece() const override { return std::make_shared<TGoal>(); }
};

/// Returns an editor tool that places a donuts box and updates the goal of the level.
std::shared_ptr<ICellObjectActions> DonutsBoxTool(std::shared_ptr<ICellObjectData> record,
                                                  std::shared_ptr<CellObjectGroupData> goal, std::string hint);

class DonutsBoxCellObjectData : public HealthData<DonutsBoxCellObjectData> {
public:
    static constexpr std::string_view Name = "DonutsBox", Guid = "727EABE4-2951-4F1B-A8F0-3A740153ACC7";
    // Of nine points, one opens the box and eight release a donut each.
    explicit DonutsBoxCellObjectData(std::int32_t health = 9) : HealthData(health) {}
};
class DonutsBoxCellObjectFeature
    : public CellObjectFeature<DonutsBoxCellObjectFeature, DonutsBox<DonutsBoxCellObjectData, DonutCellObjectData>> {
public:
    static constexpr std::string_view Guid = "744EDF2F-D5AE-4FE0-898A-248E562500EB";
};

class BoxWithTargetsCellObjectData : public HealthData<BoxWithTargetsCellObjectData> {
public:
    static constexpr std::string_view Name = "BoxWithTargets", Guid = "C927371E-50FE-4062-88F1-CAFB30876138";
    // Of eleven points, one opens the box and ten release a piece each.
    explicit BoxWithTargetsCellObjectData(std::int32_t health = 11) : HealthData(health) {}
};
class BoxWithTargetsCellObjectFeature
    : public CellObjectFeature<BoxWithTargetsCellObjectFeature,
                               DonutsBox<BoxWithTargetsCellObjectData, BoxTargetDartCellObjectData>> {
public:
    static constexpr std::string_view Guid = "A157B0FF-C180-4AE1-833C-D706DC8A3220";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // The goal must be for the same piece type that DonutsBox gets above, or the released
        // pieces would not match it.
        return {DonutsBoxTool(std::make_shared<BoxWithTargetsCellObjectData>(), GoalFor<BoxTargetDartCellObjectData>(),
                              "Боулинг")};
    }
};

class DishWasherCellObjectData : public HealthData<DishWasherCellObjectData> {
public:
    static constexpr std::string_view Name = "DishWasher", Guid = "61F0EF17-BA5E-4350-9FC2-7167080C2B5F";
    // Ten pieces, as the first of the eleven points only opens the box.
    explicit DishWasherCellObjectData(std::int32_t health = 11) : HealthData(health) {}
};
class DishWasherCellObjectFeature
    : public CellObjectFeature<DishWasherCellObjectFeature,
                               DonutsBox<DishWasherCellObjectData, DishWasherTargetDartCellObjectData>> {
public:
    static constexpr std::string_view Guid = "79929665-32A4-405C-BA93-5B8786988ED7";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // Box and goal have to change together here too: the goal names the piece type that this
        // box makes.
        return {DonutsBoxTool(std::make_shared<DishWasherCellObjectData>(),
                              GoalFor<DishWasherTargetDartCellObjectData>(), "Посудомойка")};
    }
};

} // namespace Puzzle::Match3
