/*
 * Assembles from components what pots have in common: health, movement, and a spawn at their
 * death.
 */
#include "match3/rules/mechanisms/Pots.h"

#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

void IPot::SetUp(std::int32_t health, const std::shared_ptr<ICellObjectData>& pattern, const PotSettings& settings) {
    Add<IHealthCellObjectComponent>(
        health, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    // The component keeps a pointer to the settings, not a copy, so they must outlive the pot.
    Add<ISpawnAfterDieCellObjectComponent>(pattern)->Pattern = &settings;
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
    CloseCellsAfterDeath(settings.ReleaseTime);
}

} // namespace Puzzle::Match3
