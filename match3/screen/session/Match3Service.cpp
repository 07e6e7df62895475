/*
 * Builds the scene that levels share, with camera, board view, pool and window factories under one
 * root, and reuses it from game to game. PrepareView() connects a game by filling the view context
 * with the host's services, and ClearView() takes the game's views and effects away again. In
 * between, Prewarm() counts the pieces on a board to decide which views are built ahead and which
 * stay in the pool. That choice is remembered by the uid of the host's current level.
 */
#include "match3/screen/session/Match3Service.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "match3/screen/boosters/BoostersPanel.h"
#include "match3/screen/boosters/InGameBoosterItemView.h"
#include "match3/screen/boosters/InGameBoostersView.h"
#include "match3/screen/events/StartViews.h"
#include "match3/screen/events/WinStreakView.h"
#include "match3/screen/finish/LevelFinishSequenceView.h"
#include "match3/screen/goals/CharacterPresenter.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/guide/GuideView.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/TransitionSessions.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/Assets.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/RulesFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/RegisterBoard.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/board/Board.h"

#include <utility>

namespace Puzzle::Match3 {

// The templates that the constructor copies rely on these types, so this has to run before a
// Match3Service is built.
void Match3Service::Register(Engine::Content& content) {
    RegisterBoard(content);
    RegisterPieces(content);
    RegisterWindows(content);
    content.components.Add<GameplaySessionUserInput, GoalsPanel, GoalsView, CharacterPresenter, LevelFinishSequenceView,
                           BoostersPanel, InGameBoosterItemView, InGameBoostersView, FadePresenter,
                           GuideBoardComponentView, PreGameAnimationView, PvpEventView, PersonalRewardView,
                           CellObjectIssuanceView, WinStreakView, Match3TransitionPanel>();
    content.configs.Add<MetaGameSettings>().Add<RulesFactory>();
}

/// Returns the input component of the template, which holds the settings for swipes, or adds one with default values.
static GameplaySessionUserInput& InputOf(Engine::SceneObject& game) {
    // Inactive objects are searched too, so that an input which is switched off in the template is
    // found and not doubled. If there are several, the first one is used.
    const auto inputs = game.GetAllBelow<GameplaySessionUserInput>(Engine::Inactive::Too);
    return inputs.empty() ? game.AddChild("Touch").Add<GameplaySessionUserInput>() : *inputs.front();
}

// Members are initialised in the order of their declaration in the class, not of this list, and
// that order matters. `root` comes first because the copies are placed below it, `objectPool`
// precedes the view factory that draws on it, and the default windows need the canvas of the
// camera. `iconFactory` and `windowFactory` are declared last because they refer to private
// members that must exist by then.
Match3Service::Match3Service(const Match3Host& host)
    : root(Engine::App().scenes.Add("Match3")), host(host),
      viewContext(Engine::CopyOf<ViewContext>("match3/ViewContext", &root)),
      camera(Engine::CopyOf<MainCamera>("match3/MainCamera", &root)),
      gameView(Engine::CopyOf<GameView>("match3/Game", &root)), userInput(InputOf(gameView.Object())),
      objectPool(root.AddChild("Pool").Add<ObjectPool>()), viewFactory(host.assets, objectPool),
      ownIcons(MakeIconFactory(viewContext, host.assets)),
      defaultWindows(camera.CanvasUI()->Object(), host.metaGame, host.assets, host.localization),
      allWindows(host.windows, defaultWindows), iconFactory(*ownIcons), windowFactory(allWindows) {
    // The pictures are read now, so that opening a victory window does not have to wait for them
    // in the middle of play. A window that the host's assets lack is skipped.
    for (const auto name : {ICompleteWindowControl::Name, IScreenWideButtonWindowControl::Name}) {
        const auto window =
            host.assets.GetAsset<Engine::SceneObject>(Match3AssetRepositoryKeys::Match3UIBundle, {std::string(name)});
        if (!window) continue;
        Engine::ReadPicturesAhead(*window);
        victoryWindows.push_back(window);
    }
    objectPool.Init(Engine::App().content.Load<PrewarmMap>("match3/PrewarmMap"));
    if (!viewContext.ShaderBuilder) return;
    // The copy is temporary: the callback destroys it once ShaderBuilderTimeout has passed.
    Engine::SceneObject& shaderBuilder = Engine::Copy(*viewContext.ShaderBuilder, &root);
    Engine::CallAfter(viewContext.ShaderBuilderTimeout, viewContext, [&shaderBuilder] { shaderBuilder.Destroy(); });
}

// The level is taken from the host and not from the board, so call this when the host has already
// moved on to the level of this board. With the same uid as last time, the board is not even
// looked at.
void Match3Service::Prewarm(const Board& board) {
    const std::string level = host.metaGame.CurrentLevelData().LevelUid;
    const std::string previousLevel = std::exchange(prewarmedLevel, level);
    if (previousLevel == level) return;
    // Counts pieces by type over the whole board. Three objects of one type and five of another,
    // for example, give two entries with 3 and 5.
    Base::OrderedMap<EntityTypeId, int> counts;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) ++counts[object->TypeId()];
    viewFactory.SetupPrebuild(counts);
    // The list of templates to keep joins those that the rules need on any board with those of the
    // pieces counted above. DestroyCache() drops the rest. A kind without a template adds nothing
    // to the list.
    std::vector<std::int32_t> kept = viewFactory.AlwaysPrebuilt(board.Game().Rules());
    for (auto& [kind, count] : counts)
        if (const auto* viewTemplate = viewFactory.GetEntityTemplate(kind)) kept.push_back(viewTemplate->Id());
    objectPool.DestroyCache(kept);
    // At the first level there is no earlier one whose content could be unloaded.
    if (!previousLevel.empty())
        // Delayed because the old views are only destroyed at the end of the frame.
        Engine::CallAfter(0, viewContext, [] { Engine::App().content.UnloadUnused(); });
}

