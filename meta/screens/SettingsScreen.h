#pragma once

#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

class SettingsManager;

/// Line with technical information for support. A touch copies `textToCopy()`, or the text itself if that is empty.
class TechInfoItemView final : public Engine::Component {
public:
    void Show(const std::string& text, std::function<std::string()> textToCopy);
    void Describe(Base::Fields& f) override { FIELDS(f, textLabel, button); }

private:
    Engine::Ref<Engine::Text> textLabel;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

/// Services with which the player can sign in.
enum class UiAuthProvider : std::int32_t { GooglePlay, Apple, Facebook };

struct UiAuthStatus {
    bool IsAvailable = false; // false without a server
    bool SignedInGooglePlay = false, SignedInApple = false, SignedInFacebook = false, FacebookAvailable = false;
};

/// Buttons for signing in and out, and for deleting the account.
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
    Engine::Ref<Engine::SceneObject> accountHint;
    Engine::Ref<Engine::TermText> accountHintText;
};

/// Buttons above the leaderboards: feedback about the game, and signing in where the player's friends are.
class RatingButtons final : public Engine::Component {
public:
    Base::Signal<> OnFeedbackPressed, OnLoginPressed;

    void SetFacebookLoginAvailable(bool isAvailable) const { loginButton->Object().SetActive(isAvailable); }

    void Describe(Base::Fields& f) override { FIELDS(f, feedbackButton, loginButton); }

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Button> feedbackButton, loginButton;
};

/// Tab with the player's settings. Each row is a switch, and the panel grows with the rows.
class SettingsScreen final : public BaseFrame {
public:
    /// Creates the rows. Must be called once.
    void Bind(SettingsManager& settings);
    void AddTechInfo(const std::string& text, std::function<std::string()> textToCopy);
    void ClearTechInfo();

    Base::Signal<> OnTermsClicked;
    void SetTermsAvailable(bool isAvailable) const { termsButton->Object().SetActive(isAvailable); }
    GeneralAuthorizationButtons& AccountButtons() const { return *generalAuthorizationButtons; }
    /// Parent for content above the switches, which moves with the panel.
    Engine::SceneObject& Panel() const { return panel->Object(); }

    /// Leaves the back button to Home, which returns to the tab with the room.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    struct Row {
        std::string Switch, Term; // name of the switch in SettingsManager, and key of its text
        std::shared_ptr<Engine::Sprite> Icon;
        void Describe(Base::Fields& f);
    };
    void AddRow(SettingsManager& settings, const Row& row);

    std::vector<Row> rows;
    float rowHeight = 0; // including the gap to the next row
    Engine::Ref<Engine::RectTransform> panel, rowSample;
    Engine::Ref<GeneralAuthorizationButtons> generalAuthorizationButtons;
    Engine::Ref<Engine::Button> termsButton;
    Engine::Ref<TechInfoItemView> infoSample; // template; lies where the first line goes
    std::vector<Engine::Ref<TechInfoItemView>> infos;
};

} // namespace Dodi
