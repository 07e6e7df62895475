/*
 * Passes popups and toasts on to the game's own display code, and answers the question about the
 * player's location from a field. A popup's buttons are sorted and reduced here before
 * SystemPopupService shows it.
 */
#include "sdk/native/FeskActivity.h"

#include "engine/app/Application.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/SystemPopupView.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"

namespace Modules::General {

FeskActivity& FeskActivity::Instance() { return Engine::App().The<FeskActivity>(); }

void FeskActivity::ShowPopup(std::string title, std::string message, bool isCancelable,
                             const std::vector<FeskAndroidButtonOnPopup>& buttons, bool isBoldAcceptButton) {
    using enum FeskAndroidButtonOnPopup::ButtonIndex;
    // Logged first, because the next line moves both texts away.
    CustomDebug::Log("ShowPopup " + title + ": " + message);
    SystemPopup popup{.title = std::move(title), .message = std::move(message), .isCancelable = isCancelable};
    for (const auto index : {Neutral, Negative, Positive}) {
        const FeskAndroidButtonOnPopup* lastButton = nullptr;
        // No break: of several buttons with the same index, the last one wins.
        for (auto& button : buttons)
            if (button.index == index) lastButton = &button;
        if (!lastButton) continue;
        popup.buttons.push_back({lastButton->label, lastButton->clickCallback});
        // Set anew for each button added, so it ends up true only if a positive button exists and
        // therefore stands last.
        popup.isLastBold = isBoldAcceptButton && index == Positive;
    }
    Services::GetOrCreateService<SystemPopupService>().Show(std::move(popup));
}

void FeskActivity::RequestIsEeaLocation(const std::string&, float, std::function<void(bool)> callback) const {
    // Answers before this method returns, so the callback must not be empty.
    callback(isLocationInEeaOrUnknown);
}

void FeskActivity::ShowToast(const std::string& text) { DrawToast(text); }

} // namespace Modules::General
