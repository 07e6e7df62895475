#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/friends/FriendsLeaderboardServer.h"

namespace Dodi {

/// Replacement for a game without a server: invents friends, and answers after a second. All instances have the same
/// friends.
class FriendsLeaderboardServerMock final : public IFriendsLeaderboardServer {
public:
    using IFriendsLeaderboardServer::IFriendsLeaderboardServer;
    bool LoggedIn() const override;
    void LogIn() override;
    void RequestPlayers() override;

private:
    Engine::OwnRoutines responses;
};

} // namespace Dodi
