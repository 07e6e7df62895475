#pragma once

#include "match3/rules/elements/Color.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ColorCellObjectComponentData;
class HealthCellObjectComponentData;
class IColorCellObjectComponent;
class IGravityFlowCellComponent;
class ShakableCellObjectComponentData;

class ChipCellObjectData : public CellObjectData<ChipCellObjectData> {
public:
    static constexpr std::string_view Name = "Chip", Guid = "B7968141-3B43-4D8F-8DF3-850A65103D4A";
    std::shared_ptr<ColorCellObjectComponentData> ColorComponent;
    std::shared_ptr<HealthCellObjectComponentData> Health;
    std::shared_ptr<ShakableCellObjectComponentData> Shakable;

    ChipCellObjectData() = default;

    /// As all chips of that colour begin.
    explicit ChipCellObjectData(Color color);

    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ChipCellObjectFeature;

/// The ordinary coloured piece. One match or explosion destroys it, and nothing falls into its cell while it dies.
class IChipCellObject : public CellObject<ChipCellObjectData> {
public:
    IChipCellObject(const Origin& origin, const ChipCellObjectFeature& feature);

    IColorCellObjectComponent& ColorComponent() { return colorComponent; }
    const IColorCellObjectComponent& ColorComponent() const { return colorComponent; }
    Match3::Color Color() const;

    /// For views: somebody else shows how it comes to the board.
    bool UseCustomFlyAnimation() const { return useCustomFlyAnimation; }
    void SetUseCustomFlyAnimation(bool value) { useCustomFlyAnimation = value; }

protected:
    void OnInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    const ChipCellObjectFeature& feature;
    IColorCellObjectComponent& colorComponent;
    IGravityFlowCellComponent* gravity = nullptr; // where it stands or last stood
    bool useCustomFlyAnimation = false;
};

class ChipCellObjectFeature : public CellObjectFeature<ChipCellObjectFeature, IChipCellObject> {
public:
    static constexpr std::string_view Guid = "E6B3104E-1E24-4DE7-8CF5-95BE06C049E2";

    /// How long nothing falls into the cell of a chip that has died.
    ValueRef<DeltaTime> DeathDuration = DeltaTime(333);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(DeathDuration);
    }

protected:
    IChipCellObject* Construct(const Origin& origin) const override;
};

} // namespace Puzzle::Match3
