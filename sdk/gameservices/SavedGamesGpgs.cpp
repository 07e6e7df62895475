/*
 * Keeps the game's progress as a JSON object in memory and copies it as text to and from the
 * account. Until Initialize() has succeeded and both permissions are granted, Save(),
 * LoadGameProgress() and DeleteGameProgress() return without doing anything or raising a signal.
 */
#include "sdk/gameservices/SavedGamesGpgs.h"

#include "sdk/log/CustomDebug.h"

namespace Modules::General::GooglePlayGameServices {

void SavedGamesGpgs::Initialize() {
    if (isInitialized) return;
    if (!user.IsAuthenticated()) CustomDebug::Log("Try authenticate for initialize SavedGamesGpgs");
    // With a player who is already signed in, the callback runs before Authenticate() returns. A
    // refusal leaves isInitialized false, so Initialize() can be called again.
    user.Authenticate([this](bool isSignedIn) {
        isInitialized = isSignedIn;
        if (isSignedIn) CustomDebug::Log("SavedGamesGpgs initialized.");
    });
}

bool SavedGamesGpgs::IsAuthenticated() const {
    return isInitialized && social.HasPermission(GooglePermission::DriveAppFolder) &&
           social.HasPermission(GooglePermission::GamesLite);
}

void SavedGamesGpgs::DeleteKey(std::string_view key) {
    if (gameProgress.Remove(key)) Save();
}

void SavedGamesGpgs::DeleteAll() {
    if (gameProgress.Size() == 0) return;
    gameProgress = Engine::Json::Object();
    Save();
}

void SavedGamesGpgs::Save() {
    if (!IsAuthenticated()) return;
    std::string text = gameProgress.ToText();
    CustomDebug::Log("Save GameProgress " + text);
    bool isSaved = account.IsInUse();
    if (isSaved) {
        // After the swap, text holds the previous progress, which is put back if the account
        // cannot be written.
        std::swap(account.gameProgress, text);
        isSaved = account.Save();
        if (!isSaved) account.gameProgress = std::move(text);
    }
    CustomDebug::LogFormat("Gpgs: game progress saved {0}", isSaved);
    if (!isSaved) {
        isLoaded = false;
        // If the account is in use, this replaces the unsaved local values by the restored ones.
        // OnProgressLoad is therefore raised before OnProgressSaved.
        LoadGameProgress();
    }
    OnProgressSaved.Raise(isSaved);
}

void SavedGamesGpgs::LoadGameProgress() {
    if (!IsAuthenticated()) return;
    CustomDebug::Log("Load GameProgress");
    isLoaded = false;
    bool isDocument = false;
    // If the services cannot be reached, the current values are kept: else the next save would overwrite the stored
    // ones.
    if (account.IsInUse()) {
        CustomDebug::Log("Gpgs: json game progress loaded " + account.gameProgress);
        auto read = Engine::Json::Parse(account.gameProgress);
        // Text that is not a JSON object, an array for example, leaves gameProgress empty and is
        // reported as a failed load.
        isDocument = read && read->IsObject();
        gameProgress = isDocument ? *std::move(read) : Engine::Json::Object();
    }
    OnProgressLoad.Raise(isDocument);
    isLoaded = isDocument;
}

void SavedGamesGpgs::DeleteGameProgress() {
    if (!IsAuthenticated() || !account.IsInUse()) return;
    CustomDebug::Log("Delete GameProgress");
    // A later Save() writes the local values back.
    account.gameProgress.clear();
    account.Save();
}

} // namespace Modules::General::GooglePlayGameServices
