#pragma once

#include "online/services/SocialTournaments.h"

namespace Dodi {

class ZephOnlineCurrentAuthorization;

/// The tournament with the player's friends. The server learns from here who they are.
class FriendsTournament final : public ZephOnline::SocialTournaments {
public:
    FriendsTournament(ZephOnline::Network& network, const ZephOnline::SocialTournamentsConfig& settings,
                      ZephOnlineCurrentAuthorization& authorization)
        : SocialTournaments(network, settings), authorization(authorization) {}

    /// The others see him as he is now.
    void RefreshPlayer();
    /// Tells whether the server knows the player's friends now.
    void TryRefreshFacebookFriends(std::function<void(bool)> onFinished);

private:
    void SendFriends(const std::function<void(bool)>& onSent);

    ZephOnlineCurrentAuthorization& authorization;
};

} // namespace Dodi
