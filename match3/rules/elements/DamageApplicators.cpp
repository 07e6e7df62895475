/*
 * Decides how much of a hit an object absorbs and whether the rest travels on. The rules filter
 * hits by type, id, colour, lock or current health, then pass accepted ones to
 * DamageApplicator::Take(), directly or through Fragility or another rule. Health and damage are
 * changed in place, so the caller finds the remainder in the same Damage. Some rules remember
 * earlier hits, so the order of hits matters.
 */
#include "match3/rules/elements/DamageApplicators.h"

#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

using enum DamageType;

void IDamageApplicator::AddState(StateDigest& digest) const { digest.Add(*this); }

bool DamageIdSet::Add(std::int32_t id) {
    const auto position = std::ranges::lower_bound(ids, id);
    if (position != ids.end() && *position == id) return false;
    ids.insert(position, id);
    return true;
}

DamageResult DamageApplicator::Take(std::int32_t& health, Damage& damage) {
    // Zero health lets the hit through, while a hit without value is refused below. Health 3
    // against value 5 leaves health 0 and value 2.
    if (health == 0) return DamageResult::DamagePassThrought;
    const std::int32_t amount = std::min(health, damage.Value);
    if (amount < 1) return DamageResult::DamageNotApplied;
    health -= amount;
    damage.Value -= amount;
    return DamageResult::DamageNormalyApplied;
}

DamageResult Fragility::Take(std::int32_t& health, Damage& damage) const {
    // Has to come before Take(), which refuses a hit of value 0.
    if (IsHurtByEmptyHit(damage) && health > 0) {
        --health;
        return DamageResult::DamageAppliedAndStopped;
    }
    DamageResult result = DamageApplicator::Take(health, damage);
    if (damage.Value == 0 && StopFragileDamage) result.DamageStopped = true;
    return result;
}

DamageResult DefaultDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (!HasAny(vulnerability, damage.Type)) return DamageResult::DamageNotApplied;
    DamageResult result = fragility.Take(health, damage);
    if (dynamic_cast<const IDamageStopPropagationCustomData*>(damage.CustomData)) result.DamageStopped = true;
    return result;
}

DamageResult WithoutSourceDuplicationDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    return takenIds.Add(damage.Id) ? rule.Apply(health, damage) : DamageResult::DamageNotApplied;
}

DamageResult LockableDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    // Take() works on a copy of the capped health, so a hit can't cost more than the lock still
    // allows. With health 10, `damageTillLock` 3 and value 5, health becomes 7, `damageTillLock` 0
    // and the value 2.
    const std::int32_t allowance = std::min(damageTillLock, health);
    if (allowance < 1) return DamageResult::DamageNotApplied;
    std::int32_t remaining = allowance;
    const DamageResult result = DamageApplicator::Take(remaining, damage);
    if (!result.DamageApplied) return DamageResult::DamageNotApplied;
    health -= allowance - remaining;
    damageTillLock -= allowance - remaining;
    return result;
}

DamageResult SingleSourceAndBlockingDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    // The type is tested first, so a hit of a wrong type doesn't use up its id.
    const bool isTaken = HasAny(vulnerability, damage.Type) && takenIds.Add(damage.Id) &&
                         DamageApplicator::Take(health, damage).DamageApplied;
    return isTaken ? DamageResult::DamageAppliedAndStopped : DamageResult::DamageNotApplied;
}

DamageResult UnLockableDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (locked && !HasAny(unlockVulnerability, damage.Type)) return DamageResult::DamageNotApplied;
    locked = false;
    std::int32_t unusedHealth = 1;
    return rule.Apply(godMode ? unusedHealth : health, damage);
}

DamageResult InfinityHealthDamageApplicator::Apply(std::int32_t&, Damage& damage) {
    // One spare point per call makes Take() cost the hit exactly 1: value 3 becomes 2, value 1
    // becomes 0 and ends here, value 0 is refused.
    std::int32_t unusedHealth = 1;
    if (!HasAny(vulnerability, damage.Type) || !DamageApplicator::Take(unusedHealth, damage).DamageApplied)
        return DamageResult::DamageNotApplied;
    return isBlocking || damage.Value < 1 ? DamageResult::DamageAppliedAndStopped : DamageResult::DamageNormalyApplied;
}

DamageResult SingleColorDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (HasAny(vulnerability.General, damage.Type)) {
        // Only the last general id counts: of the ids 7, 7, 8, 7 just the second is refused. Hits
        // taken by colour alone neither check nor change it.
        if (damage.Id == lastDamageId) return DamageResult::DamageNotApplied;
        lastDamageId = damage.Id;
    } else if (!vulnerability.IsHurtByColorOf(damage)) {
        return DamageResult::DamageNotApplied;
    }
    return fragility.Take(health, damage);
}

DamageResult SingleColorWithIdDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    if (!takenIds.Add(damage.Id)) return DamageResult::DamageNotApplied;
    return HasAny(vulnerability.General, damage.Type) || vulnerability.IsHurtByColorOf(damage)
               ? fragility.Take(health, damage)
               : DamageResult::DamageNotApplied;
}

IDamageApplicator* PredicateCompositeDamageApplicator::Find(std::int32_t health) const {
    for (auto& [predicate, applicator] : rules)
        if (predicate(health)) return applicator.get();
    return nullptr;
}

DamageResult PredicateCompositeDamageApplicator::Apply(std::int32_t& health, Damage& damage) {
    IDamageApplicator* applicator = Find(health);
    return applicator ? applicator->Apply(health, damage) : DamageResult::DamageNotApplied;
}

// The inherited dry run would copy this object but share the applicators by pointer, so their
// memory of hits would change. The chosen applicator therefore makes its own dry run.
DamageResult PredicateCompositeDamageApplicator::DryApply(std::int32_t& health, Damage& damage) const {
    const IDamageApplicator* applicator = Find(health);
    return applicator ? applicator->DryApply(health, damage) : DamageResult::DamageNotApplied;
}

} // namespace Puzzle::Match3
