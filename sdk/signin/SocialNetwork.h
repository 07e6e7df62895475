#pragma once

#include "base/Signal.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

#include <string>
#include <vector>

namespace Modules::General {

/// Profile of a player. The last fields are named as in the network, and are filled only if the player allows it.
struct SocialProfile {
    std::string id, name, picture;
    std::string cover = {}, first_name = {}, last_name = {}, age_range = {}, link = {}, gender = {}, locale = {};
    std::string timezone = {}, updated_time = {}, verified = {};
};

/// Ids of the game at the social network.
class FeskFacebookSettings final : public AssetSingleton<FeskFacebookSettings> {
public:
    std::string appID, displayName, clientToken;
    bool isAdvertiserIdCollectionEnabled = false, linkFrameworks = true, wasTryLoginWithActiveToken = false;

    std::string URLScheme() const { return "fb" + appID; }
    void Describe(Base::Fields& f) override {
        FIELDS(f, appID, displayName, clientToken, isAdvertiserIdCollectionEnabled, linkFrameworks,
               wasTryLoginWithActiveToken);
    }
};

/// Social network in which players can sign in, to play with their friends. On a desktop and in tests, the fields of
/// this class are the network's answers, and the sign-in is a system message.
class SocialNetwork {
public:
    /// A player who was signed in when the game ended is still signed in.
    SocialNetwork();
    static SocialNetwork& Instance();

    SocialProfile user{"", "Player", ""};
    std::string email; // may be empty
    std::vector<SocialProfile> friends;

    bool IsLogin() const { return isLogin; }
    void Login(std::function<void(bool)> callback);
    /// Signs in, requests the selected data, and always a token (see OnTokenGet).
    void LoginWithGetData(std::function<void(bool)> callback, bool askProfile, bool askEmail, bool askFriends);
    /// Signs out, and deletes the player's data from memory.
    void Logout();

    /// Each of these requests raises the signal below it, but does nothing if the player is not signed in.
    void GetUserProfile();
    Base::Signal<const SocialProfile&> OnUserProfileGet;
    void GetUserFriends();
    Base::Signal<const std::vector<SocialProfile>&> OnUserFriendsGet;
    void GetUserEmail();
    Base::Signal<const std::string&> OnUserEmailGet;
    /// Requests a new token, with which a server can identify the player. Returns the previous one.
    std::string GetCurrentUserToken();
    Base::Signal<const std::string&> OnTokenGet;

    // --- events for the network's ads

    void LogEvent(const std::string& name, double valueToSum, AnalyticsParameters parameters = {}) const;
    void LogEventWithoutValue(const std::string& name, AnalyticsParameters parameters = {}) const;
    void LogPurchase(double amount, const std::string& currency, AnalyticsParameters parameters = {}) const;

private:
    void SetSignedIn(bool isSignedIn);
    void FillProfile();

    bool isLogin = false;
    std::string token;
};

} // namespace Modules::General
