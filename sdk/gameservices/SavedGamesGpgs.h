#pragma once

#include "base/SharedSignal.h"
#include "engine/content/JsonFields.h"
#include "sdk/gameservices/SocialGpgs.h"
#include "sdk/startup/PlatformInfo.h"

namespace Modules::General::GooglePlayGameServices {

/// Values that follow the player from device to device. What is set stays here until it is saved; builds for other
/// stores have none.
class SavedGamesGpgs {
public:
    SavedGamesGpgs(GpgsAccount& account, LocalUserGpgs& user, SocialGpgs& social)
        : account(account), user(user), social(social) {}

    /// With the answer of each load and each save.
    Base::SharedSignal<bool> OnProgressLoad, OnProgressSaved;

    /// Asks the player to sign in, if he has not.
    void Initialize();
    /// Whether it can be used: the player has to allow DriveAppFolder and GamesLite.
    bool IsAuthenticated() const;
    /// From a load that succeeded until one, or a save, that does not.
    bool IsLoaded() const { return isLoaded; }

    /// What is missing, or is no T, reads as `otherwise`.
    template <class T>
    T Get(std::string_view key, T otherwise = {}) const {
        if (HasKey(key)) (void)Engine::FromJson(gameProgress[key], otherwise);
        return otherwise;
    }
    template <class T>
    void Set(std::string_view key, const T& value, bool shouldSaveImmediately = false) {
        if (PlatformInfo::AndroidTarget() != AndroidTarget::GooglePlay) return;
        gameProgress.Set(key, Engine::ToJson(value));
        if (shouldSaveImmediately) Save();
    }
    bool HasKey(std::string_view key) const { return gameProgress.Has(key); }
    /// These two save.
    void DeleteKey(std::string_view key);
    void DeleteAll();

    void Save();
    /// Replaces everything by what was saved.
    void LoadGameProgress();
    /// What was saved; the values here stay.
    void DeleteGameProgress();

private:
    GpgsAccount& account;
    LocalUserGpgs& user;
    SocialGpgs& social;
    Engine::Json gameProgress = Engine::Json::Object();
    bool isInitialized = false, isLoaded = false;
};

} // namespace Modules::General::GooglePlayGameServices
