#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// Settings button of a craft with a plate that unfolds: switches for music, sound and vibration, and a button to
/// leave. It stores no settings: `getSetting` returns them, and `onButtonClick` is called for all clicks.
class UISettingsPlate final : public Engine::Component {
public:
    enum class ButtonName : std::uint8_t { Settings, Music, Sound, Taptic, Quit, Unfold, Fold };

    void Init(std::function<bool(ButtonName)> newGetSetting, std::function<void(ButtonName)> newOnButtonClick);
    void SetShown(bool value);
    void Fold() { SetUnfolded(false); }
    void Unfold() { SetUnfolded(true); }
    void RefreshButtons();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void LateUpdate() override;

private:
    void SetUnfolded(bool value);
    void SendEvent(ButtonName button);

    Engine::Ref<HidingPart> buttonSettings, buttonMusic, buttonSound, buttonTaptic, buttonQuit;
    /// Parts that are animated when the plate unfolds. The first one is the plate, on which the button to leave moves.
    std::vector<Engine::Ref<UIAnimator>> foldingAnimators;
    /// If the plate is wider than this, the switches move to the left by `buttonsStretchRatio` times the
    /// difference.
    float maxPanelWidth = 590, buttonsStretchRatio = 0.7f;
    float togglesOffset = 0; // how far the switches have moved
    std::function<bool(ButtonName)> getSetting;
    std::function<void(ButtonName)> onButtonClick;
    bool isUnfolded = false;
};

} // namespace QuonMinigames
