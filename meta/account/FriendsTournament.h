#pragma once

#include "online/services/SocialTournaments.h"

namespace Dodi {

class ZephOnlineCurrentAuthorization;

/// Tournament with the player's friends. Also tells the server who these friends are.
class FriendsTournament final : public ZephOnline::SocialTournaments {
public:
    FriendsTournament(ZephOnline::Network& network, const ZephOnline::SocialTournamentsConfig& settings,
                      ZephOnlineCurrentAuthorization& authorization)
        : SocialTournaments(network, settings), authorization(authorization) {}

    /// Updates the name and the picture that other players see.
    void RefreshPlayer();
    /// Sends the player's friends to the server if they have changed. `onFinished` gets true if the server knows them
    /// now.
    void TryRefreshFacebookFriends(std::function<void(bool)> onFinished);

private:
    void SendFriends(const std::function<void(bool)>& onSent);

    ZephOnlineCurrentAuthorization& authorization;
};

} // namespace Dodi
