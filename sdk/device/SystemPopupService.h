#pragma once

#include "base/Function.h"
#include "engine/scene/Ref.h"
#include "sdk/startup/IInitializableService.h"

#include <deque>
#include <string>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Modules::General {

/// System message: a dialog above the game.
struct SystemPopup {
    struct Button {
        std::string title;
        std::function<void()> callback;
    };

    std::string title, message;
    std::vector<Button> buttons;
    bool isVerticalLayout = false;
    bool isCancelable = false; // closes without an answer when the player taps beside it
    bool isLastBold = false;   // highlights the last button as the recommended one
};

/// Shows system messages above the whole game, one after another.
class SystemPopupService {
public:
    using InQueue = InitQueueService<-300, SystemPopupService>;

    SystemPopupService() = default;
    SystemPopupService(const SystemPopupService&) = delete;
    ~SystemPopupService();

    void Show(SystemPopup popup);
    /// Shows a message that stays until HidePopupWithoutButtons().
    void ShowPopupWithoutButtons(std::string title, std::string message);
    void HidePopupWithoutButtons();
    void ShowPopUp(std::string title, std::string message, std::string buttonTitle, std::function<void()> callback);
    void ShowPopUpWithTwoButtons(std::string title, std::string message, SystemPopup::Button first,
                                 SystemPopup::Button second, bool isVerticalLayout = false);

    /// Returns the visible message, or null.
    const SystemPopup* Shown() const { return popups.empty() ? nullptr : &popups.front(); }
    /// Closes the message, and calls the callback of its button.
    void Press(std::size_t button);
    void Close(); // without an answer
    /// Called for the back key: closes the message if it is cancelable, else shakes it.
    void GoBack();

private:
    void Draw();

    std::deque<SystemPopup> popups;
    Engine::Ref<Engine::SceneObject> dialog;
};

} // namespace Modules::General