// Pool and factory let go of their templates first, since content that is still referred to does
// not count as unused. The empty list means that no template is kept.
void Match3Service::ForceClearCache() {
    objectPool.DestroyCache({});
    viewFactory.Clean();
    Engine::App().content.UnloadUnused();
}

void Match3Service::PrepareView(IGameController& controller, std::shared_ptr<const LevelData> level,
                                IViewFactory* editorViews) {
    // `editorViews` decides two things at once: whether the context is in editor mode, and which
    // factory makes the views. With null, the service's own factory is used.
    viewContext.Init(editorViews != nullptr, controller, editorViews ? *editorViews : viewFactory, objectPool,
                     std::move(level));
    // Each object is filed under the interface given as template argument. The host's metaGame is
    // added twice so that it can be found as IBrixMetaGame and as IMetaGame.
    viewContext.AddCustomObject<IBrixMetaGame>(host.metaGame);
    viewContext.AddCustomObject<IMetaGame>(host.metaGame);
    viewContext.AddCustomObject<ILocalizationSource>(host.localization);
    viewContext.AddCustomObject<IUIWindowFactory>(windowFactory);
    viewContext.AddCustomObject<IObjectIconFactory>(iconFactory);
    viewContext.AddCustomObject<IFeedback>(host.feedback);
    viewContext.UiRootCanvas = camera.CanvasUI();
    ShowBackground();
}

void Match3Service::ShowBackground() const {
    camera.CanvasBackgroundView().SetBackground(host.metaGame.GetCurrentLevelBackground());
}

// This may be called when no game is shown: a disabled gameView is left alone, while effects and
// pooled views are still collected.
void Match3Service::ClearView() {
    if (gameView.IsEnabled()) gameView.Destroy();
    viewContext.FXDestroyAwaiter().Clean();
    objectPool.ReturnAllToPool();
}

// The scene objects belong to the engine and would outlive the service, so the root is destroyed
// here, unless the engine is already ending its scenes.
Match3Service::~Match3Service() {
    if (!Engine::App().scenes.IsEnding()) root.Destroy();
}

} // namespace Puzzle::Match3
