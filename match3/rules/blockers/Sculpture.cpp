/*
 * Assembles a sculpture in its constructor alone: health, mass and the seeker target come first,
 * then the settings for how it stays put and breaks.
 */
#include "match3/rules/blockers/Sculpture.h"

#include "match3/rules/movement/Mass.h"

namespace Puzzle::Match3 {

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
