/*
 * Fills the component and config registries of the given content with the types of this folder.
 * RegisterSpare() is the entry point: it adds its own lists first and then passes the same content
 * to three helpers, one for each group of namespaces. The types are passed as template arguments,
 * so a new entry needs its header above and its name in one list. Nothing is stored here; the only
 * effect is on the content that the caller passes in.
 */
#include "spare/RegisterSpare.h"

#include "engine/content/Content.h"
#include "spare/match3/view/board/RendererHelpers.h"
#include "spare/match3/view/board/SpawnerOverlay.h"
#include "spare/match3/view/pieces/StateMachineSignals.h"
#include "spare/match3/view/pool/FeaturePack.h"
#include "spare/match3/view/pool/VfxPool.h"
#include "spare/merge/window/BoardParts.h"
#include "spare/merge/window/CurrencyPanel.h"
#include "spare/minigames/framework/FinalScene.h"
#include "spare/minigames/framework/SceneParts.h"
#include "spare/minigames/framework/rendering/HDRIUpdater.h"
#include "spare/minigames/framework/ui/ScreenParts.h"
#include "spare/minigames/painting/StainTools.h"
#include "spare/minigames/pottery/PotHandle.h"
#include "spare/minigames/repair/CodeAnimation.h"
#include "spare/minigames/repair/CommonTools.h"
#include "spare/minigames/repair/CurvedMoves.h"
#include "spare/minigames/repair/DeviceGravityListener.h"
#include "spare/minigames/repair/LauncherButtons.h"
#include "spare/minigames/repair/RaycastTarget.h"
#include "spare/rooms/objects/HighlightModule.h"
#include "spare/rooms/objects/ObjectTools.h"
#include "spare/sdk/assets/AssetPreloader.h"
#include "spare/sdk/effects/TemplateHelpers.h"
#include "spare/sdk/effects/TestObjects.h"
#include "spare/sdk/startup/SampleServices.h"
#include "spare/sdk/utilities/Splash.h"
#include "spare/ui/frames/FrameParts.h"
#include "spare/ui/transitions/TransitionAnimations.h"
#include "spare/ui/widgets/AnimationBehaviourGroup.h"
#include "spare/ui/widgets/CutOutUIImage.h"
#include "spare/ui/widgets/SortingOrderer.h"
#include "spare/ui/widgets/Timers.h"
#include "spare/ui/widgets/TwoColumnTableLayoutGroup.h"
#include "spare/widgets/SmoothShapes.h"
#include "spare/widgets/UISafeArea.h"

namespace Dodi {

// Static, like the other two helpers, so its name can't clash with a function in another source
// file of this namespace.
static void RegisterLevels(Engine::Content& content) {
    using namespace Puzzle::Match3;
    // The using directive above ends with this function, so the short names of Puzzle::Match3 stay
    // out of the lists of the other helpers.
    content.components.Add<SpawnerOverlay, ParticleSeed, ParticleMatcap, DisableOnExit, FollowObjectTransform,
                           StateMachineSignalCatcher, DestroyAfterAwaiterFinished, VfxPool>();
    // Configs go into a registry of their own, apart from the components. A type added to the
    // wrong one would not be found in the other.
    content.configs.Add<FeaturePackConfig>();
}

static void RegisterCrafts(Engine::Content& content) {
    using namespace QuonMinigames;
    // This list stands before the second using directive on purpose or not, but its names are
    // looked up without Minigames.
    content.components.Add<FinalSceneController, HDRIUpdater, CopycatTransform, RotationFreezer, IgnoreParentScaling,
                           ParticleSystemController, UIFloatingAnchor, UIMaxWidthLimiter, DebugPanelLauncher,
                           PaintingMinigames::SpreadingBlotsDemo, Potter::PotHandle>();
    using namespace Minigames;
    // From here on both QuonMinigames and Minigames are searched. A short name that exists in both
    // would be ambiguous and must be qualified, as Screws:: does for its own types.
    content.components.Add<CodeAnimator, AutodestroyableComponent, FxDestroyer, OrderedBehavioursController,
                           ObjectsTransformRestorerComponent, UIMinigameButton, UISessionButton, UISafeArea,
                           Screws::RaycastTarget, Screws::CurvedRotor>();
    // Passes the name as text, unlike the other configs here. The text is the class name without
    // Screws::, and the compiler doesn't keep the two in step when the class is renamed.
    content.configs.Add<Screws::DeviceGravityListenerConfig>("DeviceGravityListenerConfig");
}

static void RegisterTools(Engine::Content& content) {
    using namespace Modules::General;
    // Test::, Utilities:: and Sample:: can be written this short because of the directive for
    // Modules::General above.
    content.components.Add<SpawnReferencedAsset, AssetReferencesContainer, Test::DragObject, Test::RotateObject,
                           Utilities::Box2dColliderScaler, Sample::ServiceC, Sample::TestInitializationQueue>();
    using namespace Geometry;
    content.components.Add<SmoothPolygonMesh, SmoothPolygonRadialMesh, SmoothPolygonConjugateMesh, SmoothStrokeMesh,
                           SmoothStrokeConjugateMesh>();
}

// The content must outlive only this call, since no reference to it is kept here.
void RegisterSpare(Engine::Content& content) {
    content.components
        .Add<BounceAnimator, RoundFillHolder, AnimationEventParticleSystemInvoker, ParticleSystemInvoker>();
    content.components
        .Add<HighlightModule, CutOutUIImage, AnimationEventListener, AnimatorTapticEventListener,
             ParticleCallbackListener, SkeletonAnimationTimeScaleOverride, ScaleChildsByParent, BoxCollider2dScaler>();
    content.components.Add<AnimationBehaviourGroup, TwoColumnTableLayoutGroup, ComponentEnableActiveChangeHandler,
                           AnimatedSkeletonReseter, SortingOrderer, Timer, AnimatedTimer>();
    content.configs.Add<SkeletonTransitionBundleResources>();
    // Qualified one by one, because this function has no using directive for MergeGame.
    content.components.Add<MergeGame::ParticleSystemAutoDestroy, MergeGame::UiRectAnchorSetter,
                           MergeGame::CurrencyPanel, MergeGame::MergeMatch3EnergyRewardIcon>();
    // The helpers only add to the registries and read nothing from each other, so a type can move
    // between them if its namespace is still found there.
    RegisterLevels(content);
    RegisterCrafts(content);
    RegisterTools(content);
}

} // namespace Dodi
