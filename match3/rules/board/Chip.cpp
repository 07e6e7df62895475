#include "match3/rules/board/Chip.h"

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

ChipCellObjectData::ChipCellObjectData(Color color)
    : ColorComponent(std::make_shared<ColorCellObjectComponentData>(color)),
      Health(std::make_shared<HealthCellObjectComponentData>(
          1, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match, {false, false}))),
      Shakable(std::make_shared<ShakableCellObjectComponentData>()) {}

std::vector<std::shared_ptr<ICellObjectComponentData>> ChipCellObjectData::BuildComponents() const {
    return {ColorComponent, Health, Shakable};
}

void ChipCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ColorComponent, Health, Shakable);
}

IChipCellObject* ChipCellObjectFeature::Construct(const Origin& origin) const {
    // Whatever else a level says of a chip, only its colour counts.
    const auto& stored = static_cast<const ChipCellObjectData&>(*origin.Data);
    const Color color = stored.ColorComponent ? stored.ColorComponent->Color : Color();
    return CellObjectFeature::Construct({*this, std::make_shared<ChipCellObjectData>(color), origin.Game, origin.Id});
}

IChipCellObject::IChipCellObject(const Origin& origin, const ChipCellObjectFeature& feature)
    : CellObject(origin), feature(feature), colorComponent(*Add<IColorCellObjectComponent>(Data().ColorComponent)) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(Data().Health);
    Add<IFusionCellObjectComponent>();
    Add<IShakableCellObjectComponent>(Data().Shakable);
    Add<IRichSeekerTargetCellObjectComponent>();
}

Color IChipCellObject::Color() const { return colorComponent.Color(); }

void IChipCellObject::OnInit() {
    CellObject::OnInit();
    GetComponent<IRichSeekerTargetCellObjectComponent>()->Validator =
        RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>());
}

void IChipCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    CellObject::OnChangeOwner(oldOwner, newOwner);
    if (newOwner) gravity = newOwner->GetComponent<IGravityFlowCellComponent>();
}

void IChipCellObject::OnDie() {
    if (gravity) gravity->Lock(feature.DeathDuration.Value());
    CellObject::OnDie();
}

} // namespace Puzzle::Match3
