#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// Behind a button of its own it has switches for what is heard and felt, and the way out, on a plate that folds: as
/// that grows, they come out one after the other. It keeps nothing: it asks how things stand, and tells what was
/// pressed.
class UISettingsPlate final : public Engine::Component {
public:
    enum class ButtonName : std::uint8_t { Settings, Music, Sound, Taptic, Quit, Unfold, Fold };

    void Init(std::function<bool(ButtonName)> newIsEnabled, std::function<void(ButtonName)> newOnButtonClick);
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
    /// The first one is the plate, on which the way out travels.
    std::vector<Engine::Ref<UIAnimator>> foldingAnimators;
    /// A wider one pushes the switches to the left, by this share of what is too much.
    float maxPanelWidth = 590, buttonsStretchRatio = 0.7f;
    float pushed = 0; // so far they are now
    std::function<bool(ButtonName)> isEnabled;
    std::function<void(ButtonName)> onButtonClick;
    bool isUnfolded = false;
};

} // namespace QuonMinigames
