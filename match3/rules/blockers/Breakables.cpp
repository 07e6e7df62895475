#include "match3/rules/blockers/Breakables.h"

#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void IBreakable::SetUp(std::int32_t health, const ValueRef<DeltaTime>& releaseTime) {
    Add<IMassCellObjectComponent>(/*blockDiagonalMove*/ true);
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
    Add<IMassCellObjectComponent>(/*blockDiagonalMove*/ true);
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
}

IWoodLogCellObject::IWoodLogCellObject(const Origin& origin, const WoodLogCellObjectFeature& feature)
    : Element(origin) {
    Add<IHealthCellObjectComponent>(
        Data().Health, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IMassCellObjectComponent>(/*blockDiagonalMove*/ true);
    Add<IMoveCellObjectComponent>();
    AddSeekerTargetByHealth();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> WoodLogCellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(), std::make_shared<WoodLogCellObjectData>(MaxHealth), "Бревно")};
}

IBoxWithGemCellObject::IBoxWithGemCellObject(const Origin& origin, const BoxWithGemCellObjectFeature& feature)
    : Element(origin, /*priority*/ 1) {
    constexpr int fullHealth = BoxWithGemCellObjectData::MaxHealth;
    PredicateCompositeDamageApplicator applicator;
    applicator
        .Add([](int health) { return health >= fullHealth; },
             std::make_shared<DefaultDamageApplicator>(DamageType::Explosion))
        .Add([](int health) { return health < fullHealth; },
             std::make_shared<DefaultDamageApplicator>(DamageType::Explosion | DamageType::Match |
                                                       DamageType::MatchSibling));
    Add<IMassCellObjectComponent>(/*blockDiagonalMove*/ true);
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(fullHealth, std::move(applicator));
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void BoxWithGemCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> BoxWithGemCellObjectFeature::GetEditorActions(Game&) const {
    const SourcedGoal goal{.Source = BoxWithGemCellObjectData::Name,
                           .Goal = GoalFor<BoxWithGemCellObjectData>(),
                           .IsAddedWithSource = true};
    return {std::make_shared<GoalKeepingTool<OnOffCellObjectFeatureControl>>(
        goal, EntityType(), std::make_shared<BoxWithGemCellObjectData>(), "Шкатулка с камнем")};
}

} // namespace Puzzle::Match3
