#pragma once

#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

namespace Modules::General::GooglePlayGameServices {

/// Application with the game services of a phone. The player answers the phone's questions by Press().
struct Game {
    TestApplication application;
    ServiceRoot root;
    LocalUserGpgs& user = GpgsManager::LocalUserGpgs();
    SocialGpgs& social = GpgsManager::SocialGpgs();
    SavedGamesGpgs& savedGames = GpgsManager::SavedGamesGpgs();
    std::string answers;

    /// Returns a callback that appends "yes " or "no " to `answers`.
    std::function<void(bool)> Answer() {
        return [this](bool answer) { answers += answer ? "yes " : "no "; };
    }
    void Press(std::size_t button) { Services::SystemPopupService()->Press(button); }
    void SignIn() {
        user.Authenticate(Answer());
        Press(1);
        for (const auto permission : {GooglePermission::DriveAppFolder, GooglePermission::GamesLite}) {
            social.RequestPermission(permission, Answer());
            Press(1);
        }
    }
};

} // namespace Modules::General::GooglePlayGameServices
