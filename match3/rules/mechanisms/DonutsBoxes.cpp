/*
 * Makes boxes whose first hit only opens them. SetUp gives a box its health, its damage rule and
 * its pieces; Apply then judges each hit before the box releases anything.
 */
#include "match3/rules/mechanisms/DonutsBoxes.h"

#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

DamageResult DonutDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (!HasAny(vulnerability, damage.Type)) return DamageResult::DamageNotApplied;
    if (!fragility.IsHurtByEmptyHit(damage) && damage.Id == openingDamageId) return DamageResult::DamageNotApplied;
    const DamageResult result = fragility.Take(health, damage);
    // With a capacity of 9, the hit that leaves 8 is remembered, so the check above rejects it
    // when it returns through another cell.
    if (health == healthCapacity - 1) openingDamageId = damage.Id;
    return result;
}

void IDonutsBoxCellObject::SetUp(std::int32_t health) {
    constexpr DamageType damageTypes = DamageType::Explosion | DamageType::MatchSibling;
    // One piece fewer than health: 9 points hold 8 pieces.
    Fill(*Add<IHealthCellObjectComponent>(health, DonutDamageApplicator(damageTypes, {}, health)), health - 1);
    BlockCells(TwoByTwo);
}

std::shared_ptr<ICellObjectActions> DonutsBoxTool(std::shared_ptr<ICellObjectData> record,
                                                  std::shared_ptr<CellObjectGroupData> goal, std::string hint) {
    const EntityTypeId kind = record->EntityTypeId();
    return std::make_shared<GoalKeepingTool<OnOffMasterCellObjectFeatureControl>>(
        SourcedGoal{record->TypeId(), std::move(goal)}, kind, SlaveCellObjectData().EntityTypeId(), std::move(record),
        std::move(hint));
}

} // namespace Puzzle::Match3
