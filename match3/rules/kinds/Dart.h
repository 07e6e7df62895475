#pragma once

#include "match3/rules/board/Chip.h"
#include "puzzle/movement/Path.h"

namespace Puzzle::Match3 {

class DartCellObjectData : public CellObjectData<DartCellObjectData> {
public:
    static constexpr std::string_view Name = "Dart", Guid = "DA7DFC87-9B91-4B18-BC3A-3B303F3598D8";
    Match3::Color Color;
    std::int32_t Health;

    explicit DartCellObjectData(Match3::Color color = {}, std::int32_t health = 1) : Color(color), Health(health) {}
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class DartCellObjectFeature;

/// Coloured piece that matches like a chip. When it is destroyed, it flies to the next target of the shooting range and
/// knocks it down.
class IDartCellObject : public EntityOf<IColoredPiece, DartCellObjectData> {
public:
    mutable Base::Signal<const std::shared_ptr<const IPath>& /*from its cell*/, DeltaTime> StartFlyToTarget;

    IDartCellObject(const Origin& origin, const DartCellObjectFeature& feature);

protected:
    void OnDie() override;

private:
    const DartCellObjectFeature& feature;
};

class DartCellObjectFeature : public CellObjectFeature<DartCellObjectFeature, IDartCellObject> {
public:
    static constexpr std::string_view Guid = "DB687BB5-F9CE-48AE-B91D-A809D52CA12F";
    ValueRef<Fixed> FlyOffset = Fixed(0); // cells that the dart flies straight ahead before it turns
    ValueRef<int> FlyAngleStart = 45, FlyAngleEnd = -40, FlyAngular = 90; // degrees; FlyAngular: degrees per second
    ValueRef<Fixed> FlyLinear = Fixed(3);                                 // cells per second
    ValueRef<int> FlyAnimationOverhead = 600, FlyAnimationOverheadMerged = 600; // ms until it flies; Merged: not used
    ValueRef<DeltaTime> DeathDuration = DeltaTime(333); // how long nothing falls into its cell after the flight

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
