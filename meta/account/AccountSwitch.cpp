/*
 * Turns presses of the sign-in buttons into sign-ins, sign-outs and the windows around them. A
 * press goes to AuthButtonClicked, which picks a path by the current account: BeginAuthorization,
 * or AskToSignOut if the player already uses that provider. Both paths open the waiting window,
 * hand the work to `game.online` and end in FinishAttempt, which closes the window, updates the
 * buttons and raises AttemptFinished. The two screens are bound separately, so code that uses
 * their pointers outside Bind checks them for null first.
 */
#include "meta/account/AccountSwitch.h"

#include "app/configs/StorePages.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/network/InternetManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/account/DeleteAccountMediator.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/screens/SettingsScreen.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/services/Services.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

// The pointer has to be stored before the two calls below it, because ShowTechInfo returns at once
// and the button refresh skips the settings while it is null.
void AccountSwitch::Bind(SettingsScreen& newScreen) {
    screen = &newScreen;
    RefreshAuthorizationButtons();
    ShowTechInfo();
    events += screen->AccountButtons().OnAuthorizationButtonPressed.Subscribe(
        [this](UiAuthProvider provider) { AuthButtonClicked(provider); });
    events += screen->AccountButtons().OnDeleteAccountPressed.Subscribe(
        [this] { game.accountDeletion.ShowDeleteAccountDialog(); });
    events += screen->OnTermsClicked.Subscribe([this] { ShowTerms(); });
    // Without a privacy manager the terms count as unavailable, so the null check must stay in
    // front of the question to the manager.
    const auto* privacy = Modules::General::Services::PrivacyManager();
    // only players who had to accept the terms can open them
    screen->SetTermsAvailable(privacy && privacy->IsPrivacyButtonAvailable());
}

void AccountSwitch::Bind(RatingButtons& newRating) {
    rating = &newRating;
    RefreshAuthorizationButtons();
    events += rating->OnFeedbackPressed.Subscribe([] { ShowRateUs(); });
    events += rating->OnLoginPressed.Subscribe([this] { AuthButtonClicked(UiAuthProvider::Facebook); });
}

// Clears the old lines first, so that repeated calls replace them instead of adding duplicates.
// The version callbacks own copies of their texts and stay valid after this method returns.
void AccountSwitch::ShowTechInfo() const {
    if (!screen) return;
    screen->ClearTechInfo();
    const std::string& version = Modules::General::TargetSettings::Instance().versionName;
    screen->AddTechInfo("ver " + version, [version] { return version; });
    if (const std::string levelsVersion = game.levels.LevelsVersion(); !levelsVersion.empty())
        screen->AddTechInfo("m3 " + levelsVersion, [levelsVersion] { return levelsVersion; });
    // Unlike the versions, the name is looked up when the callback runs, so it follows a change of
    // account without another refresh.
    screen->AddTechInfo("Internal Player Name", [this] { return game.online.Authorization().UserName(); });
}

bool AccountSwitch::IsSignedIn(UiAuthProvider provider) const {
    const AuthorizedBy by = game.online.Authorization().Account().AuthorizedBy;
    switch (provider) {
    case UiAuthProvider::GooglePlay: return by == AuthorizedBy::Google;
    case UiAuthProvider::Apple: return by == AuthorizedBy::Apple;
    case UiAuthProvider::Facebook: return by == AuthorizedBy::Facebook;
    }
    // Reached only for a value outside the three cases above; then an account of any provider
    // counts as signed in.
    return game.online.IsAuthorized();
}

void AccountSwitch::RefreshAuthorizationButtons() const {
    // With a server and a Google account the login is offered, as the player is not signed in with
    // Facebook; with a Facebook account or without a server it is not.
    if (rating) rating->SetFacebookLoginAvailable(game.online.HasServer() && !IsSignedIn(UiAuthProvider::Facebook));
    if (!screen) return;
    bool hasFriends = false;
    // One enabled feature that handles friends is enough to make the Facebook button available.
    game.features.ForeachEnabledFeature<IFriendsHandler>([&](auto&) { hasFriends = true; });
    screen->AccountButtons().SetData({.IsAvailable = game.online.HasServer(),
                                      .SignedInGooglePlay = IsSignedIn(UiAuthProvider::GooglePlay),
                                      .SignedInFacebook = IsSignedIn(UiAuthProvider::Facebook),
                                      .FacebookAvailable = hasFriends});
}

