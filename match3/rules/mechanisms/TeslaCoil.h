#pragma once

#include "match3/rules/elements/HealthData.h"
#include "match3/rules/pieces/SpecialPiece.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class TeslaCoilCellObjectFeature;

class TeslaCoilCellObjectData : public HealthData<TeslaCoilCellObjectData> {
public:
    static constexpr std::string_view Name = "TeslaCoil", Guid = "9704b4bf-61e4-4d5f-b396-26e8c4a5cd2f";
    using HealthData::HealthData;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Tesla coil. When it is destroyed, it gives all pieces of the second most common colour the most common one.
class ITeslaCoilCellObject : public SpecialPiece<TeslaCoilCellObjectData> {
public:
    mutable Base::Signal<Color /*that will be gone*/> OnStartDistribution;
    mutable Base::Signal<const ICellObject&, DeltaTime /*of its line*/> OnStartRepaintCellObject; // for each piece
    mutable Base::Signal<const ICellObject&> OnEndRepaintCellObject;
    mutable Base::Signal<> OnStartDie;

    ITeslaCoilCellObject(const Origin& origin, const TeslaCoilCellObjectFeature& feature);

protected:
    void OnDie() override;
    void OnRelease() override;

private:
    void ChooseColors();
    void StartRepainting(Color from, Color to);
    void Repaint(const std::vector<ICellObject*>& pieces, Color color);
    void Finish();

    const TeslaCoilCellObjectFeature& feature;
    const std::shared_ptr<ReleasableLock> repaintLock = std::make_shared<ReleasableLock>(); // input and both colours
};

class TeslaCoilCellObjectFeature : public CellObjectFeature<TeslaCoilCellObjectFeature, ITeslaCoilCellObject> {
public:
    static constexpr std::string_view Guid = "a68bb4f3-f73e-4aff-b9b6-f9b093d3edb9";
    std::int32_t MaxHealth = 9;                                        // of coils that the editor places
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(1000);                 // minimum time in which nothing falls there
    ValueRef<DeltaTime> DelayBeforeStartDistribution = DeltaTime(500); // from its death
    ValueRef<DeltaTime> DelayBeforeStartRepainting = DeltaTime(1000);  // from its death
    ValueRef<DeltaTime> LineBuildTime = DeltaTime(2000), IntervalBetweenLines = DeltaTime(20);

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
