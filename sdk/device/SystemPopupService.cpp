/*
 * Queues system messages and keeps a dialog on the screen for the first one. Draw() is the one
 * place that replaces the dialog, so whatever changes the front of the queue has to call it
 * afterwards. Messages further back wait until those before them are gone.
 */
#include "sdk/device/SystemPopupService.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "sdk/device/SystemPopupView.h"

#include <algorithm>

namespace Modules::General {

SystemPopupService::~SystemPopupService() {
    // Emptying the queue first makes Draw() remove the dialog without building another.
    popups.clear();
    Draw();
}

void SystemPopupService::Draw() {
    if (dialog) dialog->Destroy();
    dialog = popups.empty() ? nullptr : &DrawSystemPopup(*this, popups.front());
}

void SystemPopupService::Show(SystemPopup popup) {
    popups.push_back(std::move(popup));
    if (popups.size() == 1) Draw();
}

void SystemPopupService::ShowPopupWithoutButtons(std::string title, std::string message) {
    Show({std::move(title), std::move(message), {}});
}

void SystemPopupService::HidePopupWithoutButtons() {
    // The first message without buttons may still be waiting behind others; then it is removed and
    // the visible dialog stays.
    const auto found = std::ranges::find_if(popups, [](auto& popup) { return popup.buttons.empty(); });
    if (found == popups.end()) return;
    // Read before erase(), which invalidates the iterator.
    const bool wasShown = found == popups.begin();
    popups.erase(found);
    if (wasShown) Draw();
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
    // Copied, because Close() destroys the message that owns it. Closing first means that the
    // callback finds the queue already updated if it shows a new message.
    const auto callback = popups.at(0).buttons.at(button).callback;
    Close();
    if (callback) callback();
}

void SystemPopupService::Close() {
    popups.pop_front();
    Draw();
}

void SystemPopupService::GoBack() {
    if (popups.empty()) return;
    if (popups.front().isCancelable) return Close();
    Engine::PunchPosition(*dialog->FindDescendant("Panel"), {26, 0, 0}, 0.35f);
}

} // namespace Modules::General
