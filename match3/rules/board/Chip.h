#pragma once

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Element.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Component records of a coloured piece that a single match or explosion destroys.
struct ColoredPieceParts {
    std::shared_ptr<ColorCellObjectComponentData> ColorComponent;
    std::shared_ptr<HealthCellObjectComponentData> Health;
    std::shared_ptr<ShakableCellObjectComponentData> Shakable;

    ColoredPieceParts() = default;

    /// Creates the default records of a new piece of that colour.
    explicit ColoredPieceParts(Color color);

    friend bool operator==(const ColoredPieceParts& a, const ColoredPieceParts& b);
};

template <class Self>
class ColoredPieceData : public CellObjectData<Self>, public ColoredPieceParts {
public:
    ColoredPieceData() = default;
    explicit ColoredPieceData(Color color) : ColoredPieceParts(color) {}

    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {ColorComponent, Health, Shakable};
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ColorComponent, Health, Shakable); }

protected:
    bool EqualsByContent(const IEntityData& other) const override {
        return static_cast<const ColoredPieceParts&>(*this) == static_cast<const Self&>(other);
    }
};

/// Coloured piece that falls and can be swapped. While the piece dies, nothing falls into its cell.
class IColoredPiece : public IElement {
public:
    IColorCellObjectComponent& ColorComponent() { return *colorComponent; }
    const IColorCellObjectComponent& ColorComponent() const { return *colorComponent; }
    Match3::Color Color() const { return colorComponent->Color(); }

protected:
    using IElement::IElement;
    void SetUp(ColoredPieceParts parts, const ValueRef<DeltaTime>& deathDuration);

private:
    IColorCellObjectComponent* colorComponent = nullptr;
};

class ChipCellObjectData : public ColoredPieceData<ChipCellObjectData> {
public:
    static constexpr std::string_view Name = "Chip", Guid = "B7968141-3B43-4D8F-8DF3-850A65103D4A";
    using ColoredPieceData::ColoredPieceData;
};

class ChipCellObjectFeature;

/// Chip: the ordinary coloured piece. If a match destroys a chip that a goal collects, nothing falls into its cell
/// until the chip has started its flight to the goal.
class IChipCellObject : public EntityOf<IColoredPiece, ChipCellObjectData> {
public:
    IChipCellObject(const Origin& origin, const ChipCellObjectFeature& feature);

    /// For views only: how the chip flies to its cell if ICellObjectIssuanceBoardComponent has created it. True: like a
    /// cannon's shot; false: like a booster.
    bool UseCustomFlyAnimation() const { return useCustomFlyAnimation; }
    void SetUseCustomFlyAnimation(bool value) { useCustomFlyAnimation = value; }

    void Die() override;

protected:
    void OnInit() override;

private:
    void HoldCellUntilCollected();

    bool useCustomFlyAnimation = false;
};

class ChipCellObjectFeature : public CellObjectFeature<ChipCellObjectFeature, IChipCellObject> {
public:
    static constexpr std::string_view Guid = "E6B3104E-1E24-4DE7-8CF5-95BE06C049E2";

    /// Time for which nothing falls into the cell of a destroyed chip.
    ValueRef<DeltaTime> DeathDuration = DeltaTime(333);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(DeathDuration);
    }

protected:
    IChipCellObject* Construct(const Origin& origin) const override;
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
