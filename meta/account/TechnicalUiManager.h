#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <functional>
#include <map>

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

/// One of them on the screen. All look alike; what is not needed is not there.
class TechnicalWindowView final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> titleText, messageText, yesText, noText;
    Engine::Ref<Engine::Button> yesButton, noButton, closeButton;
    Engine::Ref<Engine::SceneObject> panel;
    float animationSpeed = 1; // the greater, the longer it takes
    Base::Connections clicks;

    /// It jumps up a little, also while the game stands.
    void PlayAppear() const;
    void Describe(Base::Fields& f) override;
};

/// Tells the player what keeps him from playing on. These windows lie over everything, and stand when nothing else
/// does.
class TechnicalUiManager final {
public:
    explicit TechnicalUiManager(InputManager& input) : input(input) {}
    TechnicalUiManager(const TechnicalUiManager&) = delete;
    ~TechnicalUiManager();

    /// Nothing happens when it is open. It closes before the player's answer is told.
    void Open(TechnicalWindow window, std::function<void()> onYes = {});
    void Close(TechnicalWindow window);
    /// None while it is closed.
    TechnicalWindowView* Find(TechnicalWindow window) const;

private:
    InputManager& input;
    Engine::Ref<Engine::Canvas> canvas;
    std::map<TechnicalWindow, Engine::Ref<TechnicalWindowView>> windows;
};

} // namespace Dodi
