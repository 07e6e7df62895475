#pragma once

#include "base/Signal.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

#include <string>
#include <vector>

namespace Modules::General {

/// All else that the network says of somebody, if he lets it, stands under its own names.
struct SocialProfile {
    std::string id, name, picture;
    std::string cover = {}, first_name = {}, last_name = {}, age_range = {}, link = {}, gender = {}, locale = {};
    std::string timezone = {}, updated_time = {}, verified = {};
};

/// As whom the game speaks to it.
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

/// The social network that players may sign in to, to play with their friends. On a desktop, and for tests, the values
/// here are what it would say; the player is asked by a message of the device.
class SocialNetwork {
public:
    /// Who was signed in still is, also after a new start.
    SocialNetwork();
    static SocialNetwork& Instance();

    SocialProfile user{"", "Player", ""};
    std::string email; // some let the game know it
    std::vector<SocialProfile> friends;

    bool IsLogin() const { return isLogin; }
    void Login(std::function<void(bool)> callback);
    /// Brings his token along, and what else is asked for.
    void LoginWithGetData(std::function<void(bool)> callback, bool hasProfile, bool hasEmail, bool hasFriends);
    /// Nothing is known of him any more, until he comes back.
    void Logout();

    /// Answers come to all who listen, whoever has asked.
    void GetUserProfile();
    Base::Signal<const SocialProfile&> OnUserProfileGet;
    void GetUserFriends();
    Base::Signal<const std::vector<SocialProfile>&> OnUserFriendsGet;
    void GetUserEmail();
    Base::Signal<const std::string&> OnUserEmailGet;
    /// By which a server can ask the network who he is: the last one that is known, while a new one is asked for.
    std::string GetCurrentUserToken();
    Base::Signal<const std::string&> OnTokenGet;

    // --- told to the network, for its ads

    void LogEvent(const std::string& name, double valueToSum, AnalyticsParameters parameters = {}) const;
    void LogEventWithoutValue(const std::string& name, AnalyticsParameters parameters = {}) const;
    void LogPurchase(double amount, const std::string& currency, AnalyticsParameters parameters = {}) const;

private:
    void Remember(bool isSignedIn);
    void Introduce();

    bool isLogin = false;
    std::string token;
};

} // namespace Modules::General
