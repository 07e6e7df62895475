#pragma once

#include "sdk/device/SystemPopupService.h"
#include "sdk/gameservices/GpgsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

namespace Modules::General::GooglePlayGameServices {

/// Application with the game services of a phone. Press() answers the phone's questions: button 0 is no, 1 is yes.
struct Game {
    TestApplication application;
    ServiceRoot root;
    LocalUserGpgs& user = GpgsManager::LocalUserGpgs();
    SocialGpgs& social = GpgsManager::SocialGpgs();
    SavedGamesGpgs& savedGames = GpgsManager::SavedGamesGpgs();
    std::string results;

    /// Returns a callback that appends "yes " or "no " to `results`.
    std::function<void(bool)> RecordResult() {
        return [this](bool answer) { results += answer ? "yes " : "no "; };
    }
    void Press(std::size_t button) { Services::SystemPopupService()->Press(button); }
    /// Signs the player in, with the permissions for saved games, achievements and leaderboards.
    void SignIn() {
        user.Authenticate(RecordResult());
        Press(1);
        for (const auto permission : {GooglePermission::DriveAppFolder, GooglePermission::GamesLite}) {
            social.RequestPermission(permission, RecordResult());
            Press(1);
        }
    }
};

} // namespace Modules::General::GooglePlayGameServices
