#pragma once

#include "base/Signal.h"

#include <string>
#include <vector>

namespace Modules::General {

struct SocialProfile {
    std::string id, name, picture;
};

/// The social network that players may sign in to, to play with their friends. On a desktop, and for tests, the values
/// here are what it would say; the player is asked by a message of the device.
class SocialNetwork {
public:
    /// Who was signed in still is, also after a new start.
    SocialNetwork();
    static SocialNetwork& Instance();

    SocialProfile user{"", "Player", ""};
    std::vector<SocialProfile> friends;

    bool IsLogin() const { return isLogin; }
    void Login(std::function<void(bool)> callback);
    /// Nothing is known of him any more, until he comes back.
    void Logout();

    /// Friends come with the answer, also when somebody else has asked.
    void GetUserFriends();
    Base::Signal<const std::vector<SocialProfile>&> OnUserFriendsGet;

private:
    void Remember(bool isSignedIn);
    void Introduce();

    bool isLogin = false;
};

} // namespace Modules::General
