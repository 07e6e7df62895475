#include "meta/screens/SettingsScreen.h"

#include "app/settings/SettingsManager.h"

namespace Dodi {

void SettingsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("musicToggle", musicToggle)("soundToggle", soundToggle)("hintToggle", hintToggle);
    f("vibrationToggle", vibrationToggle)("techInfo", techInfo);
}

void SettingsScreen::Bind(SettingsManager& settings, const std::string& version) {
    techInfo->SetText(version);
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
}

} // namespace Dodi
