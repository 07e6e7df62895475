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
    classes.Add<EmitChanceData, EmitChancePreset, EmitCyclicPreset, NObjectsEmitLimit, EmitSettingsFeatureParameter,
                HasSpecialSpawnRulesParameter, SpawnerFeatureParameter>();
    AddCommands<IncrementFirstObjectChanceCommand>(classes);
    classes.Add<GlobalEmitConfigureBoardComponentData, GlobalEmitConfigureBoardComponentFeature, SpawnerCellObjectData,
                SpawnerCellObjectFeature>();
    classes
        .Add<FillCellsByDefaultBoardComponentData, FillCellsByDefaultBoardComponentFeature,
             CellObjectReplacerBoardComponentData, CellObjectReplacerBoardComponentFeature, ColoringBoardComponentData,
             ColoringBoardComponentFeature, AutoBalanceBoardComponentData, AutoBalanceBoardComponentFeature>();
    classes.Add<GlobalColorBoardComponentData, GlobalColorBoardComponentFeature, GlobalColorCellObjectComponentFeature,
                CellObjectIssuanceBoardComponentData, CellObjectIssuanceBoardComponentFeature,
                CellObjectCustomIssuanceBoardComponentData, CellObjectCustomIssuanceBoardComponentFeature,
                SpawnAfterDieCellObjectComponentData, SpawnAfterDieCellObjectComponentFeature>();
}

} // namespace Puzzle::Match3
