#pragma once

#include "spare/sdk/native/FeskAndroidJava.h"

// Methods of the phone's Java library, with one struct for each Java class. Callbacks run at once, on the thread on
// which Java calls. They may be empty.
namespace Modules::General::FeskCalls {

using Text = std::string;
using Int = std::int32_t;
template <class... Arguments>
using Callback = std::function<void(Arguments...)>;

template <class... Arguments>
JavaValue AtOnce(const Callback<Arguments...>& callback) {
    return FeskAndroidJavaCallback::ProxyCallback(callback, -1);
}

struct FeskActivity : FeskAndroidJavaSingletone<FeskActivity> {
    static bool IsNeedToUpdate() { return CallStatic<bool>("FeskActivityIsNeedToUpdate"); }
    /// Calls back with false when the game leaves the screen, and with true when it is back.
    static void SetCallbackChangeVisibleState(const Callback<bool>& callback) {
        CallStatic("FeskActivitySetCallbackChangeVisibleState", {AtOnce(callback)});
    }
    static void SetDebugEnable(bool value) { CallStatic("FeskActivitySetDebugEnable", {value}); }
    static void ShowToast(const Text& text) { CallStatic("FeskActivityShowToast", {text}); }
    /// `labels` are the texts of the buttons, in the order of the callbacks. An empty callback has no button.
    static void ShowPopup(const Text& title, const Text& message, bool isCancelable, const std::vector<Text>& labels,
                          const Callback<>& positive, const Callback<>& negative, const Callback<>& neutral,
                          bool isBoldAcceptButton) {
        const auto button = [](const Callback<>& pressed) { return pressed ? AtOnce(pressed) : JavaValue(); };
        CallStatic("FeskActivityShowPopup", {title, message, isCancelable, labels, button(positive), button(negative),
                                             button(neutral), isBoldAcceptButton});
    }
    // Where the player came from before installing the game. ProcessReferrer() must be called first.
    static void ProcessReferrer() { CallStatic("FeskActivityProcessReferrer"); }
    static bool IsReferrerInfoValid() { return CallStatic<bool>("FeskActivityGetIsReferrerInfoValid"); }
    static Text ReferrerScheme() { return CallStatic<Text>("FeskActivityGetReferrerScheme"); }
    static Text ReferrerInfo() { return CallStatic<Text>("FeskActivityGetReferrerInfo"); }
    static Text ReferrerString() { return CallStatic<Text>("FeskActivityGetReferrerString"); }
};

struct FeskNetworkReachability : FeskAndroidJavaSingletone<FeskNetworkReachability> {
    /// Calls back at each change of the status.
    static void Init(const Callback<Int>& networkStatusChanged) {
        CallStatic("FeskNetworkReachabilityInit", {AtOnce(networkStatusChanged)});
    }
    static Int NetworkStatus() { return CallStatic<Int>("FeskNetworkReachabilityNetworkStatus"); }
};

/// The player's account at the game service of the phone.
struct FeskLocalUserGPGS : FeskAndroidJavaSingletone<FeskLocalUserGPGS> {
    static constexpr const char* PackageName = "FeskSocialGPGS";

    static bool IsAuthenticated() { return CallStatic<bool>("FeskLocalUserGPGSIsAuthenticated"); }
    static bool IsUnderage() { return CallStatic<bool>("FeskLocalUserGPGSIsUnderage"); }
    static void Authenticate(const Callback<bool>& callback) {
        CallStatic("FeskLocalUserGPGSAuthenticate", {AtOnce(callback)});
    }
    /// Returns a `NativeUserProfile` as JSON, or an empty text.
    static Text GetCurrentPlayerJson() { return CallStatic<Text>("FeskLocalUserGPGSGetCurrentPlayerJSON"); }
};

/// Achievements, scores and permissions at the game service of the phone.
struct FeskSocialGPGS : FeskAndroidJavaSingletone<FeskSocialGPGS> {
    /// If `webClientId` is empty, GetServerAuthCode() can't be used.
    static void Init(const Text& webClientId) {
        CallStatic("FeskSocialGPGSInit", {webClientId.empty() ? JavaValue() : webClientId});
    }
    static void SignOut() { CallStatic("FeskSocialGPGSSignOut"); }
    static Text GetServerAuthCode() { return CallStatic<Text>("FeskSocialGPGSGetServerAuthCode"); }
    static bool HasPermission(Int permission) { return CallStatic<bool>("FeskSocialGPGSHasPermission", {permission}); }
    static void RequestPermission(Int permission, const Callback<bool>& callback) {
        CallStatic("FeskSocialGPGSRequestPermission", {permission, AtOnce(callback)});
    }

