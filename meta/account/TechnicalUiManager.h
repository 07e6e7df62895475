#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <functional>
#include <map>
#include <string>

namespace Engine {
class Button;
class Canvas;
class Text;
} // namespace Engine

namespace Dodi {

class InputManager;

enum class TechnicalWindow {
    ForceUpdate,
    SoftUpdate,
    RebootRequest,
    Transaction,
    Logout,
    FbLogout,
    AuthFailed,
    InternetNeeded,
    DiskFull,
    FbAuthSuccess,
    FbLogoutSuccess,
    DeleteAccountDescription,
    DeleteAccountDialog,
    LaterSave,
};
ENUM_NAMES(TechnicalWindow, ForceUpdate, SoftUpdate, RebootRequest, Transaction, Logout, FbLogout, AuthFailed,
           InternetNeeded, DiskFull, FbAuthSuccess, FbLogoutSuccess, DeleteAccountDescription, DeleteAccountDialog,
           LaterSave);

/// Texts in place of those that a window usually has. An empty one changes nothing.
struct TechnicalTexts {
    std::string title, message;
};

/// One window of the TechnicalUiManager. All have the same parts; those that aren't needed are hidden.
class TechnicalWindowView final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> titleText, messageText, yesText, noText;
    Engine::Ref<Engine::Button> yesButton, noButton, closeButton;
    Engine::Ref<Engine::Button> backButton; // pressed by the back key; null if the window can't be refused
    Engine::Ref<Engine::SceneObject> panel;
    float animationSpeed = 1; // factor for the duration of the animation
    Base::Connections clicks;

    /// Lets the window jump into view, even while the game is paused.
    void PlayAppear() const;
    void Describe(Base::Fields& f) override;
};

/// Shows messages that keep the player from playing, such as a missing connection or a required update. They are drawn
/// above everything else, and work while the rest of the game is blocked. The game below gets no touches and keys.
class TechnicalUiManager final {
public:
    explicit TechnicalUiManager(InputManager& input) : input(input) {}
    TechnicalUiManager(const TechnicalUiManager&) = delete;
    ~TechnicalUiManager();

    /// Does nothing if the window is open already. `onYes` is called after the player has closed the window, unless
    /// they refused. Buttons that open the store or quit the game don't close it.
    void Open(TechnicalWindow window, std::function<void()> onYes = {}, const TechnicalTexts& texts = {});
    void Close(TechnicalWindow window);
    /// Returns null while the window is closed.
    TechnicalWindowView* Find(TechnicalWindow window) const;

private:
    void GoBack() const;

    InputManager& input;
    Engine::Ref<Engine::Canvas> canvas;
    std::map<TechnicalWindow, Engine::Ref<TechnicalWindowView>> windows;
};

} // namespace Dodi
