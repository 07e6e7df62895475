#pragma once

#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

namespace Modules::General::GooglePlayGameServices {

/// Its player answers what the phone asks him.
struct Game {
    TestApplication application;
    ServiceRoot root;
    LocalUserGpgs& user = GpgsManager::LocalUserGpgs();
    SocialGpgs& social = GpgsManager::SocialGpgs();
    SavedGamesGpgs& savedGames = GpgsManager::SavedGamesGpgs();
    std::string answers;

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
