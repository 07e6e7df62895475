#include "sdk/signin/AuthorizationServices.h"

#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/storage/KeyValueStorage.h"

namespace Modules::General {

using GooglePlayGameServices::GpgsManager;
using Vorrel::PersistentStorage;

// --- SocialNetwork

namespace {
constexpr const char *NetworkIdKey = "social_network_id", *IsInNetworkKey = "is_in_social_network";
}

SocialNetwork::SocialNetwork() {
    const auto& preferences = Engine::App().preferences;
    user.id = preferences.GetText(NetworkIdKey);
    isLogin = preferences.GetText(IsInNetworkKey) == "true";
}

void SocialNetwork::Remember(bool isSignedIn) {
    isLogin = isSignedIn;
    Engine::App().preferences.SetText(NetworkIdKey, user.id);
    Engine::App().preferences.SetText(IsInNetworkKey, isSignedIn ? "true" : "");
}

SocialNetwork& SocialNetwork::Instance() { return Engine::App().The<SocialNetwork>(); }

void SocialNetwork::Login(std::function<void(bool)> callback) {
    const auto answer = [this, callback = std::move(callback)](bool isYes) {
        if (isYes && user.id.empty()) user.id = Base::NewGuid();
        Remember(isYes);
        callback(isYes);
    };
    Services::GetOrCreateService<SystemPopupService>().ShowPopUpWithTwoButtons(
        "Social network", "Sign in to play with your friends?", {"Cancel", [answer] { answer(false); }},
        {"Sign in", [answer] { answer(true); }});
}

void SocialNetwork::GetUserFriends() {
    if (isLogin) OnUserFriendsGet.Raise(friends);
}

// --- by this installation

DefaultAuthorizationService::DefaultAuthorizationService() {
    constexpr const char* key = "auth_device_id";
    std::string id = PersistentStorage::Get(key);
    if (id.empty()) PersistentStorage::Set(key, id = Base::NewGuid()); // one that can't be written holds for this run
    SetId(id);
}

// --- by the store's game services

namespace {
constexpr const char* GameServicesIdKey = "auth_apple_user_id";
}

GPGSAuthorizationService::GPGSAuthorizationService() { SetId(PersistentStorage::Get(GameServicesIdKey)); }

void GPGSAuthorizationService::LogIn(Result result) {
    using enum GooglePlayGameServices::GooglePermission;
    const auto take = [this, result](bool isAllowed) {
        if (isAllowed) {
            SetId(GpgsManager::LocalUserGpgs().id);
            PersistentStorage::Set(GameServicesIdKey, Id());
        }
        result(isAllowed && !Id().empty());
    };
    GpgsManager::LocalUserGpgs().Authenticate([this, result, take](bool isSignedIn) {
        if (!isSignedIn) {
            SetId("");
            result(false);
        } else if (GpgsManager::SocialGpgs().HasPermission(Profile)) {
            take(true);
        } else {
            GpgsManager::SocialGpgs().RequestPermission(Profile, take);
        }
    });
}

void GPGSAuthorizationService::LogOut() {
    GpgsManager::SocialGpgs().SignOut();
    PersistentStorage::Remove(GameServicesIdKey);
    SetId("");
}

// --- by the social network

FacebookAuthorizationService::FacebookAuthorizationService() {
    if (SocialNetwork::Instance().IsLogin()) SetId(UserProfile().id);
}

void FacebookAuthorizationService::LogIn(Result result) {
    SocialNetwork::Instance().Login([this, result = std::move(result)](bool isSignedIn) {
        if (isSignedIn) SetId(UserProfile().id);
        result(isSignedIn);
    });
}

void FacebookAuthorizationService::LogOut() {
    SocialNetwork::Instance().Logout();
    SetId("");
}

} // namespace Modules::General
