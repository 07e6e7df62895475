#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

class SettingsManager;

/// The player's switches.
class SettingsScreen final : public BaseFrame {
public:
    /// Once.
    void Bind(SettingsManager& settings, const std::string& version);

    Base::Signal<> OnAccountPressed, OnSupportPressed, OnDeleteAccountPressed;
    /// Without a server there is no account to sign in to.
    void ShowAccount(bool hasServer, bool isAuthorized);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<SwitchToggle> musicToggle, soundToggle, hintToggle, vibrationToggle;
    Engine::Ref<Engine::Text> techInfo, accountText;
    Engine::Ref<Engine::Button> accountButton, supportButton, deleteAccountButton;
};

} // namespace Dodi
