#include "match3/rules/composition/Registration.h"

#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/BoardEffects.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Projectile.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/elements/Slave.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddElementClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<DoNotCleanParameter, DoNotHideParameter, GroupFeatureParameter, LayerFeatureParameter,
                PoolingFeatureParameter, SeekerTargetFeatureParameter, RichSeekerTargetFeatureParameter,
                ShakableParameter, BoosterReplacementFeatureParameter>();
    classes.Add<DamageApplicator, DefaultDamageApplicator, WithoutSourceDuplicationDamageApplicator,
                LockableDamageApplicator, SingleSourceAndBlockingDamageApplicator, UnLockableDamageApplicator,
                InfinityHealthDamageApplicator, SingleColorDamageApplicator, SingleColorWithIdDamageApplicator,
                PredicateCompositeDamageApplicator>();
    classes.Add<ColorCellObjectComponentData, ColorCellObjectComponentFeature, HealthCellObjectComponentData,
                HealthCellObjectComponentFeature, HealthCellComponentData, HealthCellComponentFeature,
                ParametersComponentData, ParametersComponentFeature, LevelEditorBoardComponentData>();
    classes.Add<RichSeekerTargetCellObjectComponentData, RichSeekerTargetCellObjectComponentFeature,
                SeekerTargetCellObjectComponentData, SeekerTargetCellObjectComponentFeature, SeekerTargetCellObjectData,
                SeekerTargetCellObjectFeature>();
    classes.Add<GameCacheBoardComponentData, GameCacheBoardComponentFeature, FusionCellObjectComponentData,
                FusionCellObjectComponentFeature, DefaultFusionTimings, FusionTimings>();
    classes.Add<ShakableCellObjectComponentData, ShakableCellObjectComponentFeature, ShakerCellComponentData,
                ShakerCellComponentFeature>();
    classes.Add<HideContentCellObjectComponentData, HideContentCellObjectComponentFeature,
                AppearCellObjectComponentData, AppearCellObjectComponentFeature,
                GrowingAnimationCellObjectComponentData, GrowingAnimationCellObjectComponentFeature,
                GrowingAnimationBoardComponentData, GrowingAnimationBoardComponentFeature>();
    classes.Add<ExplosionComponentData, ExplosionComponentFeature, ProjectileCellObjectComponentData,
                ProjectileCellObjectComponentFeature, SlaveCellObjectData, SlaveCellObjectFeature>();
    classes
        .Add<GlowCellBoardComponentData, GlowCellBoardComponentFeature, GlassBreakBoardComponentData,
             GlassBreakBoardComponentFeature, ScreenLightningBoardComponentData, ScreenLightningBoardComponentFeature,
             BoardShakeBoardComponentData, BoardShakeBoardComponentFeature, AudioBoardComponentData,
             AudioBoardComponentFeature, HapticBoardComponentData, HapticBoardComponentFeature>();
    AddCommands<CleanCellCommand, CreateObjectInCellCommand, EditorCheatCellCommand>(classes);
    classes.Add<FastConfigurateCellAction>();
}

} // namespace Puzzle::Match3
