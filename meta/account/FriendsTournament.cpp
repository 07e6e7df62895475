/*
 * Supplies the tournament with the player's name and picture, and sends the Facebook friends to
 * the server when needed. TryRefreshFacebookFriends updates the list first, then SendFriends
 * decides whether to send it.
 */
#include "meta/account/FriendsTournament.h"

#include "app/storage/CommonStorage.h"
#include "meta/account/Account.h"

namespace Dodi {

void FriendsTournament::RefreshPlayer() {
    using ZephOnline::TypeOfAvatar;
    const bool isFacebook = authorization.Account().AuthorizedBy == AuthorizedBy::Facebook;
    SetCommonData({authorization.UserID(), CommonSavedData::ProfileName(),
                   isFacebook ? TypeOfAvatar::Facebook : TypeOfAvatar::Internal,
                   isFacebook ? authorization.FacebookAvatar() : CommonSavedData::ProfileAvatar()});
}

void FriendsTournament::TryRefreshFacebookFriends(std::function<void(bool)> onFinished) {
    if (authorization.Account().AuthorizedBy != AuthorizedBy::Facebook) return onFinished(false);
    authorization.RefreshFacebookFriends([this, onFinished = std::move(onFinished)] { SendFriends(onFinished); });
}

void FriendsTournament::SendFriends(const std::function<void(bool)>& onSent) {
    const auto& friends = authorization.FacebookFriends;
    // Nothing to send counts as success, because the server already has the current list.
    if (!friends.NeedSendFriends()) return onSent(true);
    RefreshPlayer();
    SendFriendsList(friends.FriendIds(), [&friends, onSent](bool isSent) {
        // Marked only after success, so a failed list still counts as unsent and goes out with the
        // next refresh.
        if (isSent) friends.OnFriendsListSent();
        onSent(isSent);
    });
}

} // namespace Dodi
