#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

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

/// Over all leaderboards: the player says what he thinks of the game, or signs in where his friends are.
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

/// The player's switches, in rows from top to bottom. Their panel is as high as it takes.
class SettingsScreen final : public BaseFrame {
public:
    /// Once.
    void Bind(SettingsManager& settings);
    void AddTechInfo(const std::string& text, std::function<std::string()> textToCopy);
    void ClearTechInfo();

    Base::Signal<> OnTermsClicked;
    void SetTermsAvailable(bool isAvailable) const { termsButton->Object().SetActive(isAvailable); }
    GeneralAuthorizationButtons& AccountButtons() const { return *generalAuthorizationButtons; }
    /// What stands above the switches belongs to their panel, and moves up with it.
    Engine::SceneObject& Panel() const { return panel->Object(); }

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    struct Row {
        std::string Switch, Term; // its name in the settings, and what the player reads
        std::shared_ptr<Engine::Sprite> Icon;
        void Describe(Base::Fields& f);
    };
    void AddRow(SettingsManager& settings, const Row& row);

    std::vector<Row> rows;
    float rowHeight = 0; // with its distance from the next
    Engine::Ref<Engine::RectTransform> panel, rowSample;
    Engine::Ref<GeneralAuthorizationButtons> generalAuthorizationButtons;
    Engine::Ref<Engine::Button> termsButton;
    Engine::Ref<TechInfoItemView> infoSample; // stands where the first one goes
    std::vector<Engine::Ref<TechInfoItemView>> infos;
};

} // namespace Dodi
