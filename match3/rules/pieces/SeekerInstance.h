#pragma once

#include "match3/rules/pieces/FlightPaths.h"
#include "match3/rules/pieces/SpecialPiece.h"

namespace Puzzle::Match3 {

class IColorlessSeekerCellObject;
class ITargetsManagerBoardComponent;

class ColorlessSeekerInstanceCellObjectData : public CellObjectData<ColorlessSeekerInstanceCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessColorlessSeekerInstance",
                                      Guid = "47B550DF-74B1-4884-AC8C-916CE8D5ADD5";
    std::shared_ptr<ICellObjectData> Cargo;
    std::int32_t ComboIndex, ComboCount; // index among those that start together, and their number

    explicit ColorlessSeekerInstanceCellObjectData(std::shared_ptr<ICellObjectData> cargo = nullptr,
                                                   std::int32_t comboIndex = 0, std::int32_t comboCount = 1)
        : Cargo(std::move(cargo)), ComboIndex(comboIndex), ComboCount(comboCount) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cargo, ComboIndex, ComboCount); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class ColorlessSeekerInstanceCellObjectFeature;

/// Older kind of helicopter, which never changes its target. Only old levels have it.
class IColorlessSeekerInstanceCellObject : public SpecialPiece<ColorlessSeekerInstanceCellObjectData> {
public:
    IColorlessSeekerInstanceCellObject(const Origin& origin, const ColorlessSeekerInstanceCellObjectFeature& feature)
        : SpecialPiece(origin), feature(feature) {}

    CellPosition Source() const { return source; }
    CellPosition Target() const { return target ? target->Position() : CellPosition(); }
    DeltaTime Time() const { return flightTime; }
    std::shared_ptr<const IPath> Path() const { return flightPath.Path; }
    /// Distance along the path at which the final arc begins.
    Fixed PathKeyframe() const { return flightPath.Keyframe; }
    /// Seeker that has sent it, or null.
    const IColorlessSeekerCellObject* Base = nullptr;

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    CellPosition ChooseTarget() const;
    void Strike();

    const ColorlessSeekerInstanceCellObjectFeature& feature;
    ITargetsManagerBoardComponent* targets = nullptr;
    CellPosition source;
    Cell* target = nullptr;
    SeekerPath flightPath;
    DeltaTime flightTime;
};

class ColorlessSeekerInstanceCellObjectFeature
    : public CellObjectFeature<ColorlessSeekerInstanceCellObjectFeature, IColorlessSeekerInstanceCellObject> {
public:
    static constexpr std::string_view Guid = "CA17750A-A4FD-4939-96D7-44E1B9B04393";
    ValueRef<Fixed> FlyOffset = Fixed(3);                                 // cells that it flies ahead before it turns
    ValueRef<int> FlyAngleStart = 45, FlyAngleEnd = -40, FlyAngular = 90; // degrees; FlyAngular: degrees per second
    ValueRef<Fixed> FlyLinear = Fixed(3);                                 // cells per second
    /// Milliseconds from the appearance of the helicopter to its start. Merged: if several start together.
    ValueRef<int> FlyAnimationOverhead = 600, FlyAnimationOverheadMerged = 600;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(FlyOffset, FlyAngleStart, FlyAngleEnd, FlyAngular, FlyLinear);
        s.AddAny(FlyAnimationOverhead, FlyAnimationOverheadMerged);
    }
};

} // namespace Puzzle::Match3
