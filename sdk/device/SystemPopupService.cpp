#include "sdk/device/SystemPopupService.h"

#include <algorithm>

namespace Modules::General {

void SystemPopupService::Show(SystemPopup popup) {
    popups.push_back(std::move(popup));
    if (popups.size() == 1) ShownChanged.Raise();
}

void SystemPopupService::ShowPopupWithoutButtons(std::string title, std::string message) {
    Show({std::move(title), std::move(message), {}});
}

void SystemPopupService::HidePopupWithoutButtons() {
    const auto found = std::ranges::find_if(popups, [](auto& popup) { return popup.buttons.empty(); });
    if (found == popups.end()) return;
    const bool wasShown = found == popups.begin();
    popups.erase(found);
    if (wasShown) ShownChanged.Raise();
}

void SystemPopupService::ShowPopUp(std::string title, std::string message, std::string buttonTitle,
                                   std::function<void()> callback) {
    Show({std::move(title), std::move(message), {{std::move(buttonTitle), std::move(callback)}}});
}

void SystemPopupService::ShowPopUpWithTwoButtons(std::string title, std::string message, SystemPopup::Button first,
                                                 SystemPopup::Button second, bool isVerticalLayout) {
    Show({std::move(title), std::move(message), {std::move(first), std::move(second)}, isVerticalLayout});
}

void SystemPopupService::Press(std::size_t button) {
    const auto callback = popups.at(0).buttons.at(button).callback;
    popups.pop_front();
    ShownChanged.Raise();
    if (callback) callback();
}

} // namespace Modules::General
