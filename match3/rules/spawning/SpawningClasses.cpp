/*
 * Registers the storable classes of spawning in one place: presets, limits and parameters
 * directly, a command and the features through their own helpers. Features stand for their objects
 * here: SpawnerCellObjectData and SpawnAfterDieCellObjectComponentData, for example, are not named
 * themselves.
 */
#include "match3/rules/composition/Registration.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/Coloring.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/rules/spawning/SpawnAfterDie.h"
#include "match3/rules/spawning/Spawner.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddSpawningClasses(OrderedSerializer::DataClasses& classes) {
    // SpawnerFeatureParameter is listed here and not with the features, because it is a parameter
    // that a feature carries, with its own Guid and Serialize().
    classes.Add<EmitChanceData, EmitChancePreset, EmitCyclicPreset, NObjectsEmitLimit, EmitSettingsFeatureParameter,
                HasSpecialSpawnRulesParameter, SpawnerFeatureParameter>();
    AddCommands<IncrementFirstObjectChanceCommand>(classes);
    AddFeatures<GlobalEmitConfigureBoardComponentFeature, SpawnerCellObjectFeature>(classes);
    AddFeatures<FillCellsByDefaultBoardComponentFeature, CellObjectReplacerBoardComponentFeature,
                ColoringBoardComponentFeature, AutoBalanceBoardComponentFeature>(classes);
    AddFeatures<GlobalColorBoardComponentFeature, CellObjectIssuanceBoardComponentFeature,
                CellObjectCustomIssuanceBoardComponentFeature, SpawnAfterDieCellObjectComponentFeature>(classes);
    // Added directly, without AddFeatures(), unlike the other features.
    classes.Add<GlobalColorCellObjectComponentFeature>();
}

} // namespace Puzzle::Match3
