#pragma once

#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"

#include <deque>
#include <string>
#include <vector>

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
};

/// Shows messages of the device, one after another. Here it is the game itself, or a test, that draws what is Shown()
/// and reports what was pressed.
class SystemPopupService {
public:
    using InQueue = InitQueueService<-300, SystemPopupService>;

    /// Stays until it is hidden.
    void ShowPopupWithoutButtons(std::string title, std::string message);
    void HidePopupWithoutButtons();
    void ShowPopUp(std::string title, std::string message, std::string buttonTitle, std::function<void()> callback);
    void ShowPopUpWithTwoButtons(std::string title, std::string message, SystemPopup::Button first,
                                 SystemPopup::Button second, bool isVerticalLayout = false);

    /// The one on the screen, or none.
    const SystemPopup* Shown() const { return popups.empty() ? nullptr : &popups.front(); }
    /// Closes it and calls back.
    void Press(std::size_t button);
    Base::Signal<> ShownChanged;

private:
    void Show(SystemPopup popup);

    std::deque<SystemPopup> popups;
};

} // namespace Modules::General
