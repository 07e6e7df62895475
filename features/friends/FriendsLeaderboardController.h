#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/friends/FriendsLeaderboardServer.h"

#include <memory>

namespace Dodi {

struct LeaderboardPlayerResultInfo;

/// Who of the player's friends has come how far? Each page that shows it has one of its own, with its own questions to
/// the server.
class FriendsLeaderboardController {
public:
    explicit FriendsLeaderboardController(MainManager& game);
    FriendsLeaderboardController(const FriendsLeaderboardController&) = delete;

    /// Somebody has signed in or out, the friends have come, or the player has another name.
    Base::Signal<> Changed;

    bool IsLoggedIn() const { return server->LoggedIn(); }
    void TryLogIn() { server->LogIn(); }
    void RequestPlayers() { server->RequestPlayers(); }
    /// The one who has come furthest is the first; of equal ones it is the player.
    std::vector<LeaderboardPlayerResultInfo> GetPlayersData() const;

private:
    Engine::Routine MonitorSignIn();
    void RequestAvatars() const;

    MainManager& game;
    const std::unique_ptr<IFriendsLeaderboardServer> server;
    Engine::OwnRoutine monitor;
    Base::Connections events;
};

} // namespace Dodi
