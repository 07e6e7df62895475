/*
 * Registers the stored classes behind elements with the serializer's registry: parameters, damage
 * applicators, component features, fusion timings, editor commands and a cell action. One function
 * does this in a plain series of calls and keeps no state of its own. Stored classes go straight
 * to the registry through Add, while features and commands pass through the helpers AddFeatures
 * and AddCommands, which get the same registry.
 */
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
    // An element hands an applicator to its health component. A blocker that covers several cells
    // depends on this choice, because one explosion can reach it more than once with the same hit
    // id.
    classes.Add<DamageApplicator, DefaultDamageApplicator, WithoutSourceDuplicationDamageApplicator,
                LockableDamageApplicator, SingleSourceAndBlockingDamageApplicator, UnLockableDamageApplicator,
                InfinityHealthDamageApplicator, SingleColorDamageApplicator, SingleColorWithIdDamageApplicator,
                PredicateCompositeDamageApplicator>();
    AddFeatures<ColorCellObjectComponentFeature, HealthCellObjectComponentFeature, HealthCellComponentFeature,
                ParametersComponentFeature>(classes);
    classes.Add<LevelEditorBoardComponentData>();
    AddFeatures<RichSeekerTargetCellObjectComponentFeature, SeekerTargetCellObjectComponentFeature,
                SeekerTargetCellObjectFeature>(classes);
    // Only the features of the game cache and of fusion are named here. Their component data have
    // a Guid of their own, but do not appear in this function.
    AddFeatures<GameCacheBoardComponentFeature, FusionCellObjectComponentFeature>(classes);
    // FusionTimings holds a list of pointers to DefaultFusionTimings and passes it to the
    // serializer, so the class of the entries is added along with that of the list.
    classes.Add<DefaultFusionTimings, FusionTimings>();
    AddFeatures<ShakableCellObjectComponentFeature, ShakerCellComponentFeature>(classes);
    AddFeatures<HideContentCellObjectComponentFeature, AppearCellObjectComponentFeature,
                GrowingAnimationCellObjectComponentFeature, GrowingAnimationBoardComponentFeature>(classes);
    AddFeatures<ExplosionComponentFeature, ProjectileCellObjectComponentFeature, SlaveCellObjectFeature>(classes);
    AddFeatures<GlowCellBoardComponentFeature, GlassBreakBoardComponentFeature, ScreenLightningBoardComponentFeature,
                BoardShakeBoardComponentFeature, AudioBoardComponentFeature, HapticBoardComponentFeature>(classes);
    AddCommands<CleanCellCommand, CreateObjectInCellCommand, EditorCheatCellCommand>(classes);
    classes.Add<FastConfigurateCellAction>();
}

} // namespace Puzzle::Match3
