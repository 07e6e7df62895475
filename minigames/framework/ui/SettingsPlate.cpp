#include "minigames/framework/ui/SettingsPlate.h"

#include "app/settings/SettingsManager.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

using Dodi::SettingsManager;

void SettingsPlate::Describe(Base::Fields& f) {
    f("buttons", buttons)("buttonSettings", buttonSettings)("buttonMusic", buttonMusic);
    f("buttonSound", buttonSound)("buttonTaptic", buttonTaptic);
}

void SettingsPlate::Init(SettingsManager* newSettings) {
    settings = newSettings;
    Object().SetActive(settings);
    if (!settings) return;
    connections += buttonSettings->Clicked.Subscribe([this] { buttons->SetShown(!buttons->IsShown()); });
    const auto flip = [this](Engine::Button& button, auto isOn, auto set) {
        connections += button.Clicked.Subscribe([this, isOn, set] {
            (settings->*set)(!(settings->*isOn)());
            RefreshButtons();
        });
    };
    flip(*buttonMusic, &SettingsManager::IsMusicActive, &SettingsManager::SetMusicActive);
    flip(*buttonSound, &SettingsManager::IsSoundActive, &SettingsManager::SetSoundActive);
    flip(*buttonTaptic, &SettingsManager::IsHapticActive, &SettingsManager::SetHapticActive);
    RefreshButtons();
}

void SettingsPlate::RefreshButtons() {
    const auto show = [](const Engine::Button& button, bool isOn) {
        button.Object().FindChild("Off")->SetActive(!isOn);
    };
    show(*buttonMusic, settings->IsMusicActive());
    show(*buttonSound, settings->IsSoundActive());
    show(*buttonTaptic, settings->IsHapticActive());
}

} // namespace QuonMinigames
