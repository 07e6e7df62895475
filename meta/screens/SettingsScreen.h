#pragma once

#include "engine/text/Text.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

class SettingsManager;

/// The player's switches.
class SettingsScreen final : public BaseFrame {
public:
    /// Once.
    void Bind(SettingsManager& settings, const std::string& version);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<SwitchToggle> musicToggle, soundToggle, hintToggle, vibrationToggle;
    Engine::Ref<Engine::Text> techInfo;
};

} // namespace Dodi