// The same button signs in and out. Only the sign-out path checks the connection here, since
// BeginAuthorization makes that check itself.
void AccountSwitch::AuthButtonClicked(UiAuthProvider provider) {
    if (!IsSignedIn(provider)) return BeginAuthorization(provider);
    if (!game.internet.IsInternetAvailable()) return game.technicalWindows.Open(TechnicalWindow::InternetNeeded);
    AskToSignOut();
}

void AccountSwitch::AskToSignOut() {
    const bool isFacebook = IsSignedIn(UiAuthProvider::Facebook);
    // Nothing is signed out until the callback of this window runs; only then does the waiting
    // window open and the request start.
    game.technicalWindows.Open(isFacebook ? TechnicalWindow::FbLogout : TechnicalWindow::Logout, [this] {
        game.technicalWindows.Open(TechnicalWindow::Transaction);
        game.online.LogOut([this] { FinishAttempt(); });
    });
}

void AccountSwitch::BeginAuthorization(UiAuthProvider provider) {
    // Checked here and not only by the caller, because a retry from the AuthFailed window enters
    // this method directly.
    if (!game.internet.IsInternetAvailable()) return game.technicalWindows.Open(TechnicalWindow::InternetNeeded);
    const bool isFacebook = provider == UiAuthProvider::Facebook;
    game.technicalWindows.Open(TechnicalWindow::Transaction);
    // An ad must not cover the waiting window when the player comes back from the page of the provider.
    const auto lock =
        std::make_shared<const Modules::General::AdLock>(Modules::General::AdModule::Interstitial, "login");
    // The callback shares ownership of the ad lock, so ads stay blocked after this method returns,
    // for as long as the callback is kept. It receives no result and has to ask IsSignedIn how the
    // attempt ended.
    game.online.Authorize(isFacebook ? AuthorizedBy::Facebook : AuthorizedBy::Google, [this, provider, isFacebook,
                                                                                       lock] {
        FinishAttempt();
        // If one of these windows is open, the player already sees why the attempt ended, and a
        // second message on top would add nothing.
        const bool isExplained = game.technicalWindows.Find(TechnicalWindow::InternetNeeded) ||
                                 game.technicalWindows.Find(TechnicalWindow::LaterSave);
        // A cancelled Facebook sign-in with neither window open gives true, true and true, so
        // AuthFailed opens and its callback tries the same provider again. A failed Google sign-in
        // opens no window here.
        if (isFacebook && !IsSignedIn(provider) && !isExplained)
            game.technicalWindows.Open(TechnicalWindow::AuthFailed, [this, provider] { BeginAuthorization(provider); });
    });
}

// The buttons are updated before the signal, so its listeners already find them matching the
// account.
void AccountSwitch::FinishAttempt() {
    game.technicalWindows.Close(TechnicalWindow::Transaction);
    RefreshAuthorizationButtons();
    AttemptFinished.Raise();
}

void AccountSwitch::ShowTerms() const {
    auto* privacy = Modules::General::Services::PrivacyManager();
    if (!game.internet.IsInternetAvailable() || !privacy) return MessageWindow::Open(MessageType::NoInternetConnection);
    // The completion owns this lock, so input stays blocked while the address is being fetched,
    // not just until this method returns.
    auto lock = std::make_shared<const InputLock>(game.ui, "TermsManager", InputManager::LockLevel::LockAllInput);
    privacy->GetTermsAndPolicyURI(Engine::Completion<std::string>(
        [lock = std::move(lock)](const std::string& address) {
            if (address.empty()) return Engine::Log::Error("There is problem with Privacy Policy settings");
            Engine::App().device.OpenAddress(address);
        },
        ""));
}

} // namespace Dodi
