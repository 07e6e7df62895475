/*
 * Provides the ids by which a player is recognised: one for the installation, one from the store's
 * game services and one from the social network. Each service passes its id to SetId() and picks
 * up an earlier one when it is constructed. SocialNetwork asks the player in a pop-up and answers
 * through events, from which FacebookAuthorizationService takes its id and the result of LogIn().
 * AuthorizationManager finds a service by its type.
 */
#include "sdk/signin/AuthorizationServices.h"

#include "base/Guid.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/files/Preferences.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "sdk/storage/KeyValueStorage.h"

namespace Modules::General {

using GooglePlayGameServices::GpgsManager;
using Vorrel::PersistentStorage;

// --- SocialNetwork

namespace {
constexpr const char *NetworkIdKey = "social_network_id", *IsInNetworkKey = "is_in_social_network";
}

SocialNetwork::SocialNetwork() {
    // Anything but "true" counts as signed out; SetSignedIn() writes an empty text for that.
    isLogin = Engine::App().preferences.GetText(IsInNetworkKey) == "true";
    if (isLogin) FillProfile();
}

/// Gives the player the id of the last sign-in, or a new one, and some friends. Keeps what the fields already contain.
void SocialNetwork::FillProfile() {
    if (user.id.empty()) user.id = Engine::App().preferences.GetText(NetworkIdKey);
    if (user.id.empty()) user.id = Base::NewGuid();
    if (friends.empty()) friends = {{"friend.ann", "Ann", ""}, {"friend.leo", "Leo", ""}, {"friend.mia", "Mia", ""}};
}

void SocialNetwork::Logout() {
    // Must come before the user is cleared: it stores the id, from which FillProfile() restores
    // the same player at the next sign-in.
    SetSignedIn(false);
    user = {"", "Player", ""};
    friends.clear();
    email.clear();
}

void SocialNetwork::SetSignedIn(bool isSignedIn) {
    isLogin = isSignedIn;
    // An empty id does not replace the stored one, so cancelling a sign-in after Logout() does not
    // lose it.
    if (!user.id.empty()) Engine::App().preferences.SetText(NetworkIdKey, user.id);
    Engine::App().preferences.SetText(IsInNetworkKey, isSignedIn ? "true" : "");
}

SocialNetwork& SocialNetwork::Instance() { return Engine::App().The<SocialNetwork>(); }

void SocialNetwork::Login(std::function<void(bool)> callback) {
    const auto finish = [this, callback = std::move(callback)](bool isSignedIn) {
        // The profile is filled first, so that SetSignedIn() can store an id that was just
        // created. The callback comes last and finds both the profile and the state up to date.
        if (isSignedIn) FillProfile();
        SetSignedIn(isSignedIn);
        if (callback) callback(isSignedIn);
    };
    Services::GetOrCreateService<SystemPopupService>().ShowPopUpWithTwoButtons(
        "Social network", "Sign in to play with your friends?", {"Cancel", [finish] { finish(false); }},
        {"Sign in", [finish] { finish(true); }});
}

void SocialNetwork::LoginWithGetData(std::function<void(bool)> callback, bool askProfile, bool askEmail,
                                     bool askFriends) {
    // The requests are also made after a refusal, but then they raise no events, since isLogin is
    // false. The callback runs after them, so whoever subscribes in it has missed these events.
    Login([=, this, callback = std::move(callback)](bool isSignedIn) {
        if (askProfile) GetUserProfile();
        if (askEmail) GetUserEmail();
        if (askFriends) GetUserFriends();
        GetCurrentUserToken();
        if (callback) callback(isSignedIn);
    });
}

// Raises nothing while the player is signed out, so a caller must not wait for an answer without
// checking.
void SocialNetwork::GetUserProfile() {
    if (isLogin) OnUserProfileGet.Raise(user);
}

void SocialNetwork::GetUserFriends() {
    for (SocialProfile& friendProfile : friends)
        std::erase(friendProfile.name, '<'); // "<" could begin a tag in the game's texts
    if (isLogin) OnUserFriendsGet.Raise(friends);
}

void SocialNetwork::GetUserEmail() {
    if (isLogin) OnUserEmailGet.Raise(email);
}

// Each call while signed in makes a new token. Listeners of OnTokenGet receive that one, whereas
// the caller gets the token from before the call.
std::string SocialNetwork::GetCurrentUserToken() {
    std::string previousToken = token;
    if (isLogin) {
        token = Base::NewGuid();
        OnTokenGet.Raise(token);
    }
    return previousToken;
}

// `numbers` lists the keys of parameters that hold a number, because the values themselves are
// passed as text. Without an analytics manager the event is dropped.
static void SendNetworkEvent(const std::string& name, AnalyticsParameters parameters,
                             std::vector<std::string> numbers = {}) {
    if (auto* analytics = Services::AnalyticsManager())
        analytics->Send({.name = name,
                         .parameters = std::move(parameters),
                         .service = AnalyticsServices::Facebook,
                         .numbers = std::move(numbers)});
}

void SocialNetwork::LogEventWithoutValue(const std::string& name, AnalyticsParameters parameters) const {
    SendNetworkEvent(name, std::move(parameters));
}

void SocialNetwork::LogEvent(const std::string& name, double valueToSum, AnalyticsParameters parameters) const {
    // Replaces a parameter of this name if the caller has set one.
    parameters["value_to_sum"] = Base::ToText(valueToSum);
    SendNetworkEvent(name, std::move(parameters), {"value_to_sum"});
}

void SocialNetwork::LogPurchase(double amount, const std::string& currency, AnalyticsParameters parameters) const {
    parameters["amount"] = Base::ToText(amount);
    parameters["currency"] = currency;
    SendNetworkEvent("purchase", std::move(parameters), {"amount"});
}

// --- installation

/// This id is the only access to the progress of players who have never signed in. So it is stored in two places, in
/// case one is lost.
DefaultAuthorizationService::DefaultAuthorizationService() {
    constexpr const char* key = "auth_device_id";
    Engine::Preferences& preferences = Engine::App().preferences;
    const std::string storedId = PersistentStorage::Get(key);
    // The order decides who the player is: persistent storage, then the preferences, then the
    // device's id if the settings allow it, and a new id as the last resort.
    std::string id = storedId.empty() ? preferences.GetText(key) : storedId;
    if (id.empty() && AuthorizationSettings::Instance().canUseDeviceId) id = Engine::App().device.id;
    if (id.empty()) id = Base::NewGuid(); // if it cannot be stored, it is valid until the game ends
    // Each place is written only if it needs it. If the two hold different ids, the one from
    // persistent storage wins and the preferences are overwritten.
    if (storedId.empty()) PersistentStorage::Set(key, id);
    if (preferences.GetText(key) != id) {
        preferences.SetText(key, id);
        preferences.Save();
    }
    SetId(id);
}

// --- the store's game services

namespace {
constexpr const char* GameServicesIdKey = "auth_apple_user_id"; // for all stores; devices hold the id under this name
}

GPGSAuthorizationService::GPGSAuthorizationService() {
    // The id of the last sign-in is available before the game services have answered.
    SetId(PersistentStorage::Get(GameServicesIdKey));
    GpgsManager::SocialGpgs().Activate();
}

void GPGSAuthorizationService::LogIn(LogInCallback done) {
    using enum GooglePlayGameServices::GooglePermission;
    const auto finish = [this, done](bool isAllowed) {
        if (isAllowed) {
            SetId(GpgsManager::LocalUserGpgs().id);
            PersistentStorage::Set(GameServicesIdKey, Id());
        }
        // Permission alone is not enough: without an id the sign-in counts as failed.
        done(isAllowed && !Id().empty());
    };
    GpgsManager::LocalUserGpgs().Authenticate([this, done, finish](bool isSignedIn) {
        if (!isSignedIn) {
            // Clears the id in use, but does not remove the stored one as LogOut() does.
            SetId("");
            done(false);
        } else if (GpgsManager::SocialGpgs().HasPermission(Profile)) {
            finish(true);
        } else {
            // `finish` receives the player's answer. After a refusal it leaves the id as it was
            // and reports failure.
            GpgsManager::SocialGpgs().RequestPermission(Profile, finish);
        }
    });
}

void GPGSAuthorizationService::LogOut() {
    GpgsManager::SocialGpgs().SignOut();
    PersistentStorage::Remove(GameServicesIdKey);
    SetId("");
}

// --- social network

FacebookAuthorizationService::FacebookAuthorizationService()
    : profileUpdates(
          SocialNetwork::Instance().OnUserProfileGet.Subscribe([this](auto& profile) { SetId(profile.id); })) {
    // Comes after the subscription, which sets the id if the player is still signed in from an
    // earlier session. Otherwise no event is raised.
    SocialNetwork::Instance().GetUserProfile();
}

void FacebookAuthorizationService::LogIn(LogInCallback done) {
    const auto finish = [this, done = std::move(done)](bool isSignedIn) {
        if (!isSignedIn) return done(false);
        // The result waits for both the profile and the friends. By then the subscription from the
        // constructor has passed the profile's id to SetId(), and an empty id means failure.
        const auto onReceived = Engine::AfterAll(2, [this, done] { done(!Id().empty()); });
        loginAnswers += SocialNetwork::Instance().OnUserProfileGet.SubscribeOnce([onReceived](auto&) { onReceived(); });
        loginAnswers += SocialNetwork::Instance().OnUserFriendsGet.SubscribeOnce([onReceived](auto&) { onReceived(); });
        // Asked for again, because LoginWithGetData() raised its events before it called `finish`,
        // when these subscriptions did not exist yet.
        SocialNetwork::Instance().GetUserProfile();
        SocialNetwork::Instance().GetUserFriends();
    };
    SocialNetwork::Instance().LoginWithGetData(finish, true, true, true);
}

void FacebookAuthorizationService::LogOut() {
    SocialNetwork::Instance().Logout();
    // Logout() raises no profile event, so the id has to be cleared here.
    SetId("");
}

// --- AuthorizationManager

AuthorizationManager& AuthorizationManager::Instance() { return Engine::App().The<AuthorizationManager>(); }

// Compares the exact type under which a service was added. `name` is used for the warning only,
// and callers must expect null.
std::shared_ptr<IAuthorizationService> AuthorizationManager::Find(Base::TypeKey type, std::string_view name) const {
    const auto found = std::ranges::find(services, type, &Service::first);
    if (found != services.end()) return found->second;
    CustomDebug::LogWarningFormat("Service with type {0} is empty", name);
    return nullptr;
}

} // namespace Modules::General
