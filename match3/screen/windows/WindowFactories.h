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

/// Windows with a higher order lie in front. 0 for unknown names.
int GetOrder(std::string_view windowName);

} // namespace UIWindowOrderCollection

/// What the screen of a level does about a window that is open.
enum WindowTraits : unsigned {
    PopsUp = 1,         // it is heard as the windows around the levels are
    HidesGuide = 2,     // nobody leads meanwhile
    AnswersBack = 4,    // the back button does what its cross does
    DampsMusic = 8,     // which makes room for it
    GivesWay = 16,      // it goes when the level ends, or the player wants something else
    GoesWithBoard = 32, // it is a panel around that
};
bool Has(std::string_view windowName, WindowTraits trait);

/// Makes the game's own windows from their templates and gives them what they need. One that is still there is
/// answered again.
class Match3UIWindowFactory final : public IUIWindowFactory {
public:
    /// The windows come to stand below the canvas.
    Match3UIWindowFactory(Engine::SceneObject& uiCanvas, IBrixMetaGame& metaGame, IObjectAssetRepository& assets,
                          ILocalizationSource& localization)
        : uiCanvas(uiCanvas), metaGame(metaGame), assets(assets), localization(localization) {}

    IUIWindowControl* Construct(std::string_view windowTypeName) override;

private:
    Engine::SceneObject& uiCanvas;
    IBrixMetaGame& metaGame;
    IObjectAssetRepository& assets;
    ILocalizationSource& localization;
    std::map<std::string, Engine::Ref<IUIWindowControl>, std::less<>> windows; // by the name of the template
};

/// Asks a second factory for the windows that the first one does not have: so the host can replace any of them.
class CompositeUIWindowFactory final : public IUIWindowFactory {
public:
    /// The first one may be missing.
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

/// Puts each window in its place among the others as soon as it is seen: some have no object before.
class SorterUIWindowFactoryDecorator final : public IUIWindowFactory {
public:
    explicit SorterUIWindowFactoryDecorator(IUIWindowFactory& factory) : factory(factory) {}

    IUIWindowControl* Construct(std::string_view windowTypeName) override;

private:
    IUIWindowFactory& factory;
};

} // namespace Puzzle::Match3
