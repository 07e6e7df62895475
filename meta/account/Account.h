#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Modules::General {
class IAuthorizationService;
struct SocialProfile;
} // namespace Modules::General

namespace Dodi {

enum class AuthorizedBy : std::int32_t { Default, Apple, Google, Facebook }; // by default it is the device
ENUM_NAMES(AuthorizedBy, Default, Apple, Google, Facebook);

struct AccountRecord {
    std::string ID;
    Dodi::AuthorizedBy AuthorizedBy = Dodi::AuthorizedBy::Default;

    bool IsAuthorized() const { return AuthorizedBy != Dodi::AuthorizedBy::Default; }
    friend bool operator==(const AccountRecord&, const AccountRecord&) = default;
};

/// The friends of the player in his social network, and whether the game's server knows them.
class ZephOnlineFacebookFriends {
public:
    static constexpr std::size_t FRIENDSLIST_MAX_LENGTH = 1000;

    void ReadFriends(const std::vector<Modules::General::SocialProfile>& friends);
    bool NeedSendFriends() const;
    void OnFriendsListSent() const;
    const std::vector<std::string>& FriendIds() const { return ids; }

private:
    std::vector<std::string> ids;
    std::int32_t hash = 0;
};

/// Who the player is to the online services. It lasts over restarts.
class ZephOnlineCurrentAuthorization {
public:
    ZephOnlineCurrentAuthorization();
    ~ZephOnlineCurrentAuthorization();

    const AccountRecord& Account() const { return account; }
    /// Whoever knows it has the account: only the game's own servers learn of it.
    const std::string& UserID() const { return account.ID; }
    /// By this one statistics and support tell him apart.
    std::string PublicID() const;
    /// Who the player is without signing in.
    std::string DeviceID() const { return account.IsAuthorized() ? DeviceAccount().ID : account.ID; }
    std::string UserName() const;
    /// The picture of a player who has signed in to the social network.
    std::string FacebookAvatar() const;
    ZephOnlineFacebookFriends FacebookFriends;

    /// Whoever is refused, or thinks better of it, stays who he was. Answers in a later frame.
    void Authorize(AuthorizedBy by, std::function<void()> onFinish);
    /// Back to the account of the device.
    void LogOut();
    void Apply(const AccountRecord& newAccount);
    void RefreshFacebookFriends(std::function<void()> onFinished);

    /// With who the player is, but not with his id, which opens his account.
    void LogVerbose(const std::string& data) const;

    /// For those who have to know the player before there is an account. May be empty.
    static std::string ReadUserIdFromStorage();

private:
    static AccountRecord DeviceAccount();
    void SignedIn(AuthorizedBy by);

    AccountRecord account;
    std::shared_ptr<Modules::General::IAuthorizationService> service; // that was signed in to last
    std::shared_ptr<bool> waiting;                                    // for its answer
    Base::Connections friendsCame;                                    // for each who has asked
};

/// Knows whose progress lies on this device.
class ZephSavesOwner {
public:
    /// Without a note it is the device's own.
    explicit ZephSavesOwner(const std::string& deviceId);

    const AccountRecord& Owner() const { return owner; }
    /// The device's own progress may move into an account. That of an account never leaves it.
    bool CanKeepSaves(const AccountRecord& next) const;
    /// Whose the progress is that is there now.
    void ApplyNewOwner(const AccountRecord& newOwner);

    /// The server has a save of the owner.
    void SeenOnServer();
    /// It has had one for so long that all its copies know of it: if there is none now, somebody has deleted it.
    bool HasToBeOnServer() const;

private:
    void Write() const;

    AccountRecord owner;
    std::int64_t onServerSince = 0; // ticks; 0 when it was never seen there
};

} // namespace Dodi
