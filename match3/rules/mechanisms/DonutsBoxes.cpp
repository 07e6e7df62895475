#include "match3/rules/mechanisms/DonutsBoxes.h"

#include "match3/rules/mechanisms/BigBoxes.h"
#include "match3/rules/movement/Mass.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

void IGoalToken::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    ICellObject::OnChangeOwner(oldOwner, newOwner);
    if (!newOwner || oldOwner || game.IsEditorMode()) return;
    game.InternalInvoke([this] {
        if (!IsReleased()) Die();
    });
}

DamageResult DonutDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (!HasAny(DamageType::Explosion | DamageType::MatchSibling, damage.Type) || damage.Id == openedBy)
        return DamageResult::DamageNotApplied;
    const DamageResult result = Fragility().Take(health, damage);
    if (health == healthCapacity - 1) openedBy = damage.Id;
    return result;
}

void IDonutsBoxCellObject::SetUp(std::int32_t newHealth) {
    health = maxHealth = newHealth;
    const auto* component = Add<IHealthCellObjectComponent>(newHealth, DonutDamageApplicator(newHealth));
    connections += component->DamageApplied.Subscribe([this](const auto& hit, auto&) { OnHit(hit.Health()); });
    Add<IMassCellObjectComponent>();
    AddSeekerTargetByHits();
    Cover(TwoByTwo);
    PinCell();
    RefuseUpperLayers();
}

void IDonutsBoxCellObject::OnHit(int newHealth) {
    auto& seen = *GetComponent<IRichSeekerTargetCellObjectComponent>();
    for (bool isFirst = true; health > newHealth; --health, isFirst = false) {
        if (!isFirst) seen.ShowNextLayer(); // once is done with each hit
        if (health == maxHealth) continue;
        if (ICellObject* goal = game.Factory().Build(*MakeGoal())) Owner()->Attach(*goal);
    }
}

void IDonutsBoxCellObject::AddState(StateDigest& digest) const {
    IElement::AddState(digest);
    digest.Add(health);
}

std::shared_ptr<ICellObjectActions> DonutsBoxTool(std::shared_ptr<ICellObjectData> first,
                                                  std::shared_ptr<CellObjectGroupData> goal, std::string hint) {
    const EntityTypeId kind = first->EntityTypeId();
    return std::make_shared<GoalKeepingTool<OnOffMasterCellObjectFeatureControl>>(
        SourcedGoal{first->TypeId(), std::move(goal)}, kind, SlaveCellObjectData().EntityTypeId(), std::move(first),
        std::move(hint));
}

} // namespace Puzzle::Match3
