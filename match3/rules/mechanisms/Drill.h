/*
 * Declares a drill that is loaded with pieces, together with its record and its timing. The record
 * holds the order and the direction. The base class follows the order and reports through
 * OnTaken() and OnFilled(), from which the drill works out when to run. The drill keeps a
 * reference to its feature and reads the delays from it later, so the feature must outlive it.
 */
#pragma once

#include "base/Curve.h"
#include "match3/rules/mechanisms/Orders.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class DrillCellObjectFeature;
class IProjectileCellObjectComponent;

class DrillCellObjectData : public CellObjectData<DrillCellObjectData> {
public:
    static constexpr std::string_view Name = "Drill", Guid = "10DA42EF-602E-44ED-AFBE-472283194F51";
    Match3::Order Order;
    Match3::Direction Direction;

    explicit DrillCellObjectData(Match3::Order order = {}, Match3::Direction direction = Match3::Direction::Right)
        : Order(std::move(order)), Direction(direction) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        // Keep this order, since values are read back in the sequence in which they were written.
        s.AddAny(Order.Count, Order.UpdatePriority, Order.Goal, Direction);
    }

protected:
    // Drills with different orders or directions count as equal in content.
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Drill. When it has collected its pieces, it runs along its row or column and destroys everything there.
class IDrillCellObject : public OrderingElement<DrillCellObjectData> {
public:
    mutable Base::Signal<DeltaTime> Complete; // with the time until it runs

    IDrillCellObject(const Origin& origin, const DrillCellObjectFeature& feature);

    Match3::Direction Direction() const { return Data().Direction; }

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnTaken(const ICellObject& piece) override;
    void OnFilled() override;
    // Dying also releases the drill, and OnRelease() then frees the gravity lock.
    void OnDie() override { Release(); }
    void OnRelease() override;

private:
    void Run();
    void HitCell(CellPosition position);

    const DrillCellObjectFeature& feature;
    // Set once in the constructor and not checked for null afterwards.
    IProjectileCellObjectComponent* projectile;
    const std::shared_ptr<ReleasableLock> gravityLock = std::make_shared<ReleasableLock>();
    // Remembers the cells already hit, so that one run damages a cell only once.
    DamageOnceAoeDamageContext damaged;
    Time lastArrival; // when the last collected piece arrives
};

class DrillCellObjectFeature : public CellObjectFeature<DrillCellObjectFeature, IDrillCellObject> {
public:
    static constexpr std::string_view Guid = "581BEA56-971F-4881-9806-42A48A634CAF";
    ValueRef<DeltaTime> SetupDelay = DeltaTime(1000);
    // The height of the flight arc counts as well, so this value weighs at least twentyfold: 200
    // ms gives 4 seconds or more.
    ValueRef<DeltaTime> SetupDelayPerCell = DeltaTime(200); // for each cell that a piece flies
    // OffsetDelay also paces Run(): the protection ends after one such delay, the cells open after
    // two.
    ValueRef<DeltaTime> LifetimeTimeout = DeltaTime(2000), DamageDelay = DeltaTime(200), OffsetDelay = DeltaTime(200);
    ValueRef<DeltaTime> ReleaseTimeout = DeltaTime(100), ShakeDelay = DeltaTime(200); // not used yet
    ValueRef<Fixed> DamageSpeed = Fixed(15), OffsetSpeed = Fixed(15), ShakeSpeed = Fixed(15);
    ValueRef<Fixed> StartPositionOffset = Fixed(-5);
    ValueRef<Base::Curve> SpeedCurve = Base::Curve();
    std::shared_ptr<CellObjectGroupData> DefaultChipForGoal; // for drills that the editor places

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
