#pragma once

#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/board/ViewFactory.h"
#include "match3/view/pieces/PatternNames.h"

namespace Engine {
class Content;
}
namespace Puzzle {
class Board;
class LevelData;
class LevelRepository;
} // namespace Puzzle

namespace Puzzle::Match3 {

class GameplaySessionUserInput;
class GameView;
class IFeatureRepository;
class IObjectAssetRepository;
class IGameController;
class ILevelTools;
class LevelFeedback;
class MainCamera;
class ViewContext;

/// Everything that the host provides for its levels.
struct Match3Host {
    IBrixMetaGame& metaGame;
    LevelRepository& levels;
    IFeatureRepository& features;
    IObjectAssetRepository& assets;
    ILocalizationSource& localization;
    LevelFeedback& feedback;
    ILevelTools* tools = nullptr;
    IUIWindowFactory* windows = nullptr; // replace the default windows of levels; null = none
};

/// Owns what all levels share because it takes long to load: the camera, the view of the board, the pool of views, and
/// the windows.
class Match3Service final {
    Engine::SceneObject& root;

public:
    /// Registers all components and configs that templates of levels use.
    static void Register(Engine::Content& content);

    explicit Match3Service(const Match3Host& host);
    Match3Service(const Match3Service&) = delete;
    ~Match3Service();

    /// Connects the view of the board with a game that is about to be shown. The level editor passes its own view
    /// factory.
    void PrepareView(IGameController& controller, std::shared_ptr<const LevelData> level,
                     IViewFactory* editorViews = nullptr);
    /// Shows the background that the host has for the current level.
    void ShowBackground() const;
    /// Fills the pool with views for the pieces of the board, and drops views that it does not need. Does nothing if
    /// the host's current level has not changed since the last call.
    void Prewarm(const Board& board);
    /// Drops all pooled views and cached templates, which are loaded again when needed.
    void ForceClearCache();
    /// Removes the shown game, with all effects that still play.
    void ClearView();

    const Match3Host host;
    ViewContext& viewContext;
    MainCamera& camera;
    GameView& gameView;
    GameplaySessionUserInput& userInput;
    ObjectPool& objectPool;
    ViewFactory viewFactory;

private:
    std::string prewarmedLevel;
    const std::unique_ptr<IObjectIconFactory> ownIcons;
    Match3UIWindowFactory defaultWindows;
    CompositeUIWindowFactory allWindows;
    /// Templates of the windows that open at a victory, while the last pieces still move.
    std::vector<std::shared_ptr<const Engine::SceneObject>> victoryWindows;

public:
    IObjectIconFactory& iconFactory;
    SorterUIWindowFactoryDecorator windowFactory;
};

} // namespace Puzzle::Match3
