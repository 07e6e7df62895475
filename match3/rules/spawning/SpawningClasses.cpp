#include "match3/rules/spawning/SpawningClasses.h"

#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddSpawningClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<EmitChanceData, EmitChancePreset, EmitCyclicPreset, NObjectsEmitLimit, EmitSettingsFeatureParameter,
                HasSpecialSpawnRulesParameter, SpawnerFeatureParameter>();
    classes.Add<GlobalEmitConfigureBoardComponentData, GlobalEmitConfigureBoardComponentFeature,
                IncrementFirstObjectChanceCommand, GlobalEmitSettingsCommandFeature, SpawnerCellObjectData,
                SpawnerCellObjectFeature>();
    classes.Add<FillCellsByDefaultBoardComponentData, FillCellsByDefaultBoardComponentFeature,
                CellObjectReplacerBoardComponentData, CellObjectReplacerBoardComponentFeature>();
}

} // namespace Puzzle::Match3
