/*
 * Makes the view classes of the match-3 board known to the engine's content system, by passing
 * them as template arguments to two registries: `components` for the parts of scene objects and
 * `configs` for settings. It creates no views itself and keeps no state. The call has to come
 * before content that uses these classes is loaded. A class left out of the lists still compiles,
 * so the compiler doesn't report an omission.
 */
#include "match3/view/pieces/RegisterPieces.h"

#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/bonuses/BoosterViews.h"
#include "match3/view/bonuses/BulletViews.h"
#include "match3/view/bonuses/ColorLightningView.h"
#include "match3/view/bonuses/CombinationViews.h"
#include "match3/view/bonuses/FlyerViews.h"
#include "match3/view/bonuses/HelicopterView.h"
#include "match3/view/bonuses/SeekerViews.h"
#include "match3/view/elements/ArtifactViews.h"
#include "match3/view/elements/BankViews.h"
#include "match3/view/elements/BirdHouseView.h"
#include "match3/view/elements/ChargedBoxView.h"
#include "match3/view/elements/ClockWithBirdView.h"
#include "match3/view/elements/CoinViews.h"
#include "match3/view/elements/ColoredElementView.h"
#include "match3/view/elements/ConveyorView.h"
#include "match3/view/elements/CurtainView.h"
#include "match3/view/elements/DartView.h"
#include "match3/view/elements/FieldViews.h"
#include "match3/view/elements/FilledBoxViews.h"
#include "match3/view/elements/GeneratorViews.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/GrowingIceView.h"
#include "match3/view/elements/IceView.h"
#include "match3/view/elements/KitView.h"
#include "match3/view/elements/NotificationViews.h"
#include "match3/view/elements/OrderViews.h"
#include "match3/view/elements/PortalView.h"
#include "match3/view/elements/PuzzlePieceView.h"
#include "match3/view/elements/ScrollBottleView.h"
#include "match3/view/elements/ShootingRangeBoardView.h"
#include "match3/view/elements/ShrinkingLineView.h"
#include "match3/view/elements/SlotMachineView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "match3/view/elements/TeslaCoilView.h"
#include "match3/view/elements/TileView.h"
#include "match3/view/elements/Wandering.h"
#include "match3/view/pieces/AlphaGroup.h"
#include "match3/view/pieces/ChipView.h"
#include "match3/view/pieces/PatternNames.h"

namespace Puzzle::Match3 {

void RegisterPieces(Engine::Content& content) {
    // Other code looks for some of these on objects at run time: ZSorter collects each ZLayer
    // below a root, PieceColors looks for an AlphaGroup above a renderer, and EffectAwaiter asks
    // an effect for its FxHandler.
    content.components.Add<ZLayer, AlphaGroup, MeshClipAnimator, SkeletonMeshAnimator, CellObjectView, ChipView,
                           FxHandler, StateBasedCellObjectView, ColoredElementView, ColorBoxView, ChargedBoxView,
                           DartView, ShootingRangeView, ShootingRangeBoardView>();
    // No call uses the result of the one before. A new component needs its header among the
    // includes and its name in one of these lists.
    content.components.Add<BombView, RocketView, BulletView, BoosterBulletView, CombinationView, SeekerCargoView,
                           SeekerView, HelicopterView, ColorLightningView, LineBuilder, HammerBoardView, GloveBoardView,
                           FlyerView, SeekerInstanceView, FireworkView, FireworkProjectileView, FireballView>();
    content.components
        .Add<CannonChipsView, CandyMachineView, CandyInstanceView, ChineseShopView, SpawnerView, CoinView,
             BonusLevelCoinView, ShrinkingLineView, ShrinkingLineLook, HealthBar, BankGuardView, BankView>();
    content.components.Add<CurtainView, GrowingIceView, IceView, IronChainView, TileView>();
    content.components
        .Add<FilledBoxView, ColorBarView, ClockWithBirdView, BirdHouseView, KitView, GoalPieceView, Wandering>();
    content.components
        .Add<Artifact2x2View, ReceivedPieceView, JumpingFrogView, ArtifactReceiverView, SlotMachineView, TeslaCoilView,
             ConveyorView, ConveyorBeltView, ConveyorTeleportView, ConveyorParcelView, DrillView, BasketballFieldView,
             TreasureMapView, PuzzlePieceView, ScrollBottleView, PortalView, NotificationView, PvpNotificationView>();
    // ZLayerSettings and PatternIcons derive from Engine::Config, not from Engine::Component, so
    // they belong here. ZLayer::FindIndex() loads ZLayerSettings by its path; if that fails, each
    // layer gets the index 0, and the parts of a piece lose their drawing order among each other.
    content.configs.Add<ZLayerSettings>().Add<DefaultAnimations>().Add<TreasureMapConfig>().Add<PatternIcons>();
}

} // namespace Puzzle::Match3
