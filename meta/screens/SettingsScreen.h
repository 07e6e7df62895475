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
    void Show(const std::string& text, std::function<std::string()> textToCopy);
    void Describe(Base::Fields& f) override { FIELDS(f, textLabel, button); }

private:
    Engine::Ref<Engine::Text> textLabel;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

/// With what the player may sign in.
enum class UiAuthProvider : std::int32_t { GooglePlay, Apple, Facebook };

struct UiAuthStatus {
    bool IsAvailable = false; // without a server there is no account
    bool SignedInGooglePlay = false, SignedInApple = false, SignedInFacebook = false, FacebookAvailable = false;
};

/// Each signs in or out.
class GeneralAuthorizationButtons final : public Engine::Component {
public:
    Base::Signal<UiAuthProvider> OnAuthorizationButtonPressed;
    Base::Signal<> OnDeleteAccountPressed;

    void SetData(const UiAuthStatus& status) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Button> signInGooglePlayButton, signOutGooglePlayButton, signInFacebookButton,
        signOutFacebookButton, deleteAccountButton;
};

/// The player's switches.
class SettingsScreen final : public BaseFrame {
public:
    /// Once.
    void Bind(SettingsManager& settings, PushNotificationsManager& notifications);
    void AddTechInfo(const std::string& text, std::function<std::string()> textToCopy) const;

    Base::Signal<> OnSupportPressed, OnTermsClicked;
    GeneralAuthorizationButtons& AccountButtons() const { return *generalAuthorizationButtons; }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<SwitchToggle> musicToggle, soundToggle, hintToggle, vibrationToggle, notificationToggle;
    Engine::Ref<GeneralAuthorizationButtons> generalAuthorizationButtons;
    Engine::Ref<Engine::Button> supportButton, termsButton;
    Engine::Ref<Engine::SceneObject> vibrationRow;
    Engine::Ref<TechInfoItemView> infoSample; // stands where the first one goes
};

} // namespace Dodi
