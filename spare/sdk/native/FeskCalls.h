#pragma once

#include "spare/sdk/native/FeskAndroidJava.h"

/// What the classes of the phone's library can be asked, each with the methods that it has in Java. Callbacks come at
/// once, on Java's own thread; one that is empty ignores what it is told.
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
    /// Told false when the game leaves the screen, and true when it is back.
    static void SetCallbackChangeVisibleState(const Callback<bool>& callback) {
        CallStatic("FeskActivitySetCallbackChangeVisibleState", {AtOnce(callback)});
    }
    static void SetDebugEnable(bool value) { CallStatic("FeskActivitySetDebugEnable", {value}); }
    static void ShowToast(const Text& text) { CallStatic("FeskActivityShowToast", {text}); }
    /// The three labels are in the order of the callbacks. There is no button for an empty one.
    static void ShowPopup(const Text& title, const Text& message, bool isCancelable, const std::vector<Text>& labels,
                          const Callback<>& positive, const Callback<>& negative, const Callback<>& neutral,
                          bool isBoldAcceptButton) {
        const auto button = [](const Callback<>& pressed) { return pressed ? AtOnce(pressed) : JavaValue(); };
        CallStatic("FeskActivityShowPopup", {title, message, isCancelable, labels, button(positive), button(negative),
                                             button(neutral), isBoldAcceptButton});
    }
    // From where the player came. It is processed before it is asked for.
    static void ProcessReferrer() { CallStatic("FeskActivityProcessReferrer"); }
    static bool IsReferrerInfoValid() { return CallStatic<bool>("FeskActivityGetIsReferrerInfoValid"); }
    static Text ReferrerScheme() { return CallStatic<Text>("FeskActivityGetReferrerScheme"); }
    static Text ReferrerInfo() { return CallStatic<Text>("FeskActivityGetReferrerInfo"); }
    static Text ReferrerString() { return CallStatic<Text>("FeskActivityGetReferrerString"); }
};

struct FeskNetworkReachability : FeskAndroidJavaSingletone<FeskNetworkReachability> {
    /// Told each change.
    static void Init(const Callback<Int>& networkStatusChanged) {
        CallStatic("FeskNetworkReachabilityInit", {AtOnce(networkStatusChanged)});
    }
    static Int NetworkStatus() { return CallStatic<Int>("FeskNetworkReachabilityNetworkStatus"); }
};

struct FeskLocalUserGPGS : FeskAndroidJavaSingletone<FeskLocalUserGPGS> {
    static constexpr const char* PackageName = "FeskSocialGPGS";

    static bool IsAuthenticated() { return CallStatic<bool>("FeskLocalUserGPGSIsAuthenticated"); }
    static bool IsUnderage() { return CallStatic<bool>("FeskLocalUserGPGSIsUnderage"); }
    static void Authenticate(const Callback<bool>& callback) {
        CallStatic("FeskLocalUserGPGSAuthenticate", {AtOnce(callback)});
    }
    /// A `NativeUserProfile`, or empty.
    static Text GetCurrentPlayerJson() { return CallStatic<Text>("FeskLocalUserGPGSGetCurrentPlayerJSON"); }
};

struct FeskSocialGPGS : FeskAndroidJavaSingletone<FeskSocialGPGS> {
    /// Without a web client no codes for servers can be asked for.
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
    /// The callback gets JSON: one `NativeScore` for the current player alone, else a list.
    static void LoadScores(const Text& leaderboardId, Int leaderboardType, Int timeSpan, Int rowCount,
                           const Callback<Text>& callback) {
        CallStatic("FeskSocialGPGSLoadScores", {leaderboardId, leaderboardType, timeSpan, rowCount, AtOnce(callback)});
    }
    /// The callback gets JSON: a list of `NativeAchievement`.
    static void LoadAchievements(const Callback<Text>& callback) {
        CallStatic("FeskSocialGPGSLoadAchievements", {AtOnce(callback)});
    }
    static void ShowAchievementsUI() { CallStatic("FeskSocialGPGSShowAchievementsUI"); }
    static void ShowLeaderboardUI() { CallStatic("FeskSocialGPGSShowLeaderboardUI"); }
};

struct FeskSavedGamesGPGS : FeskAndroidJavaSingletone<FeskSavedGamesGPGS> {
    static constexpr const char* PackageName = "FeskSocialGPGS";

    static void Init() { CallStatic("FeskSavedGamesGPGSInit"); }
    /// They answer each save and each load: whether it is saved, and what was loaded.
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
    /// A file. Whatever plays is stopped before.
    static void Play(const Text& path) { CallStatic("Play", {path}); }
    static void Stop() { CallStatic("Stop"); }
};

} // namespace Modules::General::FeskCalls
