/*
 * Builds the settings tab from its templates and passes presses on as signals. Bind copies a line
 * for each configured row and ties its toggle to a switch of SettingsManager in both directions.
 * The account and rating buttons decide nothing themselves: they raise signals, and SetData shows
 * the account buttons that fit the given status. Lines with technical information are added and
 * cleared separately from the rows.
 */
#include "meta/screens/SettingsScreen.h"

#include "app/settings/SettingsManager.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "sdk/log/CustomDebug.h"

namespace Dodi {

void TechInfoItemView::Show(const std::string& text, std::function<std::string()> textToCopy) {
    textLabel->SetText(text);
    // `textToCopy` is called at the touch, not now, so it can give the value of that moment.
    // `text` is captured as a copy, because the reference ends with this call.
    click = button->Clicked.Subscribe([text, textToCopy = std::move(textToCopy)] {
        const std::string copiedText = textToCopy ? textToCopy() : "";
        Engine::App().device.SetClipboard(copiedText.empty() ? text : copiedText);
    });
}

void GeneralAuthorizationButtons::Describe(Base::Fields& f) {
    FIELDS(f, signInGooglePlayButton, signOutGooglePlayButton, signInFacebookButton, signOutFacebookButton,
           deleteAccountButton, accountHint, accountHintText);
}

void GeneralAuthorizationButtons::Created() {
    // Signing in and out raise the same signal with only the provider, so the listener has to know
    // which of the two is meant.
    const auto raise = [this](UiAuthProvider provider) {
        return [this, provider] { OnAuthorizationButtonPressed.Raise(provider); };
    };
    for (const auto& button : {signInGooglePlayButton, signOutGooglePlayButton})
        connections += button->Clicked.Subscribe(raise(UiAuthProvider::GooglePlay));
    for (const auto& button : {signInFacebookButton, signOutFacebookButton})
        connections += button->Clicked.Subscribe(raise(UiAuthProvider::Facebook));
    connections += deleteAccountButton->Clicked.Subscribe([this] { OnDeleteAccountPressed.Raise(); });
}

// Shows at most one button of each pair. When signed in to Google Play with `FacebookAvailable`
// false, only the sign-out button of Google Play is left.
void GeneralAuthorizationButtons::SetData(const UiAuthStatus& status) const {
    const bool hasFacebook = status.IsAvailable && status.FacebookAvailable;
    signInGooglePlayButton->Object().SetActive(status.IsAvailable && !status.SignedInGooglePlay);
    signOutGooglePlayButton->Object().SetActive(status.IsAvailable && status.SignedInGooglePlay);
    signInFacebookButton->Object().SetActive(hasFacebook && !status.SignedInFacebook);
    signOutFacebookButton->Object().SetActive(hasFacebook && status.SignedInFacebook);
    // Apple counts here although it has no button in this component.
    const bool isSignedIn = status.SignedInGooglePlay || status.SignedInApple || status.SignedInFacebook;
    accountHint->SetActive(status.IsAvailable);
    // Another account may be new, and the player would then begin at level 1.
    accountHintText->SetTerm(isSignedIn ? "settings.signin.otheraccount" : "settings.signin.hint");
}

void RatingButtons::Created() {
    connections += feedbackButton->Clicked.Subscribe([this] { OnFeedbackPressed.Raise(); });
    connections += loginButton->Clicked.Subscribe([this] { OnLoginPressed.Raise(); });
}

void SettingsScreen::Row::Describe(Base::Fields& f) { FIELDS(f, Switch, Term, Icon); }

void SettingsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, rows, rowHeight, panel, rowSample, generalAuthorizationButtons, termsButton, infoSample);
}

// Each call would add all rows again and make the panel higher.
void SettingsScreen::Bind(SettingsManager& settings) {
    connections += termsButton->Clicked.Subscribe([this] { OnTermsClicked.Raise(); });
    for (const Row& row : rows)
        if (row.Switch != "Haptic" || Engine::App().haptics.IsAvailable()) AddRow(settings, row);
}

void SettingsScreen::AddRow(SettingsManager& settings, const Row& row) {
    // `setting` points into this local copy, so the handlers below must not capture it; they take
    // the name as a copy instead.
    const auto switches = settings.Switches();
    const auto* setting = Base::FindBy(switches, row.Switch, &SettingsManager::Switch::name);
    // A row with an unknown name is left out and adds no height.
    if (!setting) return Engine::Log::Error("There is no switch " + row.Switch + " in the settings");
    auto& line = Engine::Copy(*rowSample, rowSample->Object().Parent()).Object();
    line.SetName(row.Switch);
    line.SetActive(true);
    Engine::PartOf<Engine::Image>(line, "Icon").SetSprite(row.Icon);
    Engine::PartOf<Engine::TermText>(line, "Name").SetTerm(row.Term);
    // Every row adds its height to the current one: three rows of 100 make the panel 300 higher.
    panel->SetHeight(panel->Size().y + rowHeight);
    auto& toggle = Engine::PartOf<SwitchToggle>(line);
    // Set before OnSwitch is subscribed, so showing the initial state can't write to the setting.
    toggle.SetState(setting->isOn());
    // Two switches have other names in the log than in the settings.
    const std::string name = setting->name == "Haptic"          ? "Vibration"
                             : setting->name == "Notifications" ? "Notification"
                                                                : setting->name;
    connections += toggle.OnSwitch.Subscribe(setting->set);
    connections += setting->changed.Subscribe([&toggle, name](bool isOn) { // the setting may also change in a level
        CustomDebug::LogFormat("SettingsWindow {0} switched to {1} ", name, isOn);
        toggle.SetState(isOn);
    });
}

void SettingsScreen::ClearTechInfo() {
    // Empties `infos` first, and skips lines that are already gone.
    for (const auto& line : std::exchange(infos, {}))
        if (line) line->Object().Destroy();
}

void SettingsScreen::AddTechInfo(const std::string& text, std::function<std::string()> textToCopy) {
    auto& line = Engine::Copy(*infoSample, infoSample->Object().Parent());
    line.Object().SetActive(true);
    line.Show(text, std::move(textToCopy));
    // Only copies are listed, so ClearTechInfo leaves the template for later lines.
    infos.emplace_back(&line);
}

} // namespace Dodi
