#include "meta/screens/SettingsScreen.h"

#include "app/notifications/PushNotifications.h"
#include "app/settings/SettingsManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "sdk/log/CustomDebug.h"

namespace Dodi {

void TechInfoItemView::Show(const std::string& text, std::function<std::string()> textToCopy) {
    textLabel->SetText(text);
    click = button->Clicked.Subscribe(
        [textToCopy = std::move(textToCopy)] { Engine::App().device.SetClipboard(textToCopy()); });
}

void GeneralAuthorizationButtons::Describe(Base::Fields& f) {
    FIELDS(f, signInGooglePlayButton, signOutGooglePlayButton, signInFacebookButton, signOutFacebookButton,
           deleteAccountButton);
}

void GeneralAuthorizationButtons::Created() {
    const auto raise = [this](UiAuthProvider provider) {
        return [this, provider] { OnAuthorizationButtonPressed.Raise(provider); };
    };
    for (const auto& button : {signInGooglePlayButton, signOutGooglePlayButton})
        connections += button->Clicked.Subscribe(raise(UiAuthProvider::GooglePlay));
    for (const auto& button : {signInFacebookButton, signOutFacebookButton})
        connections += button->Clicked.Subscribe(raise(UiAuthProvider::Facebook));
    connections += deleteAccountButton->Clicked.Subscribe([this] { OnDeleteAccountPressed.Raise(); });
}

void GeneralAuthorizationButtons::SetData(const UiAuthStatus& status) const {
    const bool hasFacebook = status.IsAvailable && status.FacebookAvailable;
    signInGooglePlayButton->Object().SetActive(status.IsAvailable && !status.SignedInGooglePlay);
    signOutGooglePlayButton->Object().SetActive(status.IsAvailable && status.SignedInGooglePlay);
    signInFacebookButton->Object().SetActive(hasFacebook && !status.SignedInFacebook);
    signOutFacebookButton->Object().SetActive(hasFacebook && status.SignedInFacebook);
}

void SettingsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, musicToggle, soundToggle, hintToggle, vibrationToggle, vibrationRow, notificationToggle,
           generalAuthorizationButtons, supportButton, termsButton, infoSample);
}

void SettingsScreen::Bind(SettingsManager& settings, PushNotificationsManager& notifications) {
    connections += termsButton->Clicked.Subscribe([this] { OnTermsClicked.Raise(); });
    connections += supportButton->Clicked.Subscribe([this] { OnSupportPressed.Raise(); });
    vibrationRow->SetActive(Engine::App().haptics.IsAvailable());
    const struct {
        const char* name;
        SwitchToggle& toggle;
        bool isOn;
        void (SettingsManager::*set)(bool);
        Base::Signal<bool>& changed; // also in a level
    } rows[] = {
        {"Music", *musicToggle, settings.IsMusicActive(), &SettingsManager::SetMusicActive,
         settings.OnMusicActiveChanged},
        {"Sound", *soundToggle, settings.IsSoundActive(), &SettingsManager::SetSoundActive,
         settings.OnSoundActiveChanged},
        {"Hint", *hintToggle, settings.IsHintActive(), &SettingsManager::SetHintActive, settings.OnHintActiveChanged},
        {"Vibration", *vibrationToggle, settings.IsHapticActive(), &SettingsManager::SetHapticActive,
         settings.OnHapticActiveChanged},
    };
    for (auto& row : rows) {
        row.toggle.SetState(row.isOn);
        connections += row.toggle.OnSwitch.Subscribe([&settings, set = row.set, name = row.name](bool isOn) {
            CustomDebug::LogFormat("SettingsWindow {0} switched to {1} ", name, isOn);
            (settings.*set)(isOn);
        });
        connections += row.changed.Subscribe([&toggle = row.toggle](bool isOn) { toggle.SetState(isOn); });
    }
    notificationToggle->SetState(notifications.IsNotificationsEnabled());
    connections += notificationToggle->OnSwitch.Subscribe([&notifications](bool isOn) {
        CustomDebug::LogFormat("SettingsWindow Notification switched to {0} ", isOn);
        notifications.SetNotificationsEnabled(isOn);
    });
}

void SettingsScreen::AddTechInfo(const std::string& text, std::function<std::string()> textToCopy) const {
    auto& line = Engine::Copy(*infoSample, infoSample->Object().Parent());
    line.Object().SetActive(true);
    line.Show(text, std::move(textToCopy));
}

} // namespace Dodi
