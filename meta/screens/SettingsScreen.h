#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

class PushNotificationsManager;
class SettingsManager;

/// A line for those who ask for help. A touch copies what support wants to know.
class TechInfoItemView final : public Engine::Component {
public:
    void Show(const std::string& text, std::string textToCopy);
    void Describe(Base::Fields& f) override { f("textLabel", textLabel)("button", button); }

private:
    Engine::Ref<Engine::Text> textLabel;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

/// The player's switches.
class SettingsScreen final : public BaseFrame {
public:
    /// Once.
    void Bind(SettingsManager& settings, PushNotificationsManager& notifications);
    void AddTechInfo(const std::string& text, std::string textToCopy) const;

    Base::Signal<> OnAccountPressed, OnSupportPressed, OnDeleteAccountPressed, OnTermsClicked;
    /// Without a server there is no account to sign in to.
    void ShowAccount(bool hasServer, bool isAuthorized);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<SwitchToggle> musicToggle, soundToggle, hintToggle, vibrationToggle, notificationToggle;
    Engine::Ref<Engine::Text> accountText;
    Engine::Ref<Engine::Button> accountButton, supportButton, deleteAccountButton, termsButton;
    Engine::Ref<TechInfoItemView> infoSample; // stands where the first one goes
};

} // namespace Dodi
