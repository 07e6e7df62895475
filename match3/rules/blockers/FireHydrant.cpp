/*
 * Keeps a dead hydrant on the board until its explosion is over. Hits pass through
 * FireHydrantDamageApplicator before they cost health. When the hydrant dies, OnDie() launches the
 * explosion and wakes the object, and OnTick() releases it once the explosion is done.
 */
#include "match3/rules/blockers/FireHydrant.h"

#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/movement/Mass.h"

#include <utility>

namespace Puzzle::Match3 {

DamageResult FireHydrantDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    // Comes first, so that a hit of another type doesn't change the stored id.
    if (!HasAny(vulnerability, damage.Type)) return DamageResult::DamageNotApplied;
    // Ids 7, 7, 8 let two hits through, but 7, 8, 7 let three through, since only the last id is
    // kept. An empty hit that hurts skips this check and leaves the stored id alone.
    if (!fragility.IsHurtByEmptyHit(damage) && std::exchange(lastDamageId, damage.Id) == damage.Id)
        return DamageResult::DamageNotApplied;
    return fragility.Take(health, damage);
}

IFireHydrantCellObject::IFireHydrantCellObject(const Origin& origin, const FireHydrantCellObjectFeature& feature)
    : Element(origin), model(*feature.FireHydrantCellObjectModel), explosion(*Add<IExplosionComponent>()) {
    constexpr DamageType damageTypes = DamageType::Explosion | DamageType::Match | DamageType::MatchSibling;
    Add<IHealthCellObjectComponent>(Data().Health,
                                    FireHydrantDamageApplicator(damageTypes, {.StopFragileDamage = false}));
    Add<IMassCellObjectComponent>();
    PinCell();
    Cover(TwoByTwo);
    RefuseUpperLayers();
}

/// Does not call the base version, which would release the hydrant at once: OnTick() does that after the explosion.
void IFireHydrantCellObject::OnDie() {
    UnpinCell();
    const auto area = Offsets2D::FromRadiusSquare(model.ExplosionRadius * model.ExplosionRadius);
    // The centre is shifted by half a cell both ways: the hydrant covers two by two cells, and its
    // middle is the corner where they meet.
    explosion.Launch({.Pattern = area,
                      .Delay = model.DoubleExplodeDelay(),
                      .TimePerCell = model.DoubleExplodeInterval(),
                      .ReleaseDelay = model.DoubleAfter(),
                      .CenterOffset = {Fixed(1, 2), Fixed(1, 2)},
                      .Shake = {.Pattern = area,
                                .Delay = model.DoubleShakeDelay(),
                                .TimePerCell = model.DoubleShakeInterval(),
                                .Cause = {FireHydrantCellObjectData::Name},
                                .MaxCellDistance = 2 * model.ExplosionRadius}});
    // A living hydrant rests after its tick, so without this OnTick() might not notice the end of
    // the explosion.
    Wake();
}

void IFireHydrantCellObject::OnTick(DeltaTime) {
    if (explosion.IsDone())
        Release();
    else if (!IsDead())
        Rest();
}

// The object's constructor dereferences this pointer, so a feature that wasn't loaded needs a
// model, too.
FireHydrantCellObjectFeature::FireHydrantCellObjectFeature()
    : FireHydrantCellObjectModel(std::make_shared<Match3::FireHydrantCellObjectModel>()) {}

void FireHydrantCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddRequired(FireHydrantCellObjectModel);
}

} // namespace Puzzle::Match3
