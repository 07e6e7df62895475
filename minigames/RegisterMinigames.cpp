/*
 * Tells the engine's content which component classes and config types the craft minigames bring
 * along, so that data can refer to them. One public function registers what the crafts share and
 * then hands the same Content to one static helper for each craft. Nothing is kept here: all
 * results go into the component and config lists of that Content. Types are added either as a
 * plain list or together with a name in quotes, and such a name is what content has to use, so
 * changing one cuts off the content that uses it.
 */
#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/bouquet/MinigameController.h"
#include "minigames/framework/PosteffectSources.h"
#include "minigames/framework/QualityFPSHelper.h"
#include "minigames/framework/rendering/FigureView.h"
#include "minigames/framework/rendering/FinalRenderer.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"
#include "minigames/framework/rendering/MultistateItem.h"
#include "minigames/framework/rendering/ShadersAhead.h"
#include "minigames/framework/ui/AnnouncersScreen.h"
#include "minigames/framework/ui/CommonButton.h"
#include "minigames/framework/ui/CompleteResultScreen.h"
#include "minigames/framework/ui/Placement.h"
#include "minigames/framework/ui/RoundProgressBar.h"
#include "minigames/framework/ui/ScreenFit.h"
#include "minigames/framework/ui/UIAnnouncer.h"
#include "minigames/framework/ui/UISettingsPlate.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/painting/pendulum/Bucket.h"
#include "minigames/painting/strings/RopeController.h"
#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/MinigameGameplay.h"
#include "minigames/repair/PhysicalChain.h"
#include "minigames/repair/Skin.h"
#include "minigames/repair/Solid.h"
#include "minigames/sculpting/MinigameController.h"
#include "minigames/sculpting/StoneConfigPreparer.h"
#include "ui/widgets/AnimationBehaviours.h"

namespace QuonMinigames {

using Engine::ClassOf;
using Engine::Content;

// The tournament classes of PotterPvP are registered here too, since they have no helper of their
// own.
static void RegisterPottery(Content& content) {
    content.components
        .Add<Potter::Pot, Potter::HandTool, Potter::HandsView, Potter::GoalsBorders, Potter::BackgroundAnimation,
             Potter::BackgroundMovableDecor, PotterPvP::LikesTournamentMainScreen,
             PotterPvP::LikesTournamentMainScreenGalleryItem, PotterPvP::SculptingScreen>();
    // Painting, sculpting and bouquets also have a class called MinigameController, so each gets a
    // name that starts with its craft.
    content.components.Add("PotteryController", ClassOf<Potter::MinigameController>());
    // MinigameConfig and MinigameEnvironment exist in several namespaces as well, hence the
    // explicit names for configs.
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");
    content.configs.Add<Potter::PaintingGameplaySettings>("PotteryGlazes");
    content.configs.Add<Potter::BrushesGameplaySettings>("PotteryBrushes");
}

// The using directive holds for this function only. It makes names visible as if they stood in the
// enclosing namespace, so a name that exists in both places has to be qualified to stay
// unambiguous.
static void RegisterPainting(Content& content) {
    using namespace PaintingMinigames;
    content.components.Add("PaintingCanvas", ClassOf<PaintingMinigames::Canvas>());
    content.components.Add<CanvasAsset, AutographAnimation, CameraController, Pendulum::BucketShadow,
                           Pendulum::BucketDyeSurface, StringPull::RopeController>();
    content.components.Add("PaintingController", ClassOf<PaintingMinigames::MinigameController>());
    // Add can be chained, each call with its own type and name.
    content.configs.Add<PaintingConfig>("PaintingMinigame").Add<PaintingEnvironment>("PaintingEnvironment");
}

// Same pattern as for painting: a list of plain components, then the controller under its own
// name, then the configs.
static void RegisterSculpting(Content& content) {
    using namespace DigIt;
    content.components.Add<StoneController, MainSculptureObject, PolishingMachine, StoneModel>();
    content.components.Add("SculptingController", ClassOf<DigIt::MinigameController>());
    content.configs.Add<DigIt::MinigameConfig>("SculptingMinigame");
    content.configs.Add<DigIt::MinigameEnvironment>("SculptingEnvironment").Add<StoneConfig>("StoneConfig");
}

static void RegisterBouquets(Content& content) {
    using namespace Florist;
    content.components.Add<FlowerAsset, BouquetAsset, McapTransitionManager>();
    content.components.Add("BouquetController", ClassOf<Florist::MinigameController>());
    // FlowerDesign is a config of its own, apart from the settings of the minigame.
    content.configs.Add<FlowerDesign>("FlowerDesign").Add<Florist::MinigameConfig>("BouquetMinigame");
    content.configs.Add<Florist::MinigameEnvironment>("BouquetEnvironment");
}

static void RegisterRepairs(Content& content) {
    using namespace Minigames::Screws;
    // A new component of the repair game has to join this list before content can name it.
    content.components
        .Add<Solid, Skin, PhysicalChain, PhysicalPendulum, TrajectoryBezier, TrajectoryBezierTangent, GlueCream,
             GlueTail, GluePlacement, AdditionalObject, GlueAdditionalObject, InsertObject, Instrument, RepairObject,
             RepairObjectPlane, LoftStairsEffectContainer, LoftStairsRepairObjectEffect, CameraShaker, CameraState,
             Location, ProgressPoint, ProgressPoints>();
    content.components.Add("RepairController", ClassOf<MinigameGameplay>());
    // Qualified, as other crafts have a MinigameConfig too.
    content.configs.Add<Minigames::Screws::MinigameConfig>("RepairMinigame").Add<Task>("RepairTask");
    content.configs.Add<Minigames::ContentLibrary>("ContentLibrary");
}

// Runs straight through and doesn't check whether it has run before, so a second call would add
// the same types and names again.
void RegisterMinigames(Content& content) {
    content.components
        .Add<Minigame, MainPanel, Announcer, AnnouncersScreen, UIAnnouncer, RoundProgressBar, UIAnimator, CommonButton,
             BadgeIcon, HidingPart, FadeImageCurved, ButtonGroup, ContentButton, UIBackgroundListener, UITutorialWidget,
             UISettingsPlate, ImageTextPlacer, CompleteResultScreen, ScreenFit, QualityFPSHelperObject, FigureView,
             FinalRenderedItem, FinalRenderedInstance, FinalCameraHelper, FinalRenderingResultUIOutput,
             FinalRendererMaterialMarker, MultistateItemMaterial, MultistateItemTransform, PosteffectFastMobileBloom,
             PosteffectHeatWavesDistortion, PosteffectStarter, HotAir, Dusk, ShadersAhead>();
    // Registered under a name that differs from that of the class: content says FingerTrail, code
    // says Trail.
    content.components.Add("FingerTrail", ClassOf<Trail>());
    // Gets just the component list, so it can't add configs.
    Dodi::AddTweenerAnimationBehaviours(content.components);
    content.configs.Add<UIAnimationSet>("UIAnimationSet").Add<Figure>("Figure");
    // The helpers don't use each other's results. A new craft needs its own helper and a call
    // here.
    RegisterPottery(content);
    RegisterPainting(content);
    RegisterSculpting(content);
    RegisterBouquets(content);
    RegisterRepairs(content);
}

} // namespace QuonMinigames
