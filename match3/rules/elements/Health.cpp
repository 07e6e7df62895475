/*
 * Applies hits to objects with health and forecasts them. Hit() passes a copy of the damage to the
 * cell's component, which offers it to the objects from the top down; each can reduce it before
 * the next one gets it. Forecasts take the same way through DryApply() and leave the health as it
 * is. A component's live health is kept apart from the HealthValue of its record.
 */
#include "match3/rules/elements/Health.h"

#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

void HealthCellObjectComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(HealthValue, Applicator);
    // Records of version 0 end before this field, which then keeps its default.
    if (s.Version() >= 1) s.AddAny(DamageTimeout);
}

bool HealthCellObjectComponentData::EqualsByContent(const IEntityData& other) const {
    // The applicator is not compared: records that differ only in how they take hits count as
    // equal.
    return HealthValue == static_cast<const HealthCellObjectComponentData&>(other).HealthValue;
}

void IHealthCellObjectComponent::SetHealth(int value) {
    health = Data().HealthValue = value;
    UpdateHealth.Raise(*this);
}

DamageResult IHealthCellObjectComponent::ApplyDamage(Damage& damage) {
    // Returns before the applicator sees the damage, so the objects below get it unreduced.
    if (LockStack.IsLocked()) return DamageResult::DamagePassThrought;
    if (!Data().Applicator) return DamageResult::DamageNotApplied;
    // The applicator works on a copy, so health stays as it is when the hit is not applied.
    std::int32_t remainingHealth = health;
    const DamageResult result = Data().Applicator->Apply(remainingHealth, damage);
    if (!result.DamageApplied) return result;

    // Health and lastDamage are set before the signal, so listeners see the state after the hit.
    // Dying comes last. Example: with health 1 and a hit that takes 1, health becomes 0, listeners
    // are told, the record gets 1, and then the owner dies.
    health = remainingHealth;
    lastDamage.emplace(damage);
    DamageApplied.Raise(*this, damage);
    Data().HealthValue = remainingHealth ? health : 1; // records never hold a dead object
    if (!remainingHealth && Owner()) Owner()->Die();
    return result;
}

auto IHealthCellObjectComponent::DryApplyDamage(Damage& damage) const -> Forecast {
    if (LockStack.IsLocked()) return {DamageResult::DamagePassThrought, health};
    if (!Data().Applicator) return {DamageResult::DamageNotApplied, health};
    std::int32_t remainingHealth = health;
    const DamageResult result = Data().Applicator->DryApply(remainingHealth, damage);
    return {result, remainingHealth};
}

void IHealthCellObjectComponent::AddState(StateDigest& digest) const {
    digest.Add(health);
    digest.Add(LockStack.IsLocked());
    if (Data().Applicator) Data().Applicator->AddState(digest);
}

bool IHealthCellComponent::ApplyDamage(Damage damage) {
    // Returns before DamageReceived, so listeners don't hear of hits on a locked cell.
    if (Owner()->IsLocked()) return false;
    DamageReceived.Raise(damage);
    bool isApplied = false;
    // Doesn't use the buffer of ComponentsFromTop(): a listener that asks for a forecast during
    // the hit would refill it in the middle of this loop.
    for (auto* health : Owner()->FindObjectComponentsFromTop<IHealthCellObjectComponent>()) {
        if (health->IsReleased()) continue; // removed together with an object above it
        const DamageResult result = health->ApplyDamage(damage);
        isApplied = isApplied || result.DamageApplied;
        if (result.DamageStopped) break;
    }
    if (isApplied) DamageApplied.Raise(damage);
    return isApplied;
}

auto IHealthCellComponent::DryApplyDamage(Damage damage) -> std::vector<Forecast> {
    std::vector<Forecast> forecasts;
    ForecastDamage(damage, [&](const Forecast& forecast) {
        forecasts.push_back(forecast);
        // False means go on, so the list covers each object down to the one that stops the hit.
        return false;
    });
    return forecasts;
}

auto IHealthCellComponent::ComponentsFromTop() -> const std::vector<IHealthCellObjectComponent*>& {
    fromTop.clear();
    for (ICellObject* object : Owner()->Objects()) {
        auto* health = object->GetComponent<IHealthCellObjectComponent>();
        if (!health) continue;
        const auto isBelow = [&](auto* other) { return other->Owner()->Priority() < health->Owner()->Priority(); };
        // Inserts before the first object of lower priority, which keeps the list sorted from the
        // top; equal priorities stay in the order of Objects(). Priorities 1, 3, 2 give [1], then
        // [3, 1], then [3, 2, 1].
        fromTop.insert(std::ranges::find_if(fromTop, isBelow), health);
    }
    return fromTop;
}

bool Hit(Cell* cell, const Damage& damage) {
    auto* health = cell ? cell->GetComponent<IHealthCellComponent>() : nullptr;
    return health && health->ApplyDamage(damage);
}

bool CanHit(Cell* cell, const Damage& damage) {
    auto* health = cell ? cell->GetComponent<IHealthCellComponent>() : nullptr;
    // Ends at the first object that would be damaged.
    return health && health->ForecastDamage(damage, [](const auto& forecast) { return forecast.Result.DamageApplied; });
}

} // namespace Puzzle::Match3
