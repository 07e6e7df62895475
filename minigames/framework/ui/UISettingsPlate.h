#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// Behind a button of its own it has switches for what is heard and felt, and the way out. It keeps nothing: it asks
/// how things stand, and tells what was pressed.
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

private:
    void SetUnfolded(bool value);
    void SendEvent(ButtonName button);

    Engine::Ref<HidingPart> buttonSettings, buttonMusic, buttonSound, buttonTaptic, buttonQuit;
    std::function<bool(ButtonName)> isEnabled;
    std::function<void(ButtonName)> onButtonClick;
    bool isUnfolded = false;
};

} // namespace QuonMinigames
