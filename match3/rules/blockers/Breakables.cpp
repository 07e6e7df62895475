#include "match3/rules/blockers/Breakables.h"

#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void IBreakable::SetUp(std::int32_t health, const ValueRef<DeltaTime>& releaseTime) {
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(
        health, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
    CloseCellsAfterDeath(releaseTime);
}

void INut::SetUp(std::int32_t health) {
    Add<IHealthCellObjectComponent>(health, DefaultDamageApplicator(DamageType::Explosion));
    Add<IMoveCellObjectComponent>();
    Add<IMassCellObjectComponent>(true);
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
}

IWoodLogCellObject::IWoodLogCellObject(const Origin& origin, const WoodLogCellObjectFeature& feature)
    : Element(origin) {
    Add<IHealthCellObjectComponent>(
        Data().Health, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    AddSeekerTargetByHealth();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> WoodLogCellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(), std::make_shared<WoodLogCellObjectData>(MaxHealth), "Бревно")};
}

} // namespace Puzzle::Match3
