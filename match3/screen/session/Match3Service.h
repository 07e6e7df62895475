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

/// What the host brings along for its levels.
struct Match3Host {
    IBrixMetaGame& metaGame;
    LevelRepository& levels;
    IFeatureRepository& features;
    IObjectAssetRepository& assets;
    ILocalizationSource& localization;
    LevelFeedback& feedback;
    ILevelTools* tools = nullptr;
    IUIWindowFactory* windows = nullptr; // of its own, in place of those of the levels
};

/// Has what all levels share and what would take too long to make for each: the camera, the view of the board with its
/// pool, the windows.
class Match3Service final {
    Engine::SceneObject& root;

public:
    /// Makes known to templates all that levels need.
    static void Register(Engine::Content& content);

    explicit Match3Service(const Match3Host& host);
    Match3Service(const Match3Service&) = delete;
    ~Match3Service();

    /// For the game that is about to be shown: gives its views all that the levels share.
    /// The level editor has a factory of its own.
    void PrepareView(IGameController& controller, std::shared_ptr<const LevelData> level,
                     IViewFactory* ofEditor = nullptr);
    /// What its host wants behind its levels now.
    void ShowBackground() const;
    /// Fills the pool with what the next game will show, and drops what that does not need. Once for each level of the
    /// host.
    void Prewarm(const Board& board);
    /// Drops all that was kept for further levels. It is made and read anew when it is needed.
    void ForceClearCache();
    /// Takes the game away that is shown, with all effects that still play.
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
    Match3UIWindowFactory ownWindows;
    CompositeUIWindowFactory allWindows;

public:
    IObjectIconFactory& iconFactory;
    SorterUIWindowFactoryDecorator windowFactory;
};

} // namespace Puzzle::Match3
