/*
 * Joins one account with the three services that work on it, so a sign-in or permission gained
 * through one is seen by the others.
 */
#pragma once

#include "sdk/gameservices/SavedGamesGpgs.h"

namespace Modules::General::GooglePlayGameServices {

/// Access to the store's game services.
class GpgsManager {
public:
    static GpgsManager& Instance();

    static GooglePlayGameServices::LocalUserGpgs& LocalUserGpgs() { return Instance().user; }
    static GooglePlayGameServices::SocialGpgs& SocialGpgs() { return Instance().social; }
    static GooglePlayGameServices::SavedGamesGpgs& SavedGamesGpgs() { return Instance().savedGames; }

    static bool IsGpgsAvailable() {
        return FeskGPGSSettings::DoesInstanceExist() && FeskGPGSSettings::Instance().IsGpgsEnabled();
    }

    GpgsAccount account;

private:
    // Members are built in order of declaration, so account exists before the services that refer
    // to it, and savedGames comes last because it refers to the other two.
    GooglePlayGameServices::LocalUserGpgs user{account};
    GooglePlayGameServices::SocialGpgs social{account};
    GooglePlayGameServices::SavedGamesGpgs savedGames{account, user, social};
};

} // namespace Modules::General::GooglePlayGameServices
