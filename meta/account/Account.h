#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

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

enum class AuthorizedBy : std::int32_t { Default, Apple, Google, Facebook }; // Default = the device's own account
ENUM_NAMES(AuthorizedBy, Default, Apple, Google, Facebook);

struct AccountRecord {
    std::string ID;
    Dodi::AuthorizedBy AuthorizedBy = Dodi::AuthorizedBy::Default;

    bool IsAuthorized() const { return AuthorizedBy != Dodi::AuthorizedBy::Default; }
    friend bool operator==(const AccountRecord&, const AccountRecord&) = default;
};

/// The player's friends in a social network, and whether the server has the current list of them.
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

/// The player's account for all online services. It is kept across restarts.
class ZephOnlineCurrentAuthorization {
public:
    ZephOnlineCurrentAuthorization();
    ~ZephOnlineCurrentAuthorization();

    const AccountRecord& Account() const { return account; }
    /// Secret id: whoever knows it has access to the account. Only the game's own servers may get it.
    const std::string& UserID() const { return account.ID; }
    /// Id for statistics and support.
    std::string PublicID() const;
    /// Id of the account that the player has without signing in.
    std::string DeviceID() const { return account.IsAuthorized() ? DeviceAccount().ID : account.ID; }
    std::string UserName() const;
    /// Picture of a player who has signed in with the social network; empty for others.
    std::string FacebookAvatar() const;
    ZephOnlineFacebookFriends FacebookFriends;

    /// Signs in. If the player is refused or cancels, or if the provider does not answer in time, the account stays the
    /// same. `onFinish` is called in a later frame in any case, unless another sign-in has begun by then.
    void Authorize(AuthorizedBy by, std::function<void()> onFinish);
    /// Returns to the device's own account.
    void LogOut();
    void Apply(const AccountRecord& newAccount);
    void RefreshFacebookFriends(std::function<void()> onFinished);

    /// Writes a line to the log, with the name of the player but without the secret id.
    void LogVerbose(const std::string& data) const;

    /// Returns the saved id of the account, for code that runs before this object exists. May be empty.
    static std::string ReadUserIdFromStorage();

private:
    static AccountRecord DeviceAccount();
    Engine::Routine SignIn(AuthorizedBy by, std::function<void()> onFinish);
    void OnSignedIn(AuthorizedBy by);

    AccountRecord account;
    std::shared_ptr<Modules::General::IAuthorizationService> service; // last one that was used to sign in
    Base::Connections friendsSubscriptions; // one for each refresh
    Engine::OwnRoutine signingIn;
};

/// Remembers to which account the progress on this device belongs.
class ZephSavesOwner {
public:
    /// Without a saved owner, the progress belongs to the device's own account.
    explicit ZephSavesOwner(const std::string& deviceId);

    const AccountRecord& Owner() const { return owner; }
    /// Returns true if the progress may be used in the account `next`. Progress of the device's own account may move
    /// into another one; that of any other account never leaves it.
    bool CanKeepSaves(const AccountRecord& next) const;
    /// Sets the account to which the progress belongs from now on. Without `isSaved`, the device still has the save of
    /// the previous owner, who is then kept for the next start.
    void ApplyNewOwner(const AccountRecord& newOwner, bool isSaved = true);

    /// Must be called when the server has a save of the owner.
    void MarkSeenOnServer();
    /// Returns true if the server has had a save for so long that all its copies know of it. If there is none now, the
    /// account has been deleted.
    bool HasToBeOnServer() const;

private:
    void Write() const;

    AccountRecord owner;
    std::int64_t onServerSince = 0; // ticks; 0 = never seen there
    bool isStored = true;           // false: the record on the device is that of the previous owner
};

} // namespace Dodi
