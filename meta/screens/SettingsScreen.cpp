#include "meta/screens/SettingsScreen.h"

#include "app/notifications/PushNotifications.h"
#include "app/settings/SettingsManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"

namespace Dodi {

void TechInfoItemView::Show(const std::string& text, std::string textToCopy) {
    textLabel->SetText(text);
    click = button->Clicked.Subscribe(
        [textToCopy = std::move(textToCopy)] { Engine::App().device.SetClipboard(textToCopy); });
}

void SettingsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("musicToggle", musicToggle)("soundToggle", soundToggle)("hintToggle", hintToggle);
    f("vibrationToggle", vibrationToggle)("notificationToggle", notificationToggle)("accountText", accountText);
    f("accountButton", accountButton)("supportButton", supportButton)("deleteAccountButton", deleteAccountButton);
    f("termsButton", termsButton)("infoSample", infoSample);
}

void SettingsScreen::Bind(SettingsManager& settings, PushNotificationsManager& notifications) {
    connections += termsButton->Clicked.Subscribe([this] { OnTermsClicked.Raise(); });
    connections += accountButton->Clicked.Subscribe([this] { OnAccountPressed.Raise(); });
    connections += supportButton->Clicked.Subscribe([this] { OnSupportPressed.Raise(); });
    connections += deleteAccountButton->Clicked.Subscribe([this] { OnDeleteAccountPressed.Raise(); });
    const struct {
        SwitchToggle& toggle;
        bool isOn;
        void (SettingsManager::*set)(bool);
        Base::Signal<bool>& changed; // also in a level
    } rows[] = {
        {*musicToggle, settings.IsMusicActive(), &SettingsManager::SetMusicActive, settings.OnMusicActiveChanged},
        {*soundToggle, settings.IsSoundActive(), &SettingsManager::SetSoundActive, settings.OnSoundActiveChanged},
        {*hintToggle, settings.IsHintActive(), &SettingsManager::SetHintActive, settings.OnHintActiveChanged},
        {*vibrationToggle, settings.IsHapticActive(), &SettingsManager::SetHapticActive,
         settings.OnHapticActiveChanged},
    };
    for (auto& row : rows) {
        row.toggle.SetState(row.isOn);
        connections += row.toggle.OnSwitch.Subscribe([&settings, set = row.set](bool isOn) { (settings.*set)(isOn); });
        connections += row.changed.Subscribe([&toggle = row.toggle](bool isOn) { toggle.SetState(isOn); });
    }
    notificationToggle->SetState(notifications.IsNotificationsEnabled());
    connections += notificationToggle->OnSwitch.Subscribe(
        [&notifications](bool isOn) { notifications.SetNotificationsEnabled(isOn); });
}

void SettingsScreen::AddTechInfo(const std::string& text, std::string textToCopy) const {
    auto& line = Engine::Copy(*infoSample, infoSample->Object().Parent());
    line.Object().SetActive(true);
    line.Show(text, std::move(textToCopy));
}

void SettingsScreen::ShowAccount(bool hasServer, bool isAuthorized) {
    accountButton->Object().SetActive(hasServer);
    accountText->SetText(
        Engine::App().languages.GetLocalizedText(isAuthorized ? "settings.signout" : "settings.signin"));
}

} // namespace Dodi
