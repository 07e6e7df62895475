#include "match3/rules/board/Chip.h"

#include "match3/rules/elements/Fusion.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/Collect.h"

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

bool ChipCellObjectData::EqualsByContent(const IEntityData& other) const {
    const auto& chip = static_cast<const ChipCellObjectData&>(other);
    const auto areEqual = [](const auto& a, const auto& b) { return a ? a->Equals(b.get()) : !b; };
    return areEqual(ColorComponent, chip.ColorComponent) && areEqual(Health, chip.Health) &&
           areEqual(Shakable, chip.Shakable);
}

IChipCellObject* ChipCellObjectFeature::Construct(const Origin& origin) const {
    // Whatever else a level says of a chip, only its colour counts.
    const auto& stored = static_cast<const ChipCellObjectData&>(*origin.Data);
    const Color color = stored.ColorComponent ? stored.ColorComponent->Color : Color();
    return CellObjectFeature::Construct({*this, std::make_shared<ChipCellObjectData>(color), origin.Game, origin.Id});
}

IChipCellObject::IChipCellObject(const Origin& origin, const ChipCellObjectFeature& feature)
    : Element(origin), colorComponent(*Add<IColorCellObjectComponent>(Data().ColorComponent)) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(Data().Health);
    Add<IFusionCellObjectComponent>();
    Add<IShakableCellObjectComponent>(Data().Shakable);
    Add<IRichSeekerTargetCellObjectComponent>();
    CloseCellsAfterDeath(feature.DeathDuration);
}

void IChipCellObject::OnInit() {
    Element::OnInit();
    GetComponent<IRichSeekerTargetCellObjectComponent>()->Validator =
        RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>());
}

void IChipCellObject::Die() {
    const auto& hit = GetComponent<IHealthCellObjectComponent>()->LastDamage();
    if (!IsDead() && hit && dynamic_cast<const MatchDamageCustomData*>(hit->CustomData)) HoldCellUntilCollected();
    Element::Die();
}

void IChipCellObject::HoldCellUntilCollected() {
    auto* collect = game.Board().GetComponent<ICollectBoardComponent>();
    if (!collect) return;
    const auto lock = std::make_shared<ReleasableLock>();
    if (auto* flow = Owner() ? Owner()->GetComponent<IGravityFlowCellComponent>() : nullptr) flow->Lock(lock);
    collect->RegisterCollectLock(ShareData(), lock);
}

} // namespace Puzzle::Match3
