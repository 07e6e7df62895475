/*
 * Supplies the texts of the consent dialogs and decides from version numbers which kind of dialog
 * is shown. OfType maps a dialog type to one of two virtual methods, so a subclass can replace the
 * texts and keep the mapping. In AbTestPopupData the setter and Loaded both keep targetIosVersion
 * a text that can be parsed, which the comparison in IsShowAttPopup relies on.
 */
#include "sdk/privacy/PrivacyPopups.h"

#include "engine/app/Log.h"
#include "sdk/values/Version.h"

#include <stdexcept>

namespace Modules::General {

std::optional<PopupContentTexts> IPrivacyPopupContentTexts::OfType(SystemPopupType systemPopupType) const {
    switch (systemPopupType) {
    case SystemPopupType::None: return std::nullopt;
    case SystemPopupType::First: return FirstSystemPopupContentTexts();
    case SystemPopupType::Second: return SecondSystemPopupContentTexts();
    }
    throw std::out_of_range("systemPopupType");
}

PopupContentTexts DefaultPrivacyPopupContentTexts::FirstSystemPopupContentTexts() const {
    // The values fill Header, Message, FirstButtonText and SecondButtonText in this order. In both
    // dialogs ACCEPT is the second button.
    return {"Important", "By choosing ACCEPT, I agree with the Terms of Use and Privacy Policy.", "Terms of Use",
            "ACCEPT"};
}

PopupContentTexts DefaultPrivacyPopupContentTexts::SecondSystemPopupContentTexts() const {
    return {"Important",
            "Tap ACCEPT to get better experience in the game and receive personalized ads. When you tap ACCEPT, you "
            "let our ad partners to reach you with personalized ads, delivering high quality content that is relevant "
            "to you, and process your data for this purpose. Such processing should help to ensure the quality of "
            "relevant titles and improve experience of users.  Check out our privacy policy to know who our ad "
            "partners are and what kind of data they process. You must be at least 16 years old to ACCEPT.",
            "Deny", "ACCEPT"};
}

void AbTestPopupData::SetAttPopupTargetIosVersion(std::string text) {
    if (!ParseVersion(text)) throw std::invalid_argument("'" + text + "' is no version");
    targetIosVersion = std::move(text);
}

bool AbTestPopupData::IsShowAttPopup() const {
    // With the defaults, 1.0 is below 14.5, so this is false and IsShowGdprPopup is true.
    return ParseVersion(DefaultCurrentIosVersion) >= ParseVersion(targetIosVersion);
}

// Describe hands out the field itself, so a loaded text bypasses the check in the setter and is
// checked here instead.
void AbTestPopupData::Loaded() {
    if (ParseVersion(targetIosVersion)) return;
    Engine::Log::Error("targetIosVersion of the consent popups is not a version: '" + targetIosVersion + "'");
    targetIosVersion = DefaultTargetIosVersion;
}

} // namespace Modules::General
