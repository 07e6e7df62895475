#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/ui/HidingPart.h"

namespace Dodi {
class SettingsManager;
}

namespace QuonMinigames {

/// A gear that unfolds the switches for music, sound and vibration.
class SettingsPlate final : public Engine::Component {
public:
    /// None: there is nothing to set, and no gear.
    void Init(Dodi::SettingsManager* newSettings);
    void Fold() { buttons->Hide(); }

    void Describe(Base::Fields& f) override;

private:
    void RefreshButtons();

    Engine::Ref<HidingPart> buttons;
    Engine::Ref<Engine::Button> buttonSettings, buttonMusic, buttonSound, buttonTaptic;
    Dodi::SettingsManager* settings = nullptr;
};

} // namespace QuonMinigames
