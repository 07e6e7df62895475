#include "match3/rules/blockers/Sculpture.h"

#include "match3/rules/movement/Mass.h"

namespace Puzzle::Match3 {

void SculptureCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() >= 1)
        HealthData::Serialize(s);
    else
        Health = ReadHealthComponent(s);
}

ISculptureCellObject::ISculptureCellObject(const Origin& origin, const SculptureCellObjectFeature& feature)
    : Element(origin) {
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Explosion));
    Add<IMassCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
    RefuseProtection();
    CloseCellsAfterDeath(feature.DeathDuration);
}

} // namespace Puzzle::Match3
