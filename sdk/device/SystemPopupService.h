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

/// A message of the device that lies above the game.
struct SystemPopup {
    struct Button {
        std::string title;
        std::function<void()> callback;
    };

    std::string title, message;
    std::vector<Button> buttons;
    bool isVerticalLayout = false;
    bool isCancelable = false; // by a touch beside it, without an answer
    bool isLastBold = false;   // the button that the player is meant to press
};

/// Shows messages of the device, one after another, above all that the game shows.
class SystemPopupService {
public:
    using InQueue = InitQueueService<-300, SystemPopupService>;

    SystemPopupService() = default;
    SystemPopupService(const SystemPopupService&) = delete;
    ~SystemPopupService();

    void Show(SystemPopup popup);
    /// Stays until it is hidden.
    void ShowPopupWithoutButtons(std::string title, std::string message);
    void HidePopupWithoutButtons();
    void ShowPopUp(std::string title, std::string message, std::string buttonTitle, std::function<void()> callback);
    void ShowPopUpWithTwoButtons(std::string title, std::string message, SystemPopup::Button first,
                                 SystemPopup::Button second, bool isVerticalLayout = false);

    /// The one on the screen, or none.
    const SystemPopup* Shown() const { return popups.empty() ? nullptr : &popups.front(); }
    /// What a press of this button does: closes it and calls back.
    void Press(std::size_t button);
    void Close();
    /// The back key: it closes what may be closed without an answer, and all else shakes its head.
    void GoBack();

private:
    void Draw();

    std::deque<SystemPopup> popups;
    Engine::Ref<Engine::SceneObject> drawn;
};

} // namespace Modules::General