    static void UnlockAchievement(const Text& achievementId, const Callback<bool>& callback) {
        CallStatic("FeskSocialGPGSUnlockAchievement", {achievementId, AtOnce(callback)});
    }
    static void SubmitScore(std::int64_t score, const Text& board, const Callback<bool>& callback) {
        CallStatic("FeskSocialGPGSSubmitScore", {score, board, AtOnce(callback)});
    }
    /// Calls back with JSON: one `NativeScore` if only the current player is requested, else a list.
    static void LoadScores(const Text& leaderboardId, Int leaderboardType, Int timeSpan, Int rowCount,
                           const Callback<Text>& callback) {
        CallStatic("FeskSocialGPGSLoadScores", {leaderboardId, leaderboardType, timeSpan, rowCount, AtOnce(callback)});
    }
    /// Calls back with JSON: a list of `NativeAchievement`.
    static void LoadAchievements(const Callback<Text>& callback) {
        CallStatic("FeskSocialGPGSLoadAchievements", {AtOnce(callback)});
    }
    static void ShowAchievementsUI() { CallStatic("FeskSocialGPGSShowAchievementsUI"); }
    static void ShowLeaderboardUI() { CallStatic("FeskSocialGPGSShowLeaderboardUI"); }
};

/// The player's progress, saved at the game service of the phone.
struct FeskSavedGamesGPGS : FeskAndroidJavaSingletone<FeskSavedGamesGPGS> {
    static constexpr const char* PackageName = "FeskSocialGPGS";

    static void Init() { CallStatic("FeskSavedGamesGPGSInit"); }
    /// `saved` gets the result of each SaveGameProgress(), `loaded` the data of each LoadGameProgress().
    static void SetCallbacks(const Callback<bool>& saved, const Callback<Text>& loaded) {
        CallStatic("FeskSavedGamesGPGSSetCallbacks", {AtOnce(saved), AtOnce(loaded)});
    }
    static void LoadGameProgress() { CallStatic("FeskSavedGamesGPGSLoadGameProgress"); }
    static void SaveGameProgress(const Text& progress) { CallStatic("FeskSavedGamesGPGSSaveGameProgress", {progress}); }
    static void DeleteGameProgress() { CallStatic("FeskSavedGamesGPGSDeleteGameProgress"); }
};

struct Utilities : FeskAndroidJavaSingletone<Utilities> {
    static Text GetGooglePlayAdvertisingId() { return CallStatic<Text>("UtilitiesGetGooglePlayAdvertisingId"); }
    static Text GetAmazonAdvertisingId() { return CallStatic<Text>("UtilitiesGetAmazonAdvertisingId"); }
    static Text GetAndroidId() { return CallStatic<Text>("UtilitiesGetAndroidId"); }
    static Int GetMetaDataInt(const Text& key) { return CallStatic<Int>("UtilitiesGetMetaDataInt", {key}); }
};

struct FeskIndependentSound : FeskAndroidJavaSingletone<FeskIndependentSound> {
    /// Stops the sound that is playing, and plays a file.
    static void Play(const Text& path) { CallStatic("Play", {path}); }
    static void Stop() { CallStatic("Stop"); }
};

} // namespace Modules::General::FeskCalls
