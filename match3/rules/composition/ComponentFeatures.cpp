/*
 * Fills the rules with features for commands, for cells and for the components of cell objects, in
 * three functions that don't call each other. Each line passes a class name and a Guid to the
 * table, which creates the feature from them. Apart from the swipe feature, they are added without
 * set-up or traits, so they start with what their classes give them. The caller decides the order
 * of the three groups, and the lines here decide the order within a group.
 */
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/elements/Projectile.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/LevelInfo.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Mirror.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/SpawnAfterDie.h"

namespace Puzzle::Match3 {

void AddCommandFeatures(FeatureTable& rules, const RulesSettings& s) {
    // Add casts the created feature to this class without a check, so the Guid must belong to the
    // class named here. The lambda then receives the derived class instead of a plain Feature,
    // which is how it reaches the two fields.
    rules.Add<class SwipeCommandFeature>([&](auto& f) {
        // Live keeps a reference to the setting, so a change during a game counts from the next
        // read. Pass the setting itself: the result of an expression would be a temporary that is
        // gone by then.
        f.IsBorderCorrectionEnabled = Live(s.SwapBorderCorrectionEnabled);
        f.BorderCorrectionThreshold = Live(s.SwapBorderCorrectionThreshold);
    });
    // CommandFeature<TapCommand> and CommandFeature<DragCommand> are unrelated classes, so each
    // command type needs a line of its own.
    rules.Add<CommandFeature<TapCommand>>();
    rules.Add<CommandFeature<DragCommand>>();
    rules.Add<CommandFeature<ILevelFinishSequenceCommand>>();
    rules.Add<CommandFeature<SelectBoosterCommand>>();
    rules.Add<CommandFeature<IMetaGameCommand>>();
    rules.Add<CommandFeature<ActivateJesterCapBoosterCommand>>();
    rules.Add<CommandFeature<RegisterEventNotificationObjectCommand>>();
    rules.Add<CommandFeature<EditorCheatCellCommand>>();
    rules.Add<CommandFeature<CreateObjectInCellCommand>>();
    rules.Add<CommandFeature<CleanCellCommand>>();
    rules.Add<CommandFeature<HitCellCommand>>();
    rules.Add<CommandFeature<ChangeColorCommand>>();
    rules.Add<CommandFeature<ChangeGameStateCommand>>();
    rules.Add<CommandFeature<UpdateLoseObjectiveCommand>>();
    rules.Add<CommandFeature<StabilityInfoCommand>>();
    rules.Add<CommandFeature<ReshuffleCommand>>();
    rules.Add<CommandFeature<StartGameplayCommand>>();
    rules.Add<CommandFeature<DisableTutorialCommand>>();
    rules.Add<CommandFeature<ClickTutorialCommand>>();
    rules.Add<CommandFeature<UIClickCommand>>();
    rules.Add<CommandFeature<StartLevelInfoCommand>>();
    rules.Add<CommandFeature<IncrementFirstObjectChanceCommand>>();
    rules.Add<CommandFeature<OpenBankCommand>>();
}

// Takes no settings. A feature here that needs a tunable value requires a new parameter in this
// function, in its declaration in FeatureTable.h and at the caller.
void AddCellFeatures(FeatureTable& rules) {
    rules.Add<class HealthCellComponentFeature>();
    rules.Add<class ShakerCellComponentFeature>();
    rules.Add<class GravityFlowCellComponentFeature>();
    rules.Add<class ParametersComponentFeature>();
    rules.Add<class CellModifierCellComponentFeature>();
    rules.Add<class CellTypeCellComponentFeature>();
}

void AddCellObjectComponentFeatures(FeatureTable& rules) {
    rules.Add<class ColorCellObjectComponentFeature>();
    rules.Add<class GlobalColorCellObjectComponentFeature>();
    // Not covered by HealthCellComponentFeature in AddCellFeatures: an Add creates just the class
    // it names, so the features for cells and for cell objects are registered separately.
    rules.Add<class HealthCellObjectComponentFeature>();
    rules.Add<class ShakableCellObjectComponentFeature>();
    rules.Add<class MassCellObjectComponentFeature>();
    rules.Add<class MoveCellObjectComponentFeature>();
    rules.Add<class FusionCellObjectComponentFeature>();
    rules.Add<class ProjectileCellObjectComponentFeature>();
    rules.Add<class MirrorMovementCellObjectComponentFeature>();
    rules.Add<class MirrorLifetimeCellObjectComponentFeature>();
    rules.Add<class ExplosionComponentFeature>();
    rules.Add<class HideContentCellObjectComponentFeature>();
    rules.Add<class SeekerTargetCellObjectComponentFeature>();
    rules.Add<class RichSeekerTargetCellObjectComponentFeature>();
    rules.Add<class SpawnAfterDieCellObjectComponentFeature>();
    rules.Add<class AppearCellObjectComponentFeature>();
    rules.Add<class GrowingAnimationCellObjectComponentFeature>();
    rules.Add<class VantorreTicketCellObjectComponentFeature>();
}

} // namespace Puzzle::Match3
