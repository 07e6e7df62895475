#pragma once

#include "engine/scene/Ref.h"
#include "match3/session/TextIds.h"
#include "match3/session/Windows.h"

#include <map>

namespace Engine {
class SceneObject;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
class ILocalizationSource;
class IObjectAssetRepository;

namespace UIWindowOrderCollection {

/// Drawing order of a window: higher ones lie in front; 0 for unknown names.
int GetOrder(std::string_view windowName);

} // namespace UIWindowOrderCollection

/// What the screen of a level does about an open window. Flags.
enum WindowTraits : unsigned {
    PopsUp = 1,         // plays the sound "UiPopup" when the window opens
    HidesGuide = 2,     // hides the guide while the window is open
    AnswersBack = 4,    // lets the back button press the window's close button
    DampsMusic = 8,     // lowers the music while the window is open
    GivesWay = 16,      // closes the window for the settings, the quit window, and the end of the level
    GoesWithBoard = 32, // closes the window with the board: a panel around the board
};
/// Returns whether the window has the trait. Windows that the table in the source file does not list have none.
bool Has(std::string_view windowName, WindowTraits trait);

/// Creates the default windows from their templates. If a window still exists, it is returned again.
class Match3UIWindowFactory final : public IUIWindowFactory {
public:
    /// The windows become children of `uiCanvas`.
    Match3UIWindowFactory(Engine::SceneObject& uiCanvas, IBrixMetaGame& metaGame, IObjectAssetRepository& assets,
                          ILocalizationSource& localization)
        : uiCanvas(uiCanvas), metaGame(metaGame), assets(assets), localization(localization) {}

    IUIWindowControl* Construct(std::string_view windowTypeName) override;

private:
    Engine::SceneObject& uiCanvas;
    IBrixMetaGame& metaGame;
    IObjectAssetRepository& assets;
    ILocalizationSource& localization;
    std::map<std::string, Engine::Ref<IUIWindowControl>, std::less<>> windows; // by name of the template
};

/// Asks a second factory for the windows that the first one does not have: so the host can replace any of them.
class CompositeUIWindowFactory final : public IUIWindowFactory {
public:
    /// `primary` may be null.
    CompositeUIWindowFactory(IUIWindowFactory* primary, IUIWindowFactory& auxiliary)
        : primary(primary), auxiliary(auxiliary) {}

    IUIWindowControl* Construct(std::string_view windowTypeName) override {
        IUIWindowControl* window = primary ? primary->Construct(windowTypeName) : nullptr;
        return window ? window : auxiliary.Construct(windowTypeName);
    }

private:
    IUIWindowFactory* primary;
    IUIWindowFactory& auxiliary;
};

/// Sets the drawing order of each window when it becomes visible. Before that, some windows have no object.
class SorterUIWindowFactoryDecorator final : public IUIWindowFactory {
public:
    explicit SorterUIWindowFactoryDecorator(IUIWindowFactory& factory) : factory(factory) {}

    IUIWindowControl* Construct(std::string_view windowTypeName) override;

private:
    IUIWindowFactory& factory;
};

} // namespace Puzzle::Match3
